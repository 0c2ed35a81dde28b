#include "engine/engraving/notes/shared_accidentals.h"

#include <algorithm>
#include <optional>
#include <span>
#include <tuple>
#include <vector>

#include "engine/engraving/notes/meeting_voices.h"
#include "engine/engraving/staff_frames.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"

namespace {

struct ReadNote {
    int16_t step, alteration;  // against the key
    ODU time;
    int graceOrder;  // -1 for the last grace note before that time, and so on backwards; else 0
    ENOTE* note;

    auto moment() const { return std::tuple(step, time, graceOrder); }
};

// Most measures keep to their key.
bool leaves_key(const TGRAF& frame) {
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        const TENTRY& entry = *frame.entry(i);
        if (entry.flags & kHasNoteAlterations) return true;  // it may be shown respelled
        for (int n = 0; n < entry.numNotes; ++n)
            if (pitch_alteration(entry.notes[n].tcd)) return true;
    }
    return false;
}

std::vector<ReadNote> notes_to_read(STGRAF& staff, const EKeySig& key) {
    std::vector<ReadNote> notes;
    for (TGRAF& frame : staff.frames) {
        int grace_order = 0;
        for (int16_t i = frame.CountEntries(); i-- > 0;) {
            TENTRY& entry = *frame.entry(i);
            grace_order = entry.IsGraceNote() ? grace_order - 1 : 0;
            if (!ShowsPitches(entry, kShowsEntry)) continue;
            const FETCH_TCD_PARAMS params(key, entry);
            for (ENOTE& note : std::span(entry.notes, size_t(entry.numNotes))) {
                if (doCROSSOVER && note.has(kCrossStaffNote)) continue;
                int16_t alteration;
                const int16_t step = fetch_tcd(note, params, &alteration);
                notes.push_back({step, alteration, entry.elldur, grace_order, &note});
            }
        }
    }
    return notes;
}

void sort_by_moments(std::vector<ReadNote>& notes) {
    // Rounding sets notes of tuplets 1 ODU apart that belong together.
    std::ranges::sort(notes, {}, &ReadNote::time);
    for (size_t i = 1; i < notes.size(); ++i)
        if (notes[i].time - notes[i - 1].time <= 1) notes[i].time = notes[i - 1].time;
    std::ranges::sort(notes, {}, &ReadNote::moment);
}

// Notes that start together on one step. `in_force` is the alteration that a reader takes for granted there;
// none where that is in doubt.
void read_together(std::span<const ReadNote> notes, std::optional<int16_t>& in_force) {
    const int16_t alteration = notes[0].alteration;
    const bool agree = std::ranges::count(notes, alteration, &ReadNote::alteration) == std::ssize(notes);
    if (agree && in_force == alteration) return;
    bool has_sign = false;
    for (const ReadNote& read : notes) {
        if (!read.note->has(kAccidentalFrozen | kTieEnd)) read.note->set(kAccidentalShown, true);
        has_sign |= read.note->has(kAccidentalShown);
    }
    in_force = agree && has_sign ? std::optional(alteration) : std::nullopt;
}

}  // namespace

void ShareAccidentals(STGRAF& staff, const EKeySig& key) {
    if (std::ranges::none_of(staff.frames, leaves_key)) return;
    std::vector<ReadNote> notes = notes_to_read(staff, key);
    sort_by_moments(notes);
    std::optional<int16_t> in_force;
    for (size_t first = 0, end = 0; first < notes.size(); first = end) {
        while (end < notes.size() && notes[end].moment() == notes[first].moment()) ++end;
        if (first == 0 || notes[first - 1].step != notes[first].step) in_force = 0;
        read_together({&notes[first], end - first}, in_force);
    }
}
