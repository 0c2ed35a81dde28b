#include "platform/windows/fit_on_screen.h"

#include <QApplication>
#include <QFontMetricsF>
#include <QScreen>
#include <algorithm>

namespace platform {

double scale_that_fits() {
    constexpr double kWidth = 1280, kHeight = 720;  // room for all windows
    const QScreen* const screen = QGuiApplication::primaryScreen();
    if (!screen) return 1;
    const double fits = std::min(screen->size().width() / kWidth, screen->size().height() / kHeight);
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

}  // namespace platform
