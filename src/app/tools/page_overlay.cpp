#include "app/tools/page_overlay.h"

#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "engine/graphics/contexts/gstate.h"

void PageOverlay::Show(std::vector<OverlayItem> items) {
    MusicView* view = GetCurrentMusicView();
    if (!view) return Hide();
    if (!items_ || !items_->is_on(view->overlay())) items_ = std::make_unique<OverlayItems>(view->overlay());
    items_->set(std::move(items));
}

// At the view's scaling, though a tool may have set that of a staff.
FPOINT ToOverlay(EHPOINT device) {
    const GState& state = GState::CurGState;
    return {state.DUNITtoEFLOAT_X(device.h) * state.horizontal_scaling / GetViewPercent(),
            state.DUNITtoEFLOAT_Y(device.v) * state.vertical_scaling / GetViewPercent()};
}

EFRECT ToOverlay(const EHRECT& device) {
    const FPOINT from = ToOverlay(EHPOINT{device.top, device.left});
    const FPOINT to = ToOverlay(EHPOINT{device.bottom, device.right});
    return {from.x, from.y, to.x, to.y};
}

std::vector<OverlayItem> RubberBand(const EHRECT& device) {
    ECOLOR veil = kGuideColor;
    veil.alpha = 0x1C00;
    const EFRECT band = ToOverlay(device);
    return {OverlayItem::fill(band, veil), OverlayItem::frame(band, kGuideColor)};
}
