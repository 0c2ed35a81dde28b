#include "app/tools/lyrics/adjusting.h"

#include "app/tools/draggers.h"
#include "app/tools/lyrics/assignments.h"
#include "app/tools/lyrics/syllable_handles.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "engine/layout/asks.h"
#include "engine/reports/find_cells.h"
#include "engine/store/undo/edits.h"
#include "texts/2900-lyric-edits.h"

namespace {

void AlterLyPosSelect(int32_t undo_name, EHPOINT dots) {
    const EPOINT by = DotsInLyricStaff(dots);
    ChangeSelectedSyllables(undo_name, [by](LYRDATA& syllable) {
        syllable.horzOffset = saturated<int16_t>(int64_t(syllable.horzOffset) + by.x.value);
        syllable.vertOffset = saturated<int16_t>(int64_t(syllable.vertOffset) + by.y.value);
    });
}

// From their notes; the lyric's text keeps them.
void delete_selected_syllables() {
    Edit edit(kUndoDeleteSyllables);
    for (const SELECTIONS& record : SelectTable().selected())
        if (UnassignSyllable(record.GetEntryNumber(), LyricSel_GetName(record)))
            UpdateAroundSyllables(LyricInst, LyricMeas, LyricMeas);
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

}  // namespace

void ChangeSelectedSyllables(int32_t undo_name, const std::function<void(LYRDATA&)>& change) {
    Edit edit(undo_name);
    for (const SELECTIONS& record : SelectTable().selected()) {
        std::optional<LYRDATA> syllable = AssignmentOf(record.GetEntryNumber(), LyricSel_GetName(record));
        if (!syllable) continue;
        change(*syllable);
        AssignSyllable(record.GetEntryNumber(), LyricSel_GetName(record), *syllable);
    }
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

EPOINT DotsInLyricStaff(EHPOINT dots) {
    IMTRACKER cell;
    find_imt(LyricInst, LyricMeas, &cell);
    return DotsInStaff(dots, cell.staffScale);
}

bool LyAdjust_KeyDownTask(int32_t key) {
    if (KEYNUDGE::IsNudgeKey(key))
        AlterLyPosSelect(kUndoNudgeSyllables, DotOfArrow(key));
    else if (key == platform::kBackspaceKey || key == platform::kDeleteKey)
        delete_selected_syllables();
    else if (key == platform::kKeypadClearKey)
        ChangeSelectedSyllables(kUndoClearSyllables,
                                [](LYRDATA& syllable) { syllable.horzOffset = syllable.vertOffset = 0; });
    else
        return false;
    return true;
}

void LyAdjust_MouseClickTask(const TM_MOUSECLICK_DATA& click) {
    if (!SelectTable().pt_select(click.point, true)) {
        if (!SelectTable().DragSelectHandles(click.point, !click.shift))
            ShowLyricHandlesAt(click.point, click.shift);
    } else if (SelectTable().ClickHandles(click)) {
        TmxObjectDragger dragger;
        if (dragger.TrackMouse(click.point, kConstrainByShift))
            AlterLyPosSelect(kUndoDragSyllables, dragger.drag().total.dots);
    }
}

bool LyricDragHelper::EndDrag(EHPOINT start, EHPOINT end, bool moved) {
    if (moved) AlterLyPosSelect(kUndoDragSyllables, {end.v - start.v, end.h - start.h});
    return true;
}
