#include "engine/reports/page_space.h"

#include "engine/graphics/contexts/gstate.h"

namespace {

const GState& state() { return GState::CurGState; }

// The conversions of the graphics state are those of its scaling; the page as it is drawn has 100 %.
double to_dots_x(double page) { return state().EDOUBLEtoHDOUBLE_X(page) * 100 / state().horizontal_scaling; }
double to_dots_y(double page) { return state().EDOUBLEtoHDOUBLE_Y(page) * 100 / state().vertical_scaling; }
double to_page_x(double dots) { return state().HDOUBLEtoEDOUBLE_X(dots) * state().horizontal_scaling / 100; }
double to_page_y(double dots) { return state().HDOUBLEtoEDOUBLE_Y(dots) * state().vertical_scaling / 100; }

}  // namespace

EHPOINT page_to_hard(EPOINT page) {
    return {state().page_top - DUNIT(to_dots_y(page.y.value)), DUNIT(to_dots_x(page.x.value))};
}

EHPOINT page_to_device(EPOINT page) {
    const EHPOINT hard = page_to_hard(page);
    return {hard.v + state().device_top, hard.h + state().device_left};
}

EPOINT device_to_page(EHPOINT device) {
    return {OVPU(to_page_x((device.h - state().device_left).value)),
            OVPU(to_page_y((state().page_top + state().device_top - device.v).value))};
}

ERECT device_to_page(const EHRECT& device) {
    const EPOINT top_left = device_to_page(EHPOINT{device.top, device.left});
    const EPOINT bottom_right = device_to_page(EHPOINT{device.bottom, device.right});
    return {top_left.x, top_left.y, bottom_right.x, bottom_right.y};
}

OFIX dots_on_page_x(DUNIT dots) { return OFIX(to_page_x(dots.value) * 64); }
OFIX dots_on_page_y(DUNIT dots) { return OFIX(to_page_y(dots.value) * 64); }
