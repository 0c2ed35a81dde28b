#include "engine/score/pitch/pitch.h"

#include <algorithm>

#include "engine/score/entries/entry.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/pitch/percussion.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr uint32_t kMayBeRespelled = kNoteEntry | kHasNoteAlterations;

}  // namespace

FETCH_TCD_PARAMS::FETCH_TCD_PARAMS(const EKeySig& key, const HENTRY& entry)
    : key(key),
      asIs(false),
      consult((entry.flags & kMayBeRespelled) == kMayBeRespelled),
      entnum(entry.entnum) {}

FETCH_TCD_PARAMS::FETCH_TCD_PARAMS(const EKeySig& key, const TENTRY& entry)
    : key(key),
      asIs((entry.drawFlags & kShowsRespelling) || entry.codesAsTheyStand),
      consult((entry.flags & kMayBeRespelled) == kMayBeRespelled),
      entnum(entry.entnum) {}

FETCH_TCD_PARAMS::FETCH_TCD_PARAMS(int16_t at_staff, int16_t at_measure, const HENTRY& entry)
    : FETCH_TCD_PARAMS(EKeySig(at_staff, at_measure), entry) {
    staff = at_staff;
    measure = at_measure;
}
FETCH_TCD_PARAMS::FETCH_TCD_PARAMS(int16_t at_staff, int16_t at_measure, const TENTRY& entry)
    : FETCH_TCD_PARAMS(EKeySig(at_staff, at_measure), entry) {
    staff = at_staff;
    measure = at_measure;
}

int16_t GetTCD(const ENOTE& note, const FETCH_TCD_PARAMS& params) {
    if (params.asIs || !params.consult) return note.tcd;
    const NOTEALTER alteration(params.entnum, int16_t(note.id()));
    if (!(alteration.flags & kNoteIsRespelled)) return note.tcd;
    ENOTE respelled = note;
    enharmonic(respelled, params.key);
    return respelled.tcd;
}

int16_t fetch_tcd(const ENOTE& note, const FETCH_TCD_PARAMS& params, int16_t* alteration) {
    const int16_t code = GetTCD(note, params);
    int16_t step = int16_t(pitch_step(code));
    int16_t altered = int16_t(pitch_alteration(code));
    if (GetPercussionOn()) {
        const int16_t key = GlobalKey_CMajor().ConvertTcdAmtToMIDIKeyNumber(step, altered);
        if (GetPercussionLevel(key, step)) altered = 0;
    }
    if (alteration) *alteration = altered;
    return step;
}

void AssembleTCD(ENOTE& note, int step, int alteration) {
    if (GetPercussionOn()) {
        const int16_t key = GetAMIDIKeyNumberFromHLev(int16_t(step));
        int16_t spelled;
        if (key >= 0) {
            step = GlobalKey_CMajor().ConvertMIDIKeyNumberToNoteTCD(key, &spelled);
            alteration = spelled;
        }
    }
    PackTCD(note, step, alteration);
}

int16_t enharmonic(ENOTE& note, const EKeySig& key) {
    const FETCH_TCD_PARAMS plain;
    int16_t alteration;
    const int16_t step = fetch_tcd(note, plain, &alteration);
    int old_semitone = key.GetScaleToneIndex(step);
    if (old_semitone < 0) return step;

    const int tones = key.scaleTones;
    const int letter = ((step + key.tonic_offset()) % tones + tones) % tones;
    const int total = key.GetAlteration(letter) + alteration;
    // E and B have no black key above them, and F and C none below.
    const bool below_gap = tones == 7 && key.divisions == 12 && (letter == 0 || letter == 3);
    const bool up = total > 0 || (total == 0 && !below_gap);
    const int16_t other = int16_t(up ? step + 1 : step - 1);
    int new_semitone = key.GetScaleToneIndex(other);
    if (new_semitone < 0) return step;

    old_semitone -= key.GetAlteration(letter);
    const int16_t new_letter_alteration = key.GetAlteration(other + key.tonic_offset());
    new_semitone -= new_letter_alteration;
    if (up && new_semitone < old_semitone) new_semitone += key.divisions;
    if (!up && old_semitone < new_semitone) old_semitone += key.divisions;
    AssembleTCD(note, other, old_semitone + total - new_semitone - new_letter_alteration);
    return other;
}

bool hlorder(ENOTE* notes, int16_t count, const FETCH_TCD_PARAMS& params) {
    const auto lower = [&](const ENOTE& a, const ENOTE& b) {
        int16_t a_alteration, b_alteration;
        const int16_t a_step = fetch_tcd(a, params, &a_alteration),
                      b_step = fetch_tcd(b, params, &b_alteration);
        return a_step != b_step ? a_step < b_step : a_alteration < b_alteration;
    };
    if (count < 2 || std::is_sorted(notes, notes + count, lower)) return false;
    std::stable_sort(notes, notes + count, lower);
    return true;
}

void ReverseBytes(ENOTE& note) {
    note.tcd = reversed_bytes(note.tcd);
    note.noteFlags = reversed_bytes(uint32_t(note.noteFlags));
}
