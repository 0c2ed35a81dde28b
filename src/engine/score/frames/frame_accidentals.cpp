#include <vector>

#include "engine/score/frames/frame.h"
#include "engine/score/pitch/pitch.h"

// Which notes show an accidental, which stand on the other side of the stem, and notes shown as their
// enharmonics.

namespace {

// What the notes of a measure have altered so far. A step that is back at the key's own tone is forgotten.
class AlteredSteps {
public:
    struct Step {
        int16_t step, alteration;
        bool shown;  // an accidental says so
    };

    Step* find(int16_t step) {
        for (Step& altered : steps_)
            if (altered.step == step) return &altered;
        return nullptr;
    }
    void add(const Step& step) { steps_.push_back(step); }
    void forget(Step* step) {
        *step = steps_.back();
        steps_.pop_back();
    }

private:
    std::vector<Step> steps_;
};

void decide_accidental(ENOTE& note, int16_t step, int16_t alteration, bool keep_naturals,
                       AlteredSteps& steps) {
    const bool was_shown = note.has(kAccidentalShown);
    const bool is_free = !note.has(kAccidentalFrozen | kTieEnd);
    if (!note.has(kAccidentalFrozen)) note.set(kAccidentalShown, false);

    AlteredSteps::Step* const before = steps.find(step);
    if (!before && alteration == 0) {
        if (keep_naturals && was_shown) note.set(kAccidentalShown, true);
    } else if (!before) {
        if (is_free) note.set(kAccidentalShown, true);
        steps.add({step, alteration, note.has(kAccidentalShown)});
    } else if (before->alteration != alteration || !before->shown) {
        if (is_free) note.set(kAccidentalShown, true);
        *before = {step, alteration, note.has(kAccidentalShown)};
        if (alteration == 0) steps.forget(before);
    }
    if (note.has(kAccidentalForced) && is_free) note.set(kAccidentalShown, true);
}

}  // namespace

void LTGRAF::harm_const(int16_t staff, int16_t measure, bool keep_naturals, const EKeySig* key,
                        bool use_key) {
    const EKeySig loaded = key || !use_key ? EKeySig() : EKeySig(staff, measure);
    const EKeySig& in_key = key ? *key : loaded;
    AlteredSteps steps;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) {
        TENTRY& entry = *this->entry(i);
        if (entry.is_rest()) continue;
        const FETCH_TCD_PARAMS params = use_key ? FETCH_TCD_PARAMS(in_key, entry) : FETCH_TCD_PARAMS();
        for (int n = 0; n < entry.numNotes; ++n) {
            int16_t alteration;
            const int16_t step = fetch_tcd(entry.notes[n], params, &alteration);
            decide_accidental(entry.notes[n], step, alteration, keep_naturals, steps);
        }
    }
}

void st_seconds(ENOTE* notes, int16_t count, const FETCH_TCD_PARAMS& params) {
    int steps[kMostNotes];
    for (int i = 0; i < count; ++i) {
        steps[i] = fetch_tcd(notes[i], params);
        notes[i].set(kLeftOfDownStem | kRightOfUpStem, false);
    }
    for (int first = 0, end; first < count; first = end) {
        for (end = first + 1; end < count && steps[end] - steps[end - 1] <= 1;) ++end;
        const bool even = (end - first) % 2 == 0;
        for (int i = first; i < end; ++i) {
            const bool upper = (i - first) % 2 == 1;
            if (even && !upper) notes[i].set(kLeftOfDownStem, true);
            if (even && upper) notes[i].set(kRightOfUpStem, true);
            if (!even && upper) notes[i].set(kLeftOfDownStem | kRightOfUpStem, true);
        }
    }
}

void LTGRAF::tgf_resec(const EKeySig& key) {
    for (int16_t i = 0; i < CountEntries(); ++i) entry(i)->re_second(key);
}

void LTGRAF::ApplyEnharmonicSpelling(const EKeySig& key, bool apply) {
    if (!apply) return;
    bool any = false;
    for (int16_t i = 0; i < CountEntries(); ++i) {
        TENTRY& entry = *this->entry(i);
        entry.drawFlags |= kShowsRespelling;
        if (entry.is_rest() || !(entry.flags & kHasNoteAlterations)) continue;
        for (int16_t n = 0; n < entry.numNotes; ++n)
            if (!entry.GetSpellEnharmonically(n, false) && entry.GetSpellEnharmonically(n, true)) {
                entry.storedNotes[n] = entry.notes[n];
                entry.SetSpellEnharmonically(n, true);
                enharmonic(entry.notes[n], key);
            }
        if (entry.spellMask) entry.re_second(key), any = true;
    }
    if (any) harm_const(0, 0, false, &key, true);
}

void LTGRAF::ReverseEnharmonicSpelling(int16_t staff, int16_t measure) {
    bool any = false;
    for (int16_t i = 0; i < CountEntries(); ++i) {
        TENTRY& entry = *this->entry(i);
        set_bits(entry.drawFlags, kShowsRespelling, false);
        if (!entry.spellMask) continue;
        const EKeySig key(staff, measure);
        for (int16_t n = 0; n < entry.numNotes; ++n) {
            if (!entry.GetSpellEnharmonically(n, false)) continue;
            const int16_t stored = entry.storedNotes[n].tcd;
            ENOTE shown = entry.storedNotes[n];
            enharmonic(shown, key);
            // Any other pitch was entered since: it is kept as it stands.
            if (entry.notes[n].tcd == shown.tcd)
                entry.notes[n].tcd = stored;
            else if (entry.notes[n].tcd != stored)
                entry.ClearEnharmonicSpelling(n);
        }
        entry.spellMask = 0;
        entry.re_second(key, false);
        any = true;
    }
    if (any) harm_const(staff, measure, false, nullptr, false);
}
