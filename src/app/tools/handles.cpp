// The selection table in the view: handles and crosshairs on the overlay, and the clicks that select them.

#include "app/shell/tool_messages.h"
#include "app/tools/draggers.h"
#include "app/tools/selection_table.h"
#include "engine/reports/asks.h"

namespace {

std::optional<OverlayItem> HandleOf(const SELECTIONS& record) {
    const EHRECT box = record.sel_hdlrect({});
    OverlayItem item = OverlayItem::handle_at(ToOverlay(record.GetDevicePoint()), record.selected,
                                              OverlayItem::kSolid, float(box.right - box.left));
    switch (record.shape) {
        case kHollowHandle:
            item.handle = OverlayItem::kSquare;
            return item;
        case kDiamondHandle:
            item.handle = OverlayItem::kDiamond;
            return item;
        case kIconHandle:
            item.kind = OverlayItem::kIcon;
            item.icon = record.data[0];
            return item;
        case kSmallHandle:
        case kSmallHandle2:
        case kSolidHandle:
        case kSolidHandle2:
            return item;
        default:
            return {};
    }
}

void AddCrosshairs(std::vector<OverlayItem>& items, EHPOINT through) {
    const EFRECT view = ToOverlay(GetMusicRect());
    const FPOINT at = ToOverlay(through);
    for (OverlayItem line : {OverlayItem::line({view.left, at.y}, {view.right, at.y}, kGuideColor),
                             OverlayItem::line({at.x, view.top}, {at.x, view.bottom}, kGuideColor)}) {
        line.dashed = true;
        items.push_back(line);
    }
}

}  // namespace

void SELTABLE::ShowDrawn() {
    std::vector<OverlayItem> items;
    if (crosshairs_)
        for (const SELECTIONS& record : selected()) AddCrosshairs(items, record.GetDevicePoint());
    for (const SELECTIONS& record : active())
        if (const auto handle = record.drawn ? HandleOf(record) : std::nullopt) items.push_back(*handle);
    overlay_.Show(std::move(items));
}

void SELTABLE::sel_update() {
    for (SELECTIONS& record : records_) record.drawn = record.active;
    ShowDrawn();
}

void SELTABLE::zip_select(bool selected_only) {
    for (SELECTIONS& record : records_)
        if (record.selected || !selected_only) record.drawn = false;
    ShowDrawn();
}

void SELTABLE::DrawSelectionCrosshairs(bool show) {
    crosshairs_ = show;
    ShowDrawn();
}

bool SELTABLE::DragSelectHandles(EHPOINT start, bool deselect_first) {
    const bool dragged = SelectHandlesInRect(drag_rect(start), deselect_first);
    sel_update();
    return dragged;
}

SELECTIONS* SELTABLE::ClickHandles(const TM_MOUSECLICK_DATA& click) {
    SELECTIONS* hit = pt_select(click.point);
    if (!hit) {
        DragSelectHandles(click.point, !click.shift);
        return nullptr;
    }
    return Click(*hit, click.shift);
}

SELECTIONS* SELTABLE::Click(SELECTIONS& record, bool toggle) {
    ShiftSelect(record, toggle);
    sel_update();
    return record.selected ? &record : nullptr;
}
