#include "app/editing/notes/tied_notes.h"

#include <algorithm>
#include <vector>

#include "app/editing/mass_edit.h"
#include "app/editing/notes/entry_actions.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/pitch/transposition.h"

namespace {

void transpose(ENOTE& note, const ENTACTION& action, const EKeySig& key, const FETCH_TCD_PARAMS& params) {
    if (action.diatonic) TransposeDiatonic(note, action.diatonic, params);
    if (action.chromatic)
        TransposeChromatic(note, interval_steps(action.chromatic), interval_alteration(action.chromatic), key,
                           params);
}

// Follows the ties of one layer that lead out of a region, on one side of it.
class TieWalk {
public:
    TieWalk(const TMXREGION& region, const ENTACTION& action, bool forward)
        : region_(region),
          action_(action),
          forward_(forward),
          leaves_(forward ? kTieStart : kTieEnd),
          arrives_(forward ? kTieEnd : kTieStart) {}

    void go(int16_t staff, int16_t layer) {
        const std::vector<int16_t> selected = RegionMeasures(region_);
        if (selected.empty()) return;
        TGRAF frame;
        for (int16_t measure = forward_ ? selected.back() : selected.front();
             measure > 0 && frame.fetch_GHFRAME(staff, measure, layer) &&
             !IsPercussionStaff(staff, measure, 0);
             measure = int16_t(measure + (forward_ ? 1 : -1))) {
            const bool changed = visit(frame, staff, measure);
            // The ties that hold while a region is transposed are those that its notes have.
            if (changed) frame.SaveTGRAF(staff, measure, layer, nullptr, kLeaveTies, false, false, true);
            if (open_.empty()) return;
        }
    }

private:
    // Whether a note was moved.
    bool visit(TGRAF& frame, int16_t staff, int16_t measure) {
        const EKeySig key(staff, measure);
        const bool is_selected = IsInRegion(region_, staff, measure);
        bool changed = false;
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            TENTRY& entry = *frame.entry(forward_ ? i : int16_t(frame.CountEntries() - 1 - i));
            if (entry.is_note())
                changed |= visit(entry, key, is_selected && RegionSpan(region_, measure).holds(entry.elldur));
        }
        if (changed) frame.harm_const(staff, measure, false, &key, true);
        // A tie ends with the next note, or not at all.
        if (!is_selected && !changed) open_.clear();
        return changed;
    }

    bool visit(TENTRY& entry, const EKeySig& key, bool is_selected) {
        const FETCH_TCD_PARAMS params(key, entry);
        std::vector<int16_t> leaving;
        bool changed = false;
        for (int n = 0; n < entry.numNotes; ++n) {
            ENOTE& note = entry.notes[n];
            const int16_t sound = key.ConvertNoteToMIDIKeyNumber(note, FETCH_TCD_PARAMS());
            const auto tie = std::ranges::find(open_, sound);
            const bool is_reached = note.has(arrives_) && tie != open_.end();
            if (is_reached) open_.erase(tie);
            if (!is_selected && !is_reached) continue;
            if (note.has(leaves_)) leaving.push_back(sound);
            if (!is_selected) transpose(note, action_, key, params), changed = true;
        }
        open_.insert(open_.end(), leaving.begin(), leaving.end());
        if (changed) entry.re_second(key);
        return changed;
    }

    const TMXREGION& region_;
    const ENTACTION& action_;
    const bool forward_;
    const NoteFlag leaves_, arrives_;
    std::vector<int16_t> open_;  // what sounds on
};

}  // namespace

void TransposeTiedNotes(const TMXREGION& region, const ENTACTION& action) {
    if (action.keepOriginals || (!action.diatonic && !action.chromatic)) return;
    for (const int16_t staff : RegionStaves(region))
        for (const int16_t layer : LayersWithin(Reach::kSelection))
            for (const bool forward : {false, true}) TieWalk(region, action, forward).go(staff, layer);
}
