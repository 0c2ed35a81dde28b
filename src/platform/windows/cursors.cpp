#include "platform/windows/cursors.h"

#include <QApplication>
#include <QPainter>
#include <QPixmap>
#include <QSvgRenderer>
#include <QWidget>
#include <map>
#include <optional>
#include <string_view>

#include "platform/event.h"
#include "platform/files/resources.h"
#include "platform/windows/cursors_inside.h"

namespace platform {

namespace {

std::optional<Qt::CursorShape> shape_of(int number) {
    switch (number) {
        case kArrowCursor:
            return Qt::ArrowCursor;
        case kTextCursor:
        case 153:
            return Qt::IBeamCursor;
        case kMeasureCursor:
            return Qt::CrossCursor;
        case kHandCursor:
            return Qt::OpenHandCursor;
        case kFingerCursor:
            return Qt::PointingHandCursor;
        case kLeftRightCursor:
            return Qt::SizeHorCursor;
        case kUpDownCursor:
            return Qt::SizeVerCursor;
        case kFallingCursor:
            return Qt::SizeFDiagCursor;
        case kRisingCursor:
            return Qt::SizeBDiagCursor;
        default:
            if (number >= kBusyCursor && number <= kBusyCursor + 7) return Qt::BusyCursor;
            return {};
    }
}

// tools/resources/cursors.py tells the form.
QCursor draw(std::string_view packed) {
    constexpr int kSize = 32;
    const double scale = qApp->devicePixelRatio();
    QPixmap dots(QSize(kSize, kSize) * scale);
    dots.fill(Qt::transparent);
    QPainter painter(&dots);
    QSvgRenderer(QByteArray(packed.data() + 2, qsizetype(packed.size()) - 2)).render(&painter);
    painter.end();
    dots.setDevicePixelRatio(scale);
    return QCursor(dots, packed[0], packed[1]);
}

}  // namespace

bool has_cursor(int number) { return shape_of(number) || !resource("cursors", number).empty(); }

QCursor cursor_of(int number) {
    static std::map<int, QCursor> drawn;
    if (const auto shape = shape_of(number)) return *shape;
    const auto known = drawn.find(number);
    if (known != drawn.end()) return known->second;
    const std::string_view packed = resource("cursors", number);
    return drawn[number] = packed.empty() ? QCursor(Qt::ArrowCursor) : draw(packed);
}

BusyCursor::BusyCursor() { QApplication::setOverrideCursor(Qt::BusyCursor); }
BusyCursor::~BusyCursor() { QApplication::restoreOverrideCursor(); }

HiddenCursor::HiddenCursor() { QApplication::setOverrideCursor(Qt::BlankCursor); }
HiddenCursor::~HiddenCursor() { QApplication::restoreOverrideCursor(); }

}  // namespace platform

void SetMacCursor(int16_t number) {
    const platform::Point place = platform::mouse_place();
    QWidget* below = QApplication::widgetAt(qRound(place.x), qRound(place.y));
    if (below && platform::has_cursor(number)) below->setCursor(platform::cursor_of(number));
}
