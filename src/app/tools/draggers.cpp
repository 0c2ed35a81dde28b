#include "app/tools/draggers.h"

#include <algorithm>
#include <utility>

#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/tools/selection_table.h"
#include "engine/graphics/display/display_list.h"
#include "engine/reports/asks.h"
#include "engine/reports/page.h"

// ---- rubber bands

EHRECT TmxDragRect::rect() const {
    const EHPOINT a = drag().start, b = drag().current;
    return {std::min(a.v, b.v), std::min(a.h, b.h), std::max(a.v, b.v), std::max(a.h, b.h)};
}

bool TmxDragRect::TrackCallBack() {
    band_.Show(RubberBand(rect()));
    return true;
}

bool TmxDragRect::EndDrag() {
    band_.Hide();
    return true;
}

EHRECT drag_rect(EHPOINT start, const std::function<void(const EHRECT&)>& moved) {
    struct Band : TmxDragRect {
        bool TrackCallBack() override {
            if (moved) moved(rect());
            return TmxDragRect::TrackCallBack();
        }
        std::function<void(const EHRECT&)> moved;
    } band;
    band.moved = moved;
    band.TrackMouse(start);
    return band.rect();
}

// ---- objects

TmxObjectDragger::TmxObjectDragger() : TmxObjectDragger(SelectTable().GetObjectIDs()) {}

// After an exception, the page must not stay as the drag left it.
TmxObjectDragger::~TmxObjectDragger() { TmxObjectDragger::EndDrag(); }

bool TmxObjectDragger::StartDrag() {
    for (SELECTIONS& record : SelectTable().active()) record.drag_origin = record.handle;
    shown_at_ = {};
    return GetCurrentMusicView() != nullptr;
}

void TmxObjectDragger::MoveObjects() {
    const EHPOINT total = drag().total.dots;
    DISPLIST& list = GetCurrentEPagePtr()->list();
    list.DeselectObject(0);
    for (const uint32_t object : objects_) {
        // Several handles may share one object.
        ObjInfo info;
        if (!list.GetObjectInfo(object, info) || info.selected) continue;
        list.SelectObject(object);
        list.OffsetObject(object, total.h - shown_at_.h, total.v - shown_at_.v);
    }
    list.DeselectObject(0);
    shown_at_ = total;
    for (SELECTIONS& record : SelectTable().selected())
        record.handle = {record.drag_origin.v + total.v, record.drag_origin.h + total.h};
}

bool TmxObjectDragger::TrackCallBack() {
    MusicView* view = GetCurrentMusicView();
    if (!view) return false;
    if (!changes_before_) changes_before_ = GetChangeCount();
    // A page that is drawn anew has other objects under these ids.
    if (GetChangeCount() == changes_before_) MoveObjects();
    SelectTable().DrawSelectionCrosshairs(true);
    view->Invalidate(kReplay);
    return true;
}

bool TmxObjectDragger::EndDrag() {
    if (!std::exchange(changes_before_, std::nullopt)) return true;
    SelectTable().DrawSelectionCrosshairs(false);
    if (MusicView* view = GetCurrentMusicView()) view->Invalidate(kDrawAnew);
    return true;
}
