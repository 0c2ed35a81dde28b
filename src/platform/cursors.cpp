#include "platform/cursors.h"

#include <QApplication>
#include <QWidget>
#include <optional>

#include "platform/cursors_inside.h"
#include "platform/event.h"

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

}  // namespace

bool has_cursor(int number) { return shape_of(number).has_value(); }
QCursor cursor_of(int number) { return shape_of(number).value_or(Qt::ArrowCursor); }

BusyCursor::BusyCursor() { QApplication::setOverrideCursor(Qt::BusyCursor); }
BusyCursor::~BusyCursor() { QApplication::restoreOverrideCursor(); }

}  // namespace platform

void SetMacCursor(int16_t number) {
    const platform::Point place = platform::mouse_place();
    QWidget* below = QApplication::widgetAt(qRound(place.x), qRound(place.y));
    if (below && platform::has_cursor(number)) below->setCursor(platform::cursor_of(number));
}
