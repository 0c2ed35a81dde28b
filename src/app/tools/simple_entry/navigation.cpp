#include "app/tools/simple_entry/navigation.h"

#include <algorithm>

#include "app/shell/current_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/simple_entry/command_numbers.h"
#include "app/tools/simple_entry/edited_entry.h"
#include "app/tools/simple_entry/entering.h"
#include "app/tools/simple_entry/overwriting.h"
#include "app/tools/simple_entry/selection.h"
#include "app/tools/simple_entry/tool_state.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"

namespace {

using simple_entry::caret;

// ---- what is shown

uint16_t StavesShownIn(int16_t measure) {
    return GetTmxView() == kPageView ? GetIUListOfSystem(FindSystem(measure), curIUpage) : curIUscroll;
}

bool IsShown(int16_t staff, int16_t measure) {
    return GetIUSlotFromInst(StavesShownIn(measure), staff) &&
           !STAFFSPEC(staff, measure, 0).has(kStaffIsHidden);
}

// The nearest earlier measure that the staff shows by itself; 0 when there is none.
int16_t FindPreviousVisibleMeasure(int16_t staff, int16_t measure) {
    while (--measure >= 1)
        if (IsShown(staff, measure) && !FindMultiMeasureRests(measure, measure)) return measure;
    return 0;
}

// The nearest one above (1) or below (-1) that holds notes; 0 when there is none.
int16_t StaffBeside(int16_t staff, int16_t measure, int direction) {
    const IULIST staves(StavesShownIn(measure));
    INSTUSED other;
    for (int slot = staves.GetIUSlotFromInst(staff) - direction;
         slot >= 1 && staves.GetInstFromIUSlot(int16_t(slot), kAnyTrack, &other); slot -= direction)
        if (other.GetIUTrackType() == kStaffTrack && IsShown(other.staff, measure)) return other.staff;
    return 0;
}

// ---- arriving

// From now on keys work on the selection.
void FollowSelection() {
    caret.SetHideCaret(true);
    PutCaretBehindSelection();
    MoveToMeasure(gSimpleSelInst, gSimpleSelMeas);
}

// From now on keys work at the caret, if there is one and it can go there.
void ShowCaretAt(int16_t staff, int16_t measure, ODU position = 0) {
    if (!caret.caretOn || !caret.CaretMoveTo(staff, measure, position)) return;
    SimpleClearSelection(kKeepAsLast);
    caret.SetHideCaret(false);
    caret.ScrollToCaret();
}

void SelectTopNote(EditedFrame& frame, int16_t index) {
    EditedEntry(frame, index).Select(int16_t(std::max(frame.entry(index)->numNotes - 1, 0)));
}

// A whole chord stays a whole chord, a note keeps its place in the chord as far as it can.
void SwapEntrySelection(const EditedEntry& from, EditedFrame& frame, int16_t index) {
    const std::vector<int16_t> notes = from.SelectedNotes();
    const EditedEntry to(frame, index);
    if (notes.size() > 1 && from->GetAllNotesSelected())
        to.Select();
    else
        to.Select(notes.empty() ? int16_t(0) : std::min(notes.front(), int16_t(to->numNotes - 1)));
    FollowSelection();
}

// The last entry that starts at or before the position; in an empty measure the caret.
void SetSelectionByODU(int16_t staff, int16_t measure, ODU position, bool first_note) {
    EditedFrame frame(staff, measure);
    if (!frame.CountEntries()) return ShowCaretAt(staff, measure);
    int16_t index = frame.LastIndex();
    while (index > 0 && frame.entry(index)->elldur > position) --index;
    if (first_note)
        EditedEntry(frame, index).Select(0);
    else
        SelectTopNote(frame, index);
    FollowSelection();
}

void GoToStaffBeside(int16_t staff, int16_t measure, ODU position, int direction) {
    const int16_t other = StaffBeside(staff, measure, direction);
    if (!other) return;
    SimpleFillWithRests(staff, measure);
    SetSelectionByODU(other, measure, position, direction < 0);
}

// To the end of the music before a measure: its last entry, or the caret where there is room left. `from` is
// the selected entry, or null.
void GoBackOverBarline(int16_t staff, int16_t measure, const EditedEntry* from) {
    while ((measure = FindPreviousVisibleMeasure(staff, measure))) {
        EditedFrame frame(staff, measure);
        if (caret.caretOn && !gSimpleToolState.repitchMode && frame.End() < frame.Length())
            return ShowCaretAt(staff, measure, frame.End());
        if (!frame.CountEntries()) continue;
        if (from) return SwapEntrySelection(*from, frame, frame.LastIndex());
        SelectTopNote(frame, frame.LastIndex());
        return FollowSelection();
    }
    ShowCaretAt(staff, 1);
}

// ---- from a selected entry

// Out of a whole chord its outermost note. False when there is no further one.
bool SelectNoteBeside(const EditedEntry& entry, int direction) {
    const std::vector<int16_t> selected = entry.SelectedNotes();
    if (selected.empty()) return false;
    const auto reach = [&](int16_t note) {
        return direction * (entry.staff.is_tablature() ? -entry.PitchOf(note).string : note);
    };
    const int16_t outermost = std::ranges::max(selected, {}, reach);
    if (selected.size() > 1 && entry->GetAllNotesSelected()) return entry.Select(outermost), true;

    int16_t next = -1;
    for (int16_t note = 0; note < entry->numNotes; ++note)
        if (reach(note) > reach(outermost) && (next < 0 || reach(note) < reach(next))) next = note;
    if (next >= 0) entry.Select(next);
    return next >= 0;
}

// To the first entry of the next measure. The caret stops in an empty one; without it `search` passes over
// those.
void GoOnOverBarline(const EditedEntry& from, bool search) {
    const int16_t staff = from.frame.staff;
    auto measure = int16_t(from.frame.measure + 1);
    const auto has_entries = [&] {
        return MSPEC::Exist(measure) && EditedFrame(staff, measure).CountEntries();
    };
    while (MSPEC::Exist(measure) &&
           (!IsShown(staff, measure) || (search && !caret.caretOn && !has_entries())))
        ++measure;
    if (!caret.caretOn && !has_entries()) return;
    SimpleFillWithRests(staff, from.frame.measure);
    if (!has_entries()) return ShowCaretAt(staff, measure);
    EditedFrame frame(staff, measure);
    SwapEntrySelection(from, frame, 0);
}

void SelectNextEntry(const EditedEntry& entry) {
    EditedFrame& frame = entry.frame;
    if (entry.index < frame.LastIndex()) return SwapEntrySelection(entry, frame, int16_t(entry.index + 1));
    if (!caret.caretOn || !caret.caretHidden || frame.End() >= frame.Length())
        return GoOnOverBarline(entry, true);
    caret.SetHideCaret(false);
    caret.CaretMoveTo(frame.staff, frame.measure, frame.End());
}

void SelectPreviousEntry(const EditedEntry& entry) {
    if (caret.shown())
        FollowSelection();
    else if (entry.index > 0)
        SwapEntrySelection(entry, entry.frame, int16_t(entry.index - 1));
    else
        GoBackOverBarline(entry.frame.staff, entry.frame.measure, &entry);
}

// From its first entry that of the measure before.
void SelectMeasureStart(const EditedEntry& entry) {
    const int16_t staff = entry.frame.staff, measure = entry.frame.measure;
    const int16_t before = entry.index == 0 ? FindPreviousVisibleMeasure(staff, measure) : int16_t(0);
    EditedFrame frame(staff, before ? before : measure);
    if (frame.CountEntries())
        SwapEntrySelection(entry, frame, 0);
    else
        ShowCaretAt(staff, frame.measure);
}

void NavigateFromEntry(const EditedEntry& entry, uint32_t command) {
    switch (command) {
        case kSelectAllNotes:
            return entry.Select();
        case kEscape:
            return caret.shown() ? caret.SetHideCaret(true) : SimpleClearSelection(kKeepAsLast);
        case kNextEntry:
            return SelectNextEntry(entry);
        case kPreviousEntry:
            return SelectPreviousEntry(entry);
        case kNextMeasure:
            return GoOnOverBarline(entry, false);
        case kPreviousMeasure:
            return SelectMeasureStart(entry);
    }
    const int direction = command == kNoteAbove ? 1 : -1;
    if (!SelectNoteBeside(entry, direction))
        GoToStaffBeside(entry.frame.staff, entry.frame.measure, entry->elldur, direction);
}

// ---- from the caret

// In repitch mode the caret passes over measures without notes.
void MoveCaretToPreviousMeasure(int16_t staff, int16_t measure) {
    const auto has_notes = [&] {
        const EditedFrame frame(staff, measure);
        return std::ranges::any_of(frame.entries, &TENTRY::is_note);
    };
    do measure = FindPreviousVisibleMeasure(staff, measure);
    while (measure && gSimpleToolState.repitchMode && !has_notes());
    if (measure) ShowCaretAt(staff, measure);
}

void NavigateFromCaret(uint32_t command) {
    const int16_t staff = caret.inst(), measure = caret.meas();
    const EditedFrame frame(staff, measure);
    switch (command) {
        case kEscape:
            return caret.SetHideCaret(true);
        case kNoteAbove:
            return GoToStaffBeside(staff, measure, caret.odu(), 1);
        case kNoteBelow:
            return GoToStaffBeside(staff, measure, caret.odu(), -1);
        case kPreviousMeasure:
            return MoveCaretToPreviousMeasure(staff, measure);
        case kPreviousEntry:
            if (!frame.CountEntries() || caret.odu() <= frame.entry(0)->elldur)
                return GoBackOverBarline(staff, measure, nullptr);
            return SetSelectionByODU(staff, measure, caret.odu() - 1, false);
        case kNextEntry:
            if (frame.CountEntries()) return SetSelectionByODU(staff, measure, caret.odu(), false);
            [[fallthrough]];
        case kNextMeasure:
            SimpleFillWithRests(staff, measure);
            return ShowCaretAt(staff, int16_t(measure + 1));
    }
}

void RestoreLastSelection() {
    if (!gLastSimpleSelection.StillHolds()) return;
    gLastSimpleSelection.MakeCurrent();
    SetTabModeFrom(gSimpleSelInst, gSimpleSelMeas);
    NewUpdateMusicView(kUpdateSelection);
}

}  // namespace

