#pragma once

#include <cstdint>
#include <span>

#include "engine/records/note.h"

// Small details of entries and of their notes.

// Whether nothing is struck there: all of a chord's notes are held from before.
bool IsOnlyTiedTo(std::span<const ENOTE> notes);

// The size in percent of everything that an entry draws; 100 deletes the record.
int16_t LoadEntrySize(int32_t entry);
void SaveEntrySize(int32_t entry, int16_t percent);

// How far a stem's ends are moved, in OVPU. Of beamed entries (kBeamedStemTag) and others (kStemTag).
struct StemAdjustment {
    int16_t upEnd = 0, downEnd = 0;
    int16_t upStart = 0, downStart = 0;
    uint16_t horz = 0;

    int up_horz() const { return int8_t(horz >> 8); }
    int down_horz() const { return int8_t(horz); }
    void set_horz(int up, int down) { horz = uint16_t(uint8_t(up) << 8 | uint8_t(down)); }
};
static_assert(sizeof(StemAdjustment) == 10);

// A shape in the place of stem and flag (kCustomDownStemTag, kCustomUpStemTag).
struct CustomStem {
    uint16_t shape = 0;
    int16_t reserved = 0;
    int16_t horzOffset = 0, vertOffset = 0;  // OVPU
    int16_t reserved2 = 0;
};
static_assert(sizeof(CustomStem) == 10);

// A note that is drawn on another staff.
struct CROSSSTAF {
    int16_t noteID = 0;
    int16_t staff = 0;
    int16_t reserved[3] = {};

    int16_t fetch_cross(int32_t entry, int16_t note);  // its inci, or -1
    static void SaveCross(int32_t entry, int16_t note, int16_t staff);
    static bool Delete(int32_t entry, int16_t note);
};
static_assert(sizeof(CROSSSTAF) == 10);

// The string on which a note of a tablature staff is played. String 1 is the highest.
struct TABALTER {
    int16_t noteID = 0;
    int16_t string = 0;
    int16_t reserved[3] = {};

    int16_t LoadTabAlter(int32_t entry, int16_t note);  // its inci, or -1
    void SaveTabAlter(int32_t entry) const;
    bool SweepLoadTabAlter(int32_t entry, int16_t& inci);
    static bool Exist(int32_t entry);
    static bool Delete(int32_t entry);
    static bool Delete(int32_t entry, int16_t note);
    // These load the record and answer its inci, or -1.
    int16_t FindHighest(int32_t entry);
    int16_t FindLowest(int32_t entry);
    int16_t FindNextHigher(int32_t entry, int16_t string);
    int16_t FindNextLower(int32_t entry, int16_t string);
};
static_assert(sizeof(TABALTER) == 10);

// Takes the details of an entry's notes along when the notes get other ids.
class MOVE_NOTE_DETAILS_TABLE {
public:
    void Set(int16_t index, int16_t old_id, int16_t new_id);
    int16_t GetNewNoteID(int16_t old_id) const;  // 0 when none
    void MoveNoteDetails(int32_t entry) const;

private:
    struct Move {
        int16_t from = 0, to = 0;
    };
    Move moves_[kMostNotes];
};
