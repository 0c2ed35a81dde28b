#include "app/tools/simple_entry/selection.h"

#include <utility>

#include "app/tools/simple_entry/tool_state.h"
#include "engine/layout/asks.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff.h"
#include "engine/store/current_document.h"

SimpleSelection SimpleSelection::Current() {
    return {TENTRY::selEntNum, TENTRY::selNotes, gSimpleSelInst, gSimpleSelMeas, gSimpleSelStart};
}

void SimpleSelection::MakeCurrent() const {
    TENTRY::selDocument = CurrOrvenaDocClass::CurrentOrvenaDocument;
    TENTRY::selEntNum = entnum;
    TENTRY::selNotes = notes;
    gSimpleSelInst = staff;
    gSimpleSelMeas = measure;
    gSimpleSelStart = start;
}

bool SimpleSelection::StillHolds() const {
    TGRAF frame;
    for (int16_t layer = 0; IsComplete() && layer < kLayers; ++layer) {
        frame.fetch_GHFRAME(staff, measure, layer, false, nullptr, true);
        if (const TENTRY* entry = frame.entry(frame.SearchTGF(entnum)))
            return entry->is_rest() ? notes == TENTRY::kRestSelected : notes >> entry->numNotes == 0;
    }
    return false;
}

bool HasSimpleSelection() { return SimpleSelection::Current().IsComplete(); }

void SetEntrySelection(TENTRY& entry, int16_t note, int16_t staff, int16_t measure) {
    const int32_t start = entry.IsSelectedEntry() ? gSimpleSelStart : 0;
    SimpleSelection{.staff = staff, .measure = measure, .start = start}.MakeCurrent();
    if (entry.is_rest())
        entry.SetRestSelected(true);
    else if (note == kAllNotes)
        entry.SetAllNotesSelected(true);
    else
        entry.SetNoteSelected(note, true);
    SetTabModeFrom(staff, measure, entry.elldur);
    NewUpdateMusicView(kUpdateSelection);
}

void SimpleClearSelection(SelectionEnd end) {
    const SimpleSelection before = SimpleSelection::Current();
    TENTRY::selEntNum = 0;
    TENTRY::selNotes = 0;
    if (end == kForgetSelection) {
        gLastSimpleSelection = {};
        gSimpleSelInst = gSimpleSelMeas = 0;
        gSimpleToolState.tabMode = false;
    } else if (before.IsComplete()) {
        gLastSimpleSelection = before;
    }
    if (before.entnum) NewUpdateMusicView(kUpdateSelection);
}

void ValidateSimpleSelection() {
    if (!gLastSimpleSelection.StillHolds()) gLastSimpleSelection = {};
    const SimpleSelection now = SimpleSelection::Current();
    if (now.entnum ? !now.StillHolds() : !MSPEC::Exist(now.measure)) SimpleSelection().MakeCurrent();
}

void SetTabModeFrom(int16_t staff, int16_t measure, ODU position) {
    const bool is_tablature = STAFFSPEC(staff, measure, position).is_tablature();
    if (std::exchange(gSimpleToolState.tabMode, is_tablature) != is_tablature) gSimpleToolState.ShowHint();
}

bool FindNextNoteEntry(int16_t staff, int16_t& measure, ODU& position) {
    TGRAF frame;
    for (int16_t at = measure; MSPEC::Exist(at); ++at) {
        frame.fetch_GHFRAME(staff, at, GetCurrentLayer());
        for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i) {
            if (entry->is_rest() || IsOnlyTiedTo({entry->notes, size_t(entry->numNotes)}) ||
                (at == measure && entry->elldur < position))
                continue;
            measure = at;
            position = entry->elldur;
            return true;
        }
    }
    return false;
}
