#pragma once

#include <cstdint>

#include "engine/records/links.h"
#include "engine/records/tags.h"
#include "engine/records/units.h"

// The lines on which lyrics, chord symbols, fretboards and expressions stand. Up to three records add up: for
// the whole piece (0, 0), for a staff (0, staff) and for a staff in one system (system, staff).
#pragma pack(push, 2)
struct BASELINES {
    int32_t displacement = 0;  // from the staff's middle line, OVPU upward
    int16_t lyricNum = 0;      // lyrics alone
    int16_t reserved[2] = {};

    // The kind is a ...BaselineTag of the whole piece.
    bool LoadBaselinesRecord(int16_t kind, int16_t system, int16_t staff);
    void SaveBaselinesRecord(int16_t kind, int16_t system, int16_t staff, bool force = false) const;
    static bool DeleteBaselinesRecord(int16_t kind, int16_t system, int16_t staff);

    // Lyrics have a line each; here the kind is the tag of their syllables.
    int16_t LoadLyricBaselinesRecord(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number);
    void SaveLyricBaselinesRecord(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number,
                                  bool force = false);
    static bool ExistLyricBaselinesRecord(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number);
    static int16_t GetLyricBaselinesInci(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number);
    static bool DeleteLyricBaselinesRecord(int16_t lyric_tag, int16_t system, int16_t staff, int16_t number);

    static void DeleteStaffBaselines(int16_t staff);
    static bool SweepAllBaselinesRecords(int16_t kind, int16_t& system, int16_t& staff, int16_t& inci);
    static LINK_STATE GetLinkState(int16_t kind, int16_t system, int16_t staff, int16_t number = 0);
};
#pragma pack(pop)
static_assert(sizeof(BASELINES) == 10);

// The height of a line over the middle line of a staff in a system: what its three records add up to. The
// default stands in for a missing record of the whole piece.
OVPU FetchBaselineDisp(OVPU by_default, int16_t system, int16_t staff, int16_t kind);
OVPU FetchLyricBaselineDisp(OVPU by_default, int16_t system, int16_t staff, int16_t lyric_tag,
                            int16_t number);
inline OVPU GetLyricBaseline(OVPU middle_line, int16_t lyric_tag, int16_t number, int16_t system,
                             int16_t staff, OVPU offset) {
    return middle_line + FetchLyricBaselineDisp(0, system, staff, lyric_tag, number) + offset;
}

// The lines of the first ten lyrics of a kind for the whole piece: the first at `start`, the others `step`
// further each.
void reset_lyrlines(int16_t lyric_tag, int32_t start, int32_t step);
// All lines of a new document.
void SetStandardBaselines();
