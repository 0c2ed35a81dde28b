#include "app/tools/measures/handle_moves.h"

#include "app/shell/current_view.h"
#include "app/tools/draggers.h"
#include "app/tools/measures/measure_widths.h"
#include "app/tools/measures/number_places.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"
#include "texts/1200-measure-edits.h"
#include "texts/3500-measure-number-edits.h"

namespace {

void DragNumbers(EHPOINT start) {
    TmxObjectDragger dragger;
    const bool moved = dragger.TrackMouse(start, kConstrainByShift, true);
    MeasNumbDragHelper().EndDrag(start, dragger.drag().current, moved);
}

// The music follows at each step.
void DragWidths(MeasureHandle kind, EHPOINT start) {
    const WidthChange change(kind);
    Edit edit(kind == MeasureHandle::kWidth ? kUndoChangeMeasureWidth : kUndoChangeExtraSpace, TTID_Measure);
    const bool moved = TrackMouse(start, kConstrainByShift, [&](const DragState& drag) {
        if (drag.step.dots.h == 0) return false;
        change.MoveTo(drag.total.dots.h);
        NewUpdateMusicView(kUpdateNow | kUpdateCurrentWindow);
        SelectTable().DrawSelectionCrosshairs(true);
        return true;
    });
    SelectTable().DrawSelectionCrosshairs(false);
    edit.end();
    if (!moved) return;
    SetTamsorScrollRange();
    NewUpdateMusicView(kUpdateSoon);
}

}  // namespace

bool MeasNumbDragHelper::EndDrag(EHPOINT start, EHPOINT end, bool moved) {
    if (!moved) return true;
    Edit edit(kUndoMoveMeasureNumber, TTID_Measure);
    AlterMeasureNumberPos({end.v - start.v, end.h - start.h});
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

void DragMeasureHandles(MeasureHandle kind, EHPOINT start) {
    for (SELECTIONS& handle : SelectTable().active()) handle.selected &= KindOf(handle) == kind;
    SelectTable().sel_update();
    kind == MeasureHandle::kNumber ? DragNumbers(start) : DragWidths(kind, start);
}

void MS_DoNudge(int32_t arrow) {
    const EHPOINT by = DotOfArrow(arrow);
    Edit edit(kUndoNudgeMeasure, TTID_Measure);
    AlterMeasureNumberPos(by);
    for (const MeasureHandle kind :
         {MeasureHandle::kWidth, MeasureHandle::kFrontSpace, MeasureHandle::kBackSpace})
        WidthChange(kind).MoveTo(by.h);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}
