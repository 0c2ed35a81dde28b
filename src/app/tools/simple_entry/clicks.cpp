// What a click selects, enters or changes.
#include <algorithm>

#include "app/shell/commands/layer_switch.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/tool_messages.h"
#include "app/shell/track_mouse.h"
#include "app/tools/entry_search.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "app/tools/simple_entry/entering.h"
#include "app/tools/simple_entry/eraser.h"
#include "app/tools/simple_entry/mouse.h"
#include "app/tools/simple_entry/mouse_target.h"
#include "app/tools/simple_entry/navigation.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/selected_entry.h"
#include "app/tools/simple_entry/tool_state.h"
#include "app/tools/simple_entry/view_state.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/reports/hit_list.h"
#include "engine/score/entries/durations.h"
#include "engine/score/frames/layers.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/scoped_value.h"
#include "platform/windows/alerts.h"
#include "texts/1600-simple-entry.h"

namespace {

using simple_entry::caret;

// On the page as all changes so far have made it. With `any_layer` a notehead means its own.
std::optional<MouseTarget> TargetOfClick(EHPOINT point, bool any_layer = false) {
    EndRepeatsOtherThan(0);
    if (MusicView* view = GetCurrentMusicView()) view->page_cache();
    const int16_t current = GetCurrentLayer();
    const StCurrentLayer there(any_layer ? FindLayerOfNoteAt(point).value_or(current) : current);
    return FindMouseTarget(point);
}

// ---- selecting

// With `extend` a note joins those of its chord that are selected. False when there is no such entry.
bool SelectAt(const MouseTarget& target, int32_t entnum, bool extend, bool play) {
    EditedFrame frame(target.cell.staff, target.cell.measure);
    const int16_t index = frame.IndexOf(entnum);
    if (index < 0) return false;
    const EditedEntry entry(frame, index);
    const uint32_t before = extend && entry->IsSelectedEntry() ? TENTRY::selNotes : 0;
    entry.Select(NoteAimedAt(entry, target));
    TENTRY::selNotes |= before;
    caret.SetHideCaret(true);
    PutCaretBehindSelection();
    if (play) entry.PlayNotesOnEntry();
    return true;
}

// Where there is no entry, the caret comes to the measure.
void SelectOrPlaceCaret(const MouseTarget& target, bool extend) {
    if (SelectAt(target, target.entry ? target.entry : target.following, extend, true)) return;
    SimpleClearSelection(kKeepAsLast);
    if (caret.inst() != target.cell.staff || caret.meas() != target.cell.measure)
        caret.SetCaretLocation(target.cell.staff, target.cell.measure, 0);
    caret.SetStaffPos(-target.position);
    caret.SetHideCaret(false);
}

// ---- entering and changing; all answer whether something changed

// On a rest it is entered in its place, on a note that becomes so long; beside a note it joins the chord.
bool ApplyDuration(EditedEntry& entry, WrittenPitch pitch, bool on_note) {
    const ODU duration = gSimpleToolState.GetDuration(true);
    entry.FitMeasureRest();
    const bool joins = entry->is_note() && !on_note && IsModeOn(kNoteMode);
    const bool resizes = duration != entry->duration && !joins;
    if (resizes && !(entry->is_rest() ? entry.ResizeRest(duration) : entry.SetDuration(duration)))
        return false;
    if (IsModeOn(kRestMode)) {
        const bool was_note = entry->is_note();
        entry.MakeRest();
        return resizes || was_note;
    }
    if (resizes && entry->is_note()) return entry.Select(), true;
    return entry.AddPitch(pitch);
}

bool ApplyTuplet(EditedEntry& entry, bool ask) {
    if (!IsModeOn(kTupletMode)) return false;
    entry.Select();
    return entry.ToggleTuplet(ask);
}

bool ChangeEntry(EditedEntry& entry, const MouseTarget& target, bool shift) {
    const WrittenPitch pitch = target.PitchAt(entry->elldur);
    const int16_t note = NoteAimedAt(entry, target);
    entry.Select(note);
    if (gSimpleToolState.repitchMode) return entry.Repitch(pitch, false), true;
    // A half step that came with a new note isn't made twice.
    const int16_t notes_before = entry->is_note() ? entry->numNotes : int16_t(0);
    bool changed = IsModeOn(kDurationModes)
                       ? ApplyDuration(entry, pitch, note >= 0)
                       : IsModeOn(kDotMode) && entry.SetDuration(AddDurationDot(entry->duration));
    if (IsModeOn(kAccidentalModes) && entry->numNotes == notes_before)
        changed |= entry.ApplyAccidental(gSimpleToolState.modeFlags);
    if (IsModeOn(kTieMode)) changed |= entry.FlipTies(entry.SelectedNotes(), kTieStarts);
    if (IsModeOn(kGraceMode)) changed |= entry.ToggleGrace();
    changed |= ApplyTuplet(entry, shift);
    return changed;
}

// Before the entry with this index, -1 for the end.
bool InsertEntry(EditedFrame& frame, int16_t following, const MouseTarget& target, bool shift) {
    const ODU duration = gSimpleToolState.GetDuration(true);
    if (!IsModeOn(kGraceMode) && !CheckSimpleDuration(frame, duration)) return TellThereIsNoRoom(), false;
    const WrittenPitch pitch = target.PitchAt(following < 0 ? frame.End() : frame.entry(following)->elldur);
    EditedEntry entry(frame, AddEntryToTGF(frame, following < 0 ? frame.CountEntries() : following, duration,
                                           IsModeOn(kRestMode) ? std::nullopt : std::optional(pitch),
                                           EntryModes::OfPalette()));
    entry.Select();
    ApplyTuplet(entry, shift);
    entry.Save();
    entry.PlayNotesOnEntry();
    return true;
}

// In another layer, too: the person stays in the current one.
bool Erase(const MouseTarget& target) {
    bool changed = false;
    {
        const StCurrentLayer there(target.layer);
        EditedFrame frame(target.cell.staff, target.cell.measure);
        if (frame.IsMirror()) return false;
        changed = EraseAt(frame, target);
    }
    if (!HasSimpleSelection())
        gSimpleToolState.selectionEndPos = EditedFrame(target.cell.staff, target.cell.measure).End();
    return changed;
}

bool ApplyPalettes(const MouseTarget& target, bool shift) {
    if (IsModeOn(kEraserMode)) return Erase(target);
    EditedFrame frame(target.cell.staff, target.cell.measure);
    const int16_t index = frame.IndexOf(target.entry);
    if (frame.IsMirror()) return false;
    // A grace note takes no time from a rest.
    const bool before_rest =
        index >= 0 && frame.entry(index)->is_rest() && IsModeOn(kNoteMode) && IsModeOn(kGraceMode);
    bool changed = false;
    if (index >= 0 && !before_rest) {
        EditedEntry entry(frame, index);
        changed = ChangeEntry(entry, target, shift);
        if (changed) entry.Save();
        entry.PlayNotesOnEntry();
    } else if (IsModeOn(kDurationModes)) {
        changed = InsertEntry(frame, before_rest ? index : frame.IndexOf(target.following), target, shift);
    }
    if (!HasSimpleSelection()) gSimpleToolState.selectionEndPos = frame.End();
    return changed;
}

// Until the button is released, the selected notes follow the mouse up and down. Whether they moved.
bool TrackSimpleDrag(const MouseTarget& target) {
    // The note stays under the mouse.
    const StValue no_spacing(AutoMusicSpacing, false);
    const IMTRACKER& cell = target.cell;
    const int32_t step = std::max(cell.lineSpacing.value / (cell.tablature ? 1 : 2), 1);
    const OVPU start = cell.DeviceToCell(target.point).y;
    int applied = 0;
    return TrackMouse(target.point, kNeverConstrain, [&](const DragState& drag) {
        // A hand that moves from head to head may miss by a third of a step; one that only clicks moves
        // nothing.
        const int32_t way = OFIX(HeightWithinReach(cell, drag.current) - start).value;
        const int steps = (way + (way < 0 ? -step : step) / 3) / step;
        if (steps == applied) return false;
        MoveSelectedNotes(steps - std::exchange(applied, steps));
        return true;
    });
}

void EnterAt(const MouseTarget& target, bool shift) {
    const int16_t staff = target.cell.staff, measure = target.cell.measure;
    if (staff != gSimpleSelInst || measure != gSimpleSelMeas)
        SimpleFillWithRests(gSimpleSelInst, gSimpleSelMeas);
    SimpleClearSelection(kKeepAsLast);
    SimpleSelection{.staff = staff, .measure = measure}.MakeCurrent();
    // Keys go on there even when a full score refuses the click.
    caret.SetCaretLocation(staff, measure, 0);
    caret.SetStaffPos(-target.position);
    caret.SetHideCaret(true);

    Edit edit(kUndoSimpleEntry, TTID_SimpleEntry);
    bool changed = ApplyPalettes(target, shift);
    if (changed) NewUpdateMusicView(kUpdateSoon);
    // A dialog has taken the button's release.
    const bool asked = shift && IsModeOn(kTupletMode);
    if (HasSimpleSelection() && !asked) changed |= TrackSimpleDrag(target);
    changed ? FinishSimpleEdit(staff, measure, measure) : platform::beep();
    PutCaretBehindSelection();
    if (!GetSelectSimpleOnEntry(target.cell.tablature)) SimpleClearSelection(kKeepAsLast);
    if (!HasSimpleSelection()) caret.SetHideCaret(false);  // what is typed next goes there
    edit.end();
}

}  // namespace

