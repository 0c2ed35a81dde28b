#include "app/tools/note_parts/part_records.h"

#include <algorithm>
#include <vector>

#include "app/tools/selection_table.h"
#include "engine/score/pitch/pitch.h"

namespace {

const ENOTE& note_of_record(const SELECTIONS& record) {
    return std::any_cast<const NoteSelectStuff&>(record.aux).note;
}

void sort_notes_of_entry(const std::vector<SELECTIONS*>& places) {
    std::vector<ENOTE> notes;
    std::vector<SELECTIONS> records;
    for (const SELECTIONS* place : places) notes.push_back(note_of_record(*place)), records.push_back(*place);
    if (places.size() < 2 || !hlorder(notes.data(), int16_t(notes.size()), FETCH_TCD_PARAMS())) return;
    for (size_t i = 0; i < places.size(); ++i) {
        const auto moved = std::ranges::find(records, notes[i], note_of_record);
        moved->selected = places[i]->selected;
        *places[i] = std::move(*moved);
        records.erase(moved);
    }
}

}  // namespace

void SortEntrySelections() {
    std::vector<SELECTIONS*> run;
    for (SELECTIONS& record : SelectTable().active()) {
        if (!std::any_cast<NoteSelectStuff>(&record.aux)) continue;
        if (!run.empty() && run.front()->GetEntryNumber() != record.GetEntryNumber()) {
            sort_notes_of_entry(run);
            run.clear();
        }
        if (run.size() < kMostNotes) run.push_back(&record);
    }
    sort_notes_of_entry(run);
}

EPOINT BeamAngleSelection::point() const {
    const auto& words = start.data;
    return {OVPU(words[kBeamXWord]), OVPU(words[kBeamYHighWord] * 0x10000 + uint16_t(words[kBeamYLowWord]))};
}

SELECTIONS* NextBeamAngleSelection(const SELECTIONS* after, bool selected_only, bool active_only) {
    const auto only = [](bool on) { return on ? std::optional(true) : std::nullopt; };
    return SelectTable().Find({.selected = only(selected_only), .active = only(active_only)}, after);
}
