#include "app/tools/lyrics/word_extensions.h"

#include "app/shell/current_tool.h"
#include "app/shell/track_mouse.h"
#include "app/tools/lyrics/adjusting.h"
#include "app/tools/lyrics/assignments.h"
#include "app/tools/lyrics/syllable_handles.h"
#include "app/tools/selection_table.h"
#include "app/tools/shapes/shape_handles.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/engraving/items/wanted_lyric_lines.h"
#include "engine/layout/asks.h"
#include "engine/reports/find_cells.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/open_edit.h"
#include "engine/text/syllable_edits.h"
#include "engine/utility/scoped_value.h"
#include "texts/2900-lyric-edits.h"
#include "texts/4200-shape-edits.h"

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

// ---- smart shapes, whose handles are those of the smart shape tool

bool shape_tool_is_busy = false;

ToolReceiver& tool_of_extensions() { return GetTamsorToolFromID(TTID_SmartShapes); }

void hand_to_shape_tool(const std::function<void(ToolReceiver&)>& send) {
    const StValue busy(shape_tool_is_busy, true);
    tool_of_extensions().DoWordExtEditInit();
    send(tool_of_extensions());
    tool_of_extensions().DoToolExit(kBorrowTool);
}

// One that a person has deleted, or whose word isn't held.
bool has_no_length(const SMARTSHAPE& line) { return line.endLyric < 0; }

void mark_word_held(const SS_LYRIC_ENDPT& start, bool held) {
    std::optional<LYRDATA> syllable = AssignmentOf(start.entry, {start.tag, start.lyric});
    if (!syllable) return;
    syllable->wordExt = held;
    AssignSyllable(start.entry, {start.tag, start.lyric}, *syllable);
}

// It ends at its own syllable then, and keeps how far it was pulled from there.
void RemoveExtensionDeletedFlag(SMARTSHAPE line) {
    if (has_no_length(line)) {
        line.SetLyricEndPt(line.GetLyricStartPt());
        line.Save();
    }
    mark_word_held(line.GetLyricStartPt(), true);
}

void replace_extension(const SMARTSHAPE& line, int16_t end_lyric) {
    SS_LYRIC_ENDPT end = line.GetLyricStartPt();
    end.lyric = end_lyric;
    SMARTSHAPE::DeleteSmartShape(line.number);
    CreateSmartShapeWordExtension(line.GetLyricStartPt(), end, line.number);
}

// A shape without length stays, so that no update brings the line back.
void delete_smart_extension(const SMARTSHAPE& line) {
    const SS_LYRIC_ENDPT start = line.GetLyricStartPt();
    if (const auto syllable = AssignmentOf(start.entry, {start.tag, start.lyric})) {
        const LyricBlock block =
            GetLyricBlock(lyric_text_kind(start.tag), uint16_t(start.lyric), syllable->syllable);
        if (block.ending() == kEndInUnderscore) ReplaceOnPageSyll(block, std::nullopt, kEndInBlank, false);
    }
    mark_word_held(start, false);
    replace_extension(line, kExtensionIsFixed);
}

void click_smart_extension(const TM_MOUSECLICK_DATA& click) {
    Edit edit(kUndoEditExtensionShape);
    SetLoggedShapeInfo(0, 0, 0);
    hand_to_shape_tool([&](ToolReceiver& tool) { tool.DoMouseClick(click); });
    if (const SMARTSHAPE line(GetLoggedShapeNum()); has_no_length(line) && line.HasManualPositioning())
        RemoveExtensionDeletedFlag(line);
    if (edit.end()) NewUpdateMusicView(kUpdateNow);
    ShowWordExtensionHandles();
}

bool key_for_smart_extension(const TM_KEYDOWN_DATA& key) {
    const int32_t code = key.virtual_key;
    const bool deletes = code == platform::kBackspaceKey || code == platform::kDeleteKey;
    const bool nudges = code == platform::kLeftKey || code == platform::kRightKey;
    const SMARTSHAPE line(GetLoggedShapeNum());
    if (!line.has(kKindIsWordExtension) || !(deletes || nudges || code == platform::kKeypadClearKey))
        return false;

    const auto hand_on = [&] { hand_to_shape_tool([&](ToolReceiver& tool) { tool.DoKeyDown(key); }); };
    Edit edit(deletes  ? kUndoDeleteExtension
              : nudges ? kUndoNudgeExtensionShape
                       : kUndoRestoreExtensionShape);
    if (deletes) {
        delete_smart_extension(line);
    } else if (nudges) {
        RemoveExtensionDeletedFlag(line);
        NewUpdateMusicView(kUpdateNow);
        hand_on();
    } else if (line.endLyric == kExtensionIsFixed) {
        replace_extension(line, kWordIsNotHeld);
        UpdateHyphensAndWordExtensions(true, true, line.start.point.staff, true);
    } else if (line.HasManualPositioning()) {
        hand_on();
        NoteChangedMusic(line.start.point.staff, line.start.point.measure);
    }
    edit.end();
    NewUpdateMusicView(kUpdateNow);
    return true;
}

}  // namespace

void ShowWordExtensionHandles() {
    if (!UseSmartWordExtensions) return RebuildLyricHandles();
    if (LyricToolIsHidden) return;
    shape_tool_is_busy ? tool_of_extensions().DoUpdateDone() : tool_of_extensions().DoWordExtDisplayInit();
}

void LyWordExt_MouseClickTask(const TM_MOUSECLICK_DATA& click) {
    UseSmartWordExtensions ? click_smart_extension(click) : click_plain_extension(click);
}

bool LyWordExt_KeyDownTask(const TM_KEYDOWN_DATA& key) {
    if (shape_tool_is_busy || !SelectTable().NextSelect(nullptr, true)) return false;
    return UseSmartWordExtensions ? key_for_smart_extension(key) : key_for_plain_extension(key.virtual_key);
}