void ModifySelection(uint32_t command) {
    if (HasSimpleSelection()) {
        EditedFrame frame(gSimpleSelInst, gSimpleSelMeas);
        if (int16_t index; frame.FindFirstSelectedEntry(&index))
            return NavigateFromEntry(EditedEntry(frame, index), command);
        SimpleClearSelection(kForgetSelection);
    }
    if (caret.shown())
        NavigateFromCaret(command);
    else if (caret.caretOn)
        caret.SetHideCaret(command == kEscape);
    else if (command == kPreviousEntry)
        RestoreLastSelection();
}

void PutCaretBehindSelection() {
    caret.WaitBehind(gSimpleSelInst, gSimpleSelMeas, gSimpleToolState.selectionEndPos);
    if (caret.shown()) return;
    SetTabModeFrom(gSimpleSelInst, gSimpleSelMeas);
    EditedFrame frame(gSimpleSelInst, gSimpleSelMeas);
    int16_t index;
    if (!frame.FindFirstSelectedEntry(&index)) return;
    const EditedEntry entry(frame, index);
    if (const std::vector<int16_t> notes = entry.SelectedNotes(); !notes.empty())
        caret.SetStaffPos(
            StaffPosOf(frame.staff, frame.measure, entry->elldur, entry.PitchOf(notes.front())));
}

// The layers are compared at the start of the entry that was selected, else at the caret.
void ChangeCaretLayer(int16_t layer_before) {
    int16_t staff = caret.inst(), measure = caret.meas();
    ODU position = caret.odu();
    const bool was_selecting = caret.caretHidden && HasSimpleSelection();
    if (was_selecting) {
        TGRAF before;
        before.fetch_GHFRAME(staff = gSimpleSelInst, measure = gSimpleSelMeas, layer_before);
        const TENTRY* selected = before.FindFirstSelectedEntry();
        position = selected ? selected->elldur : ODU();
    }
    SimpleClearSelection(kForgetSelection);

    EditedFrame frame(staff, measure);
    if (!was_selecting || !frame.CountEntries()) {
        caret.SetCaretLocation(staff, measure, PlaceToEnter(frame, position));
        return caret.SetHideCaret(false);
    }
    int16_t index = 0;
    while (index < frame.LastIndex() && frame.entry(index)->elldur < position) ++index;
    SelectTopNote(frame, index);
    PutCaretBehindSelection();
}
