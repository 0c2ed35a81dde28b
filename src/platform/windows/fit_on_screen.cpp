#include "platform/windows/fit_on_screen.h"

#include <QApplication>
#include <QFontMetricsF>
#include <QLayout>
#include <QScreen>
#include <QWidget>
#include <QWindow>
#include <algorithm>

namespace platform {

namespace {

constexpr double kRoomyWidth = 1280, kRoomyHeight = 720;  // room for all windows

// The desktop's frame is there only when the window is; until then it counts as a usual one.
QSize frame_around(const QWidget& window) {
    constexpr QSize kUsualFrame(2, 30);
    const QSize frame = window.frameGeometry().size() - window.size();
    return frame.height() > 0 ? frame : kUsualFrame;
}

}  // namespace

double scale_that_fits() {
    const QScreen* const screen = QGuiApplication::primaryScreen();
    if (!screen) return 1;
    const double fits =
        std::min(screen->size().width() / kRoomyWidth, screen->size().height() / kRoomyHeight);
    return std::min(std::max(fits, 1 / screen->devicePixelRatio()), 1.);
}

void limit_letters() {
    constexpr double kDigits = 140, kLines = 40;  // across our widest window and down our highest
    constexpr double kUsualSize = 10;
    const QScreen* const screen = QGuiApplication::primaryScreen();
    QFont font = QApplication::font();
    if (!screen || font.pointSizeF() <= kUsualSize) return;
    const QFontMetricsF letters(font);
    const double fits = std::min(screen->size().width() / (kDigits * letters.horizontalAdvance('0')),
                                 screen->size().height() / (kLines * letters.height()));
    if (fits >= 1) return;
    font.setPointSizeF(std::max(font.pointSizeF() * fits, kUsualSize));
    QApplication::setFont(font);
}

QSize room_for_dialog(const QWidget& dialog) {
    return dialog.screen()->availableSize() - frame_around(dialog);
}

bool on_small_screen(const QWidget& dialog) {
    return dialog.screen()->availableSize().height() < kRoomyHeight;
}

void keep_on_screen(QWidget& dialog) {
    // What was taken out of it counts until then, and one that shrinks later loses its place.
    if (dialog.layout()) dialog.layout()->activate();
    dialog.resize(dialog.size().boundedTo(room_for_dialog(dialog)));
    // One that nobody has moved gets its place over its window only while it opens.
    const bool is_placed =
        dialog.testAttribute(Qt::WA_Moved) || (dialog.windowHandle() && dialog.windowHandle()->isVisible());
    if (!is_placed) return;
    const QRect screen = dialog.screen()->availableGeometry();
    const QSize whole = dialog.size() + frame_around(dialog);
    const auto kept = [](int start, int size, int from, int room) {
        return std::max(from, std::min(start, from + room - size));
    };
    const QPoint corner(kept(dialog.x(), whole.width(), screen.x(), screen.width()),
                        kept(dialog.y(), whole.height(), screen.y(), screen.height()));
    if (corner != dialog.pos()) dialog.move(corner);
}

}  // namespace platform
