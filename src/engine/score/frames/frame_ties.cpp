#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"

// Ties are flags on both of their notes. Who saves a frame brings the ends in step with the starts, here and
// at the start of the next measure.

namespace {

constexpr ODU kTieTolerance = 2;

// The pitch as it is stored, whatever spelling is shown.
ENOTE stored_pitch(const TENTRY& entry, int n) {
    return entry.spellMask >> n & 1 ? entry.storedNotes[n] : entry.notes[n];
}

// Compares pitches on both sides of a barline. Where the key changes only the sounding ones are comparable.
class SamePitch {
public:
    SamePitch(const EKeySig& here, const EKeySig& there)
        : here_(here), there_(there), same_key_(here.key == there.key) {}
    bool operator()(const ENOTE& here, const ENOTE& there) const {
        if (same_key_) return here.tcd == there.tcd;
        const FETCH_TCD_PARAMS plain;
        return here_.ConvertNoteToMIDIKeyNumber(here, plain) ==
               there_.ConvertNoteToMIDIKeyNumber(there, plain);
    }

private:
    const EKeySig& here_;
    const EKeySig& there_;
    bool same_key_;
};

template <class Fits>
ENOTE* find_note(HENTRY& entry, Fits fits) {
    if (!(entry.flags & kNoteEntry)) return nullptr;
    ENOTE* const end = entry.notes + std::clamp<int>(entry.numNotes, 0, kMostNotes);
    ENOTE* const found = std::find_if(entry.notes, end, fits);
    return found == end ? nullptr : found;
}

// The first entry of the next measure, and the one that it launches.
class NextEntries {
public:
    explicit NextEntries(int32_t first) {
        if (!first || !entries_[0].LoadEntry(first)) return;
        count_ = GetControlledEntry(entries_[0], &entries_[1]) ? 2 : 1;
        before_ = entries_;
    }
    void clear_tie_ends() {
        for (int i = 0; i < count_; ++i)
            for (ENOTE& note : entries_[i].notes) note.set(kTieEnd, false);
    }
    template <class Fits>
    bool end_tie(Fits fits) {
        for (int i = 0; i < count_; ++i)
            if (ENOTE* note = find_note(entries_[i], fits)) return note->set(kTieEnd, true), true;
        return false;
    }
    // Only what came out different: the next measure isn't to count as changed at every edit.
    void save() {
        for (int i = 0; i < count_; ++i)
            if (!std::ranges::equal(entries_[i].notes, before_[i].notes)) {
                entries_[i].flags2 |= kTieEndsChanged;
                entries_[i].SaveEntry();
            }
    }

private:
    std::array<HENTRY, 2> entries_, before_;
    int count_ = 0;
};

// The last entry of each voice in the measure before, as far as it reaches the barline.
std::vector<TENTRY> last_entries(int16_t staff, int16_t measure, int32_t last_entry) {
    std::vector<TENTRY> found;
    for (int16_t layer = 0; last_entry && layer < kLayers; ++layer) {
        int32_t first, last;
        if (!GetFramesEntryBounds(staff, measure, layer, first, last) || last != last_entry) continue;
        TGRAF frame;
        frame.fetch_GHFRAME(staff, measure, layer, true, nullptr, true);
        frame.set_positions(measure, 0, true);
        const TENTRY* of_voice[2] = {};
        for (int16_t i = 0; i < frame.CountEntries(); ++i)
            if (!frame.entry(i)->IsGraceNote()) of_voice[frame.entry(i)->IsVoice2()] = frame.entry(i);
        if (of_voice[0]) found.push_back(*of_voice[0]);
        if (of_voice[1] && of_voice[0] && of_voice[1]->end() + kTieTolerance >= of_voice[0]->end())
            found.push_back(*of_voice[1]);
        break;
    }
    return found;
}

uint32_t tie_ends(const TENTRY& entry) {
    uint32_t mask = 0;
    for (int n = 0; n < entry.numNotes; ++n) mask |= uint32_t(entry.notes[n].has(kTieEnd)) << n;
    return mask;
}

bool end_tie(TENTRY* entry, const ENOTE& start) {
    for (int n = 0; entry && entry->is_note() && n < entry->numNotes; ++n)
        if (stored_pitch(*entry, n).tcd == start.tcd && !entry->notes[n].has(kTieEnd))
            return entry->notes[n].set(kTieEnd, true), true;
    return false;
}

// Grace notes are tied to the next entry with the pitch, at most over other grace notes.
bool end_grace_tie(LTGRAF& frame, int16_t from, const ENOTE& start) {
    for (int16_t i = frame.NextEntryVoice(from); i >= 0; i = frame.NextEntryVoice(i)) {
        if (end_tie(frame.entry(i), start)) return true;
        if (!frame.entry(i)->IsGraceNote()) return false;
    }
    return false;
}

bool end_tie_at(LTGRAF& frame, ODU position, const ENOTE& start) {
    for (int16_t i = 0; i < frame.CountEntries() && frame.entry(i)->is_valid(); ++i)
        if (std::abs((frame.entry(i)->elldur - position).value) <= kTieTolerance.value &&
            end_tie(frame.entry(i), start))
            return true;
    return false;
}

}  // namespace

