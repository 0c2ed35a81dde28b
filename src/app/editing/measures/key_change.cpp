#include "app/editing/measures/key_change.h"

#include <cstdlib>

#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/regions.h"
#include "engine/transcription/spelling_hints.h"

namespace {

// Rests with a height of their own count too.
template <class Change>
void change_codes(LTGRAF& frame, Change change) {
    for (int16_t i = 0; i < frame.CountEntries(); ++i)
        for (int n = 0; n < frame.entry(i)->numNotes; ++n) {
            ENOTE& note = frame.entry(i)->notes[n];
            note.tcd = change(*frame.entry(i), pitch_step(note.tcd), pitch_alteration(note.tcd));
        }
}

void keep_letters(LTGRAF& frame, const EKeySig& old_key, const EKeySig& new_key, bool keep_sound) {
    change_codes(frame, [&](const TENTRY& entry, int step, int alteration) {
        const int letter = step + old_key.tonic_offset();
        if (keep_sound && entry.is_note())
            alteration += old_key.GetAlteration(letter) - new_key.GetAlteration(letter);
        return pitch_code(letter - new_key.tonic_offset(), alteration);
    });
}

// By which the notes must move so that they go in the direction asked for.
int octaves_of(KeyChangeMode mode, const EKeySig& old_key, const EKeySig& new_key) {
    if (mode == kFollowKey) return OctavesToNearest(old_key, new_key);
    if (mode == kFollowKeyUp) return new_key.toneCentre < old_key.toneCentre;
    return mode == kFollowKeyDown && new_key.toneCentre > old_key.toneCentre ? -1 : 0;
}

bool have_one_mode(const EKeySig& a, const EKeySig& b) {
    return is_linear_key(a.key) && is_linear_key(b.key) && key_mode(a.key) == key_mode(b.key);
}

// Whose notes are stored in the key of a measure, or in that of a staff.
std::vector<int16_t> staves_in_key(int16_t staff, int16_t measure) {
    std::vector<int16_t> staves = staff ? std::vector{staff} : AllStaves();
    std::erase_if(staves, [=](int16_t candidate) {
        const STAFFSPEC definition(candidate, measure, 0);
        return (!staff && definition.has(kStaffHasOwnKey)) || definition.ignores_keys();
    });
    return staves;
}

template <class Change>
void change_staff(int16_t staff, int16_t measure, Change change) {
    TGRAF frame;
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        // As they are stored: a respelling would be read in one of the two keys only.
        const uint16_t number = fetch_CURFRAME(staff, measure, false, layer);
        if (!number || !frame.frame_tgf(staff, measure, number, false, nullptr, false)) continue;
        change(frame);
        frame.SaveTGRAF(staff, measure, layer, nullptr, kLeaveTies, false, false, true);
    }
}

}  // namespace

uint16_t StoredKey(int16_t staff, int16_t measure) {
    FLOATS own;
    return staff && own.Load(staff, measure) && own.flags & kHasOwnKey ? own.key : MSPEC(measure).key;
}

void StoreKey(int16_t staff, int16_t measure, uint16_t key) {
    if (staff) {
        FLOATS own;
        own.Load(staff, measure);
        own.key = key;
        own.flags |= kHasOwnKey;
        own.Save(staff, measure);
    } else {
        MSPEC record(measure);
        record.key = key;
        record.SaveMSPEC();
    }
}

void doSpKeyChange(LTGRAF& frame, KeyChangeMode mode, const EKeySig& old_key, const EKeySig& new_key) {
    if (mode == kKeepLetters || (mode == kKeepSpelling && have_one_mode(old_key, new_key)))
        keep_letters(frame, old_key, new_key, mode == kKeepSpelling);
    else if (mode == kKeepSpelling || mode == kKeepSound)
        RespellFrame(frame, old_key, new_key);
    else if (const int steps = octaves_of(mode, old_key, new_key) * new_key.scaleTones)
        change_codes(frame, [=](const TENTRY&, int step, int alteration) {
            return pitch_code(step + steps, alteration);
        });
    else
        return;
    frame.harm_const(0, 0, false, &new_key, true);
}

void spKeyChange(KeyChangeMode mode, int16_t measure, uint16_t old_value, uint16_t new_value,
                 int16_t only_staff) {
    const EKeySig old_key(old_value), new_key(new_value);
    for (const int16_t staff : staves_in_key(only_staff, measure)) {
        if (STAFFSPEC(staff, measure, 0).CountStaffLines() == 1)
            HoldPitches(staff, measure, old_value, new_value);
        else if (mode != kFollowKey || OctavesToNearest(old_key, new_key))
            change_staff(staff, measure, [&](TGRAF& frame) {
                doSpKeyChange(frame, mode, old_key, new_key);
                frame.trans_chords(mode, new_key, old_key);
            });
    }
}

int OctavesToNearest(const EKeySig& old_key, const EKeySig& new_key) {
    if (!IsPredefinedKey(old_key.key) || !IsPredefinedKey(new_key.key)) return 0;
    const int steps = new_key.tonic_offset() - old_key.tonic_offset();
    return std::abs(steps) <= new_key.scaleTones / 2 ? 0 : steps > 0 ? -1 : 1;
}

void HoldPitches(LTGRAF& frame, const EKeySig& old_key, const EKeySig& new_key) {
    if (old_key.key == new_key.key) return;
    if (IsPredefinedKey(old_key.key) && IsPredefinedKey(new_key.key))
        keep_letters(frame, old_key, new_key, true);
    else
        doSpKeyChange(frame, kKeepSpelling, old_key, new_key);
    frame.trans_chords(kKeepSpelling, new_key, old_key);
}

void HoldPitches(TENTRY& entry, const EKeySig& old_key, const EKeySig& new_key) {
    TGRAF frame;
    const int16_t index = frame.AddTGFEntry(1);
    *frame.entry(index) = entry;
    HoldPitches(frame, old_key, new_key);
    entry = *frame.entry(index);
}

void HoldPitches(int16_t staff, int16_t measure, uint16_t old_value, uint16_t new_value) {
    if (old_value == new_value) return;
    const EKeySig old_key(old_value), new_key(new_value);
    change_staff(staff, measure, [&](TGRAF& frame) { HoldPitches(frame, old_key, new_key); });
}

void StoreKeyAndHoldPitches(int16_t staff, int16_t measure, uint16_t value) {
    const EKeySig old_key(StoredKey(staff, measure)), key(value);
    if (old_key.key == key.key) return;
    for (const int16_t follower : staves_in_key(staff, measure))
        change_staff(follower, measure, [&](TGRAF& frame) {
            HoldPitches(frame, old_key, key);
            frame.harm_const(follower, measure, false, &key, true);
        });
    StoreKey(staff, measure, value);
}