bool sE_mouseClickTask(const TM_MOUSECLICK_DATA& click) {
    const StCaretPause pause;
    const std::optional<MouseTarget> target =
        TargetOfClick(click.point, click.option || IsModeOn(kEraserMode));
    if (!target) {
        SimpleClearSelection(kKeepAsLast);
    } else if (click.option) {
        LayerSwitch(target->layer);
        SelectOrPlaceCaret(*target, click.shift);
    } else {
        EnterAt(*target, click.shift);
    }
    return target.has_value();
}

bool SelectUnderMouse(EHPOINT point) {
    const std::optional<MouseTarget> target = TargetOfClick(point);
    if (target && SelectAt(*target, target->entry, false, false)) return true;
    SimpleClearSelection(kKeepAsLast);
    return false;
}

bool SimpleSelectItemTask(const HitList_Item& item) {
    const auto* drawn = dynamic_cast<const ENTREPORT*>(item.report());
    if (!drawn || !item.cell()) return false;
    LayerSwitch(drawn->layer);
    EditedFrame frame(item.cell()->staff, item.cell()->measure);
    if (const int16_t index = frame.IndexOf(drawn->entnum); index >= 0) {
        EditedEntry(frame, index).Select();
        caret.SetHideCaret(true);
        PutCaretBehindSelection();
    }
    return true;
}
