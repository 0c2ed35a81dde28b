#pragma once

#include <cstdint>

#include "engine/records/units.h"
#include "engine/score/frames/layers.h"
#include "engine/score/pitch/clefs.h"

struct TMXREGION;

// GFHOLD::flags.
enum CellFlag : uint16_t {
    kCellClefHidden = 0x0001,
    kCellClefMode1 = 0x0010,
    kCellClefMode2 = 0x0020,
    kMirrorCell = 0x0040,  // its frames show entries of other cells
    kCellHasClefList = 0x0400,
};

// What stands on a staff in a measure: a frame of entries for each layer, and the clef. A staff without a
// cell is empty there and keeps its clef.
struct GFHOLD {
    int16_t clef = 0;  // or the number of a clef list
    uint16_t flags = 0;
    int16_t percent = 0;            // size of the clef change
    uint16_t frames[kLayers] = {};  // 0 = empty

    GFHOLD();  // percent is the document's
    GFHOLD(int16_t staff, int16_t measure) : GFHOLD() { LoadGFHOLD(staff, measure); }

    bool LoadGFHOLD(int16_t staff, int16_t measure);
    static bool ExistGFHOLD(int16_t staff, int16_t measure);
    bool SaveGFHOLD(int16_t staff, int16_t measure) const;
    // Nothing when the stored cell is the same; a clef list that it alone named is deleted.
    void SafeSaveGFHOLD(int16_t staff, int16_t measure) const;
    static bool DeleteGFHOLD(int16_t staff, int16_t measure);  // the clef list isn't
    static bool SweepGFHOLD(int16_t& staff, int16_t& measure, bool forward = true);
    // The nearest cell of a staff before a measure, which becomes that cell's.
    static bool load_before(int16_t staff, int16_t& measure, GFHOLD& cell);

    CLEFMODE GetClefMode() const;
    void SetClefMode(CLEFMODE mode);
    bool DeleteClefList();  // the caller sets a clef
    bool TestClefList() const;
    bool GetMidMeasureClef(int16_t index, CLEFENUM* out) const;
    // Finds cells whose clef list is gone or belongs to another one. Answers how many there are; with
    // `repair` each has a list or a clef of its own.
    static int16_t CheckClefCorruption(bool repair);

    int16_t CountLayers() const;
    void ReverseBytes();
    bool operator==(const GFHOLD&) const = default;

    static void ConvertGFHOLD_TmxR9v14();
};
static_assert(sizeof(GFHOLD) == 14);

// A cell as callers keep it for a run of measures.
struct GHCLEFDATA {
    int16_t staff = 0, measure = 0;
    GFHOLD cell;
};

// Takes a frame out of its cell and deletes its records. The cell goes with its last frame, unless it changes
// the clef.
void del_FRAME(int16_t staff, int16_t measure, uint16_t frame);
// A layer's frame number; 0 when there is none, or only a mirror and none is wanted.
uint16_t fetch_CURFRAME(int16_t staff, int16_t measure, bool mirrors_too, int16_t layer);
// A bit for each layer that has a frame, of those asked for.
uint16_t GetLayerUsage(int16_t staff, int16_t measure, uint16_t layers = 0xFFFF);
// The same over a region; bit 15 tells of a mirror.
uint16_t GetLayerUsageInRegion(const TMXREGION& region);
