#include "app/tools/lyrics/word_extensions.h"

#include "app/shell/track_mouse.h"
#include "app/tools/lyrics/adjusting.h"
#include "app/tools/lyrics/lyric_edit_names.h"
#include "app/tools/lyrics/syllable_handles.h"
#include "app/tools/selection_table.h"
#include "engine/reports/find_cells.h"
#include "engine/store/options/option_variables.h"

namespace {

// ---- lengths in the assignments, which are stretched with their measure

void AlterLyWextSelect(int32_t undo_name, DUNIT right) {
    IMTRACKER cell;
    find_imt(LyricInst, LyricMeas, &cell);
    OVPU by = scaled(DotsInLyricStaff({0, right}).x, 10000, cell.stretch > 0 ? cell.stretch : 10000);
    if (by == 0) by = OVPU((right > 0) - (right < 0));
    ChangeSelectedSyllables(undo_name, [by](LYRDATA& syllable) {
        syllable.wordExt = saturated<int16_t>(int64_t(syllable.wordExt) + by.value);
    });
}

void Track_LyWext_drag(EHPOINT start) {
    IMTRACKER cell;
    find_imt(LyricInst, LyricMeas, &cell);
    PageOverlay lines;
    DUNIT right;
    TrackMouse(start, kNeverConstrain, [&](const DragState& drag) {
        right = drag.total.dots.h;
        std::vector<OverlayItem> items;
        for (const SELECTIONS& record : SelectTable().selected()) {
            const EHPOINT end = record.GetDevicePoint();
            const OVPU x =
                scaled(LyricSel_GetInfo(record).right + WordExtHorzOffset, cell.staffScale, cell.systemScale);
            items.push_back(OverlayItem::line(ToOverlay(EHPOINT{end.v, cell.CellToDevice({x, 0}).h}),
                                              ToOverlay(EHPOINT{end.v, end.h + right}), kGuideColor, 2));
        }
        return lines.Show(std::move(items)), true;
    });
    if (right != 0) AlterLyWextSelect(kUndoDragExtensions, right);
}

void click_plain_extension(const TM_MOUSECLICK_DATA& click) {
    if (SelectTable().pt_select(click.point, true)) {
        if (SelectTable().ClickHandles(click)) Track_LyWext_drag(click.point);
    } else if (!SelectTable().DragSelectHandles(click.point, !click.shift)) {
        ShowLyricHandlesAt(click.point, click.shift);
    }
}

bool key_for_plain_extension(int32_t key) {
    if (key == platform::kBackspaceKey || key == platform::kDeleteKey)
        ChangeSelectedSyllables(kUndoDeleteExtension, [](LYRDATA& syllable) { syllable.wordExt = 0; });
    else if (key == platform::kLeftKey || key == platform::kRightKey)
        AlterLyWextSelect(kUndoNudgeExtensions, DUNIT(key == platform::kLeftKey ? -1 : 1));
    else
        return false;
    return true;
}

}  // namespace

void ShowWordExtensionHandles() {
    if (!UseSmartWordExtensions) RebuildLyricHandles();
}

void LyWordExt_MouseClickTask(const TM_MOUSECLICK_DATA& click) {
    if (!UseSmartWordExtensions) click_plain_extension(click);
}

bool LyWordExt_KeyDownTask(const TM_KEYDOWN_DATA& key) {
    if (!SelectTable().NextSelect(nullptr, true)) return false;
    return !UseSmartWordExtensions && key_for_plain_extension(key.virtual_key);
}
