#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/records/clef_chart.h"
#include "engine/records/units.h"

struct GFHOLD;
struct STAFFSPEC;

// When a clef is drawn.
enum CLEFMODE : int32_t {
    kClefWhenChanged = 0,  // in the document's size for changes, in full size at a system's start
    kClefAlways = 1,
    kClefAlwaysOwnSize = 2,
};

// CLEFENUM::flags.
enum ClefChangeFlag : uint16_t {
    kClefChangeConverting = 0x0001,
    kClefChangeMode1 = 0x0002,
    kClefChangeHasHeight = 0x0004,  // vertOffset counts
    kClefChangeMode2 = 0x0008,
    kClefChangeHidden = 0x0010,
};

// A clef inside a measure. The clefs of one cell form a list, sorted by position; the first one stands at the
// measure's start.
struct CLEFENUM {
    static constexpr int16_t kPlace = -45;  // horzOffset of a clef that wasn't moved

    int16_t clef = 0;
    int16_t position = 0;  // ODU
    int16_t vertOffset = 0;
    int16_t percent = 0;
    int16_t horzOffset = kPlace;  // OVPU
    uint16_t flags = 0;

    CLEFMODE GetClefMode() const;
    void SetClefMode(CLEFMODE mode);
    bool operator==(const CLEFENUM&) const = default;
};
static_assert(sizeof(CLEFENUM) == 12);
using CLEFLIST = TMXLIST<CLEFENUM>;

// Where GetCurrentClef found a clef change.
struct MIDCLEFDATA {
    CLEFENUM change;
    int16_t measure = 0;
    int16_t index = 0;
    bool found = false;
};

// How a clef is drawn there.
struct ClefLook {
    CLEFMODE mode = kClefWhenChanged;
    int16_t percent = 0;
    bool hidden = false;
};

// The clef in force at a position. An index other than -1 asks for that entry of the cell's list; a given
// cell is taken in place of the stored one.
int16_t GetCurrentClef(int16_t staff, int16_t measure, ODU position, const STAFFSPEC* definition = nullptr,
                       int16_t index = -1, MIDCLEFDATA* found = nullptr, ClefLook* look = nullptr,
                       const GFHOLD* cell = nullptr);
// The clef that the staff shows: transposing staves can have another one.
int16_t GetTransposedClef(int16_t staff, int16_t measure, ODU position, int16_t* index = nullptr,
                          const STAFFSPEC* definition = nullptr, ClefLook* look = nullptr,
                          const GFHOLD* cell = nullptr);

// Sorts a stored list by position; of several at one place the last stays.
void SortClefList(uint16_t list, bool drop_repeats);
