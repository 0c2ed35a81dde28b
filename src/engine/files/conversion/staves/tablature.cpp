#include <algorithm>
#include <vector>

#include "engine/files/conversion/staves/staff_records.h"
#include "engine/files/conversion/staves/staff_steps.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"

namespace {

// Each string was a staff of one line.
bool is_string(const STAFFSPEC_BASE& staff) {
    constexpr uint16_t kFlags = kStaffNoUpperRepeatDot | kStaffIsTablature | kStaffNoLowerRepeatDot;
    return (staff.staffFlags & (kFlags | kStaffIsPercussion)) == kFlags && !staff.has_custom_lines() &&
           staff.GetNormalStaffLines() == 1 && staff.has(kStaffNoRepeatBars);
}

struct Slot {
    int16_t staff;
    bool is_string;
};

std::vector<Slot> slots_of_score() {
    std::vector<Slot> slots;
    STAFFSPEC_BASE staff;
    for (const INSTUSED& slot : IULIST(kScoreStaves))
        slots.push_back({slot.staff, staff.Load_PreR8v2(slot.staff) && is_string(staff)});
    return slots;
}

}  // namespace

// Repeat bars run through a group of strings; only the dots stay away.
void ConvertTabStaves_TmxR5(Conversion&) {
    std::vector<Slot> slots = slots_of_score();
    conversion::change_groups([&slots](const NEWGROUP& group) {
        const auto first = std::ranges::find(slots, group.firstStaff, &Slot::staff);
        const auto last = std::ranges::find(slots, group.lastStaff, &Slot::staff);
        if (first == slots.end() || last == slots.end() || last < first ||
            !std::all_of(first, last + 1, [](const Slot& slot) { return slot.is_string; }))
            return;
        for (auto slot = first; slot <= last; ++slot) {
            STAFFSPEC_BASE staff;
            staff.Load_PreR8v2(slot->staff);
            set_bits(staff.staffOptions, kStaffNoRepeatBars, false);
            SaveArrayToOthers(kStaffTag, uint16_t(slot->staff), 0, &staff, STAFFSPEC_BASE::kOldBytes);
            slot->is_string = false;
        }
    });
}

namespace {

void use_fret_numbers(int32_t entry, int16_t note) {
    NOTEALTER alteration;
    const int16_t index = alteration.LoadNoteAlter(entry, note);
    if (index < 0) return;
    alteration.character = 0;
    set_bits(alteration.flags, kNoteheadHasFont, false);
    alteration.SaveNoteAlterByIncident(entry, index);
}

}  // namespace

// Fret numbers were noteheads that somebody had changed; now tablature writes them itself.
void ConvertTabNoteheads_TmxR8v2(Conversion&) {
    TGRAF frame;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        STAFFSPEC definition(staff, measure, 0);
        if (!definition.is_tablature() && !STAFFSTYLE_ASSIGN::Exist(staff, 0)) continue;
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            if (!frame.fetch_GHFRAME(staff, measure, layer)) continue;
            for (int16_t i = 0; i < frame.CountEntries(); ++i) {
                const TENTRY& entry = *frame.entry(i);
                definition.ReloadStaffSpec(measure, entry.elldur);
                if (!definition.is_tablature()) continue;
                for (int16_t note = 0; note < entry.numNotes; ++note)
                    use_fret_numbers(entry.entnum, int16_t(entry.notes[note].id()));
            }
        }
    }
}
