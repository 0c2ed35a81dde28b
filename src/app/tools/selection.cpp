#include "app/tools/selection.h"

#include "app/shell/life/preferences.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/rectangles.h"
#include "engine/reports/asks.h"
#include "engine/reports/page_space.h"

namespace {

constexpr int32_t kSmallestHandle = 2, kLargestHandle = 64;
int32_t xinsSELRECT = 8, yinsSELRECT = 8;

const Preferences kStored{
    Preference(906, xinsSELRECT).wide().within(kSmallestHandle, kLargestHandle),
    Preference(910, yinsSELRECT).wide().within(kSmallestHandle, kLargestHandle),
};

}  // namespace

DUNIT GetSelectionHandleWidth() { return DUNIT(xinsSELRECT); }

DUNIT GetSelectionHandleHeight() { return DUNIT(yinsSELRECT); }

void SetSelectionHandleSize(DUNIT width, DUNIT height) {
    xinsSELRECT = width.value, yinsSELRECT = height.value;
}

EHPOINT GetDeviceOrigin() { return {GState::CurGState.device_top, GState::CurGState.device_left}; }

DUNIT OVPUtoSelPnt_X(OVPU x) { return GState::CurGState.OVPUtoHUNIT_X(x); }

DUNIT OVPUtoSelPnt_Y(OVPU y) { return GState::CurGState.OVPUtoDUNIT_Y(y) - GetDeviceOrigin().v; }

void SELECTIONS::SetEPoint(OVPU x, OVPU y, DUNIT right, DUNIT down) {
    position = {x, y};
    handle = {OVPUtoSelPnt_Y(y) + down, OVPUtoSelPnt_X(x) + right};
}

EHPOINT SELECTIONS::GetDevicePoint() const {
    return {handle.v + GetDeviceOrigin().v, handle.h + GetDeviceOrigin().h};
}

void SELECTIONS::SetDevicePoint(EHPOINT place) {
    handle = {place.v - GetDeviceOrigin().v, place.h - GetDeviceOrigin().h};
}

void SELECTIONS::SetBeside(const EBOUNDRECT& drawn) {
    SetDevicePoint(page_to_device({to_ovpu(drawn.left), to_ovpu((drawn.top + drawn.bottom) / 2)}));
    MoveSelectHandle(-(GetSelectionHandleWidth() / 2 + 2), 0);
}

bool SELECTIONS::IsInMusicWindow() const { return PtInEHRECT(GetMusicRect(), GetDevicePoint()); }

EHRECT SELECTIONS::sel_hdlrect(EHPOINT origin) const {
    constexpr int kHalfIcon = 16;
    constexpr int kTiny = 2;  // handles of this half size get one dot more
    if (shape == kAreaHandle) return area;
    const int half_width = shape == kIconHandle ? kHalfIcon : xinsSELRECT / 2;
    const int half_height = shape == kIconHandle ? kHalfIcon : yinsSELRECT / 2;
    const DUNIT x = handle.h + origin.h, y = handle.v + origin.v;
    EHRECT r{y - DUNIT(half_height), x - DUNIT(half_width), y + DUNIT(half_height + (half_height <= kTiny)),
             x + DUNIT(half_width + (half_width <= kTiny))};
    if (shape == kSmallHandle || shape == kSmallHandle2) InsetEHRECT(r, 1, 1);
    return r;
}
