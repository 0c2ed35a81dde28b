#pragma once

#include <cstdint>
#include <cstring>

#include "engine/records/bits.h"

// ENOTE::noteFlags.
enum NoteFlag : uint32_t {
    kAccidentalFrozen = 0x00000002,  // the user decided whether the accidental shows
    kNoteMeasuredOnly = 0x00000010,  // takes room with its accidental, but isn't drawn
    kNoteNotPlayed = 0x00400000,
    kAccidentalForced = 0x00800000,  // always shown, in parentheses
    kAccidentalShown = 0x01000000,
    kOnUpStem = 0x02000000,        // which part of a split stem holds the note
    kLeftOfDownStem = 0x04000000,  // moved to the other side, for a second
    kRightOfUpStem = 0x08000000,
    kCrossStaffNote = 0x10000000,
    kTieEnd = 0x20000000,
    kTieStart = 0x40000000,
    kNoteInUse = 0x80000000,
};

// The same bits while `tcd` holds a MIDI key (see engine/score/pitch/spelling.h).
enum KeyNoteFlag : uint32_t {
    kKeyWasAltered = 0x00200000,  // a scale tone whose letter was altered before
    kKeyIsFlat = 0x00400000,
    kKeyIsSpelled = 0x00800000,
    kKeyNeedsAccidental = 0x01000000,

    kKeySharp = kKeyIsSpelled | kKeyNeedsAccidental,
    kKeyFlat = kKeyIsSpelled | kKeyNeedsAccidental | kKeyIsFlat,
    kKeyFlags = kKeyWasAltered | kKeyFlat,
};

inline constexpr int kMostNotes = 12;  // of an entry
inline constexpr int kNoNoteID = 0;    // not yet given
inline constexpr int kRestNoteID = 31;

// One note of an entry. `tcd` is its pitch: see pitch_step below, and engine/score/pitch/pitch.h.
#pragma pack(push, 2)
struct ENOTE {
    int16_t tcd = 0;
    uint32_t noteFlags = 0;

    // The number that details of single notes go by. It stays when notes are sorted, added or deleted.
    constexpr int id() const { return int(noteFlags >> 16 & 31); }
    constexpr void set_id(int id) { noteFlags = (noteFlags & ~0x001F0000u) | uint32_t(id & 31) << 16; }
    constexpr bool has(uint32_t flags) const { return (noteFlags & flags) != 0; }
    constexpr void set(uint32_t flags, bool on) { noteFlags = on ? noteFlags | flags : noteFlags & ~flags; }

    constexpr bool operator==(const ENOTE& other) const {
        return tcd == other.tcd && uint32_t(noteFlags) == uint32_t(other.noteFlags);
    }
};
#pragma pack(pop)
static_assert(sizeof(ENOTE) == 6);

// A pitch code: scale steps from the tonic of the key, and the alteration against the key signature.
constexpr int16_t pitch_code(int step, int alteration) {
    if (step < -2048) step = -2048;
    if (step > 2047) step = 2047;
    const int amount = alteration < 0 ? -alteration : alteration;
    return int16_t(uint16_t(step) << 4 | (alteration < 0 ? 8 : 0) | (amount > 7 ? 7 : amount));
}
constexpr int pitch_step(int16_t code) { return code >> 4; }
constexpr int pitch_alteration(int16_t code) { return code & 8 ? -(code & 7) : code & 7; }