bool LTGRAF::CheckEntryTies(int32_t previous, int32_t next, int16_t staff, int16_t measure, ODU duration,
                            CheckTiesParmVals mode) {
    const EKeySig key(staff, measure);
    const EKeySig key_before = measure > 1 ? EKeySig(staff, int16_t(measure - 1)) : key;
    const EKeySig key_after = next ? EKeySig(staff, int16_t(measure + 1)) : key;
    const SamePitch same_before(key, key_before), same_after(key, key_after);

    // Behind a repeat that closes an ending another ending follows: its ties come from before the repeat.
    NextEntries next_entries(next);
    if (!MeasureHasBRepBar(measure)) next_entries.clear_tie_ends();
    const bool keeps_incoming = measure > 1 && MeasureHasBRepBar(int16_t(measure - 1));
    std::vector<TENTRY> last =
        measure > 1 ? last_entries(staff, int16_t(measure - 1), previous) : std::vector<TENTRY>();
    // Each start has one end, also where both voices begin with its pitch.
    const auto takes_tie = [&](const ENOTE& note) {
        for (TENTRY& entry : last)
            for (int n = 0; entry.is_note() && n < entry.numNotes; ++n)
                if (entry.notes[n].has(kTieStart) && same_before(note, entry.notes[n]))
                    return entry.notes[n].set(kTieStart, false), true;
        return false;
    };
    // The last note leads on to the next measure, and only that one, also where the music is too short or too
    // long.
    if (CountEntries() > 0) duration = CalcTotalElapsedDuration();

    std::vector<uint32_t> before;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) {
        TENTRY& entry = *this->entry(i);
        before.push_back(tie_ends(entry));
        const bool leads = entry.elldur == 0 && (i == 0 || (i == 1 && entry.IsVoice2()));
        if (leads && keeps_incoming) continue;
        for (int n = 0; n < entry.numNotes; ++n)
            entry.notes[n].set(kTieEnd, leads && entry.is_note() && takes_tie(stored_pitch(entry, n)));
    }

    for (size_t i = 0; i < before.size(); ++i) {
        TENTRY& entry = *this->entry(int16_t(i));
        for (int n = 0; entry.is_note() && n < entry.numNotes; ++n) {
            if (!entry.notes[n].has(kTieStart)) continue;
            const ENOTE start = stored_pitch(entry, n);
            const bool ends_here = entry.end() + kTieTolerance < duration;
            bool found = false;
            if (entry.IsGraceNote())
                found = end_grace_tie(*this, int16_t(i), start);
            else if (ends_here)
                found = end_tie_at(*this, entry.end(), start);
            if (!found && !ends_here)
                found = next_entries.end_tie([&](const ENOTE& note) { return same_after(start, note); });
            if (!found && mode == kCheckTies) entry.notes[n].set(kTieStart, false);
        }
    }
    next_entries.save();

    for (size_t i = 0; i < before.size(); ++i)
        if (tie_ends(*entry(int16_t(i))) != before[i]) return true;
    return false;
}

void SetTies(TENTRY* first, TENTRY* second, bool tie) {
    for (int n = 0; first && first->is_note() && n < first->numNotes; ++n)
        first->notes[n].set(kTieStart, tie);
    for (int n = 0; second && second->is_note() && n < second->numNotes; ++n)
        second->notes[n].set(kTieEnd, tie);
}
