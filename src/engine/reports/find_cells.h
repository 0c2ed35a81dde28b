#pragma once

#include <cstdint>
#include <span>

#include "engine/records/points.h"

class IMTRACKER;
enum IU_TRACK_TYPE : int32_t;
struct IMTREPORT;
struct TMXREGION;

// Cells of the current page, by their index. All answer -1 when there is none, and copy the cell to `out`
// only when there is one; `out` can be null.

int16_t CountIMT();
IMTREPORT* GetIMTReport(int16_t index);
bool GetIMT(int16_t index, IMTRACKER* out);
std::span<const IMTREPORT> DrawnCells();  // for who looks at all of them often

int16_t find_imt(int16_t staff, int16_t measure, IMTRACKER* out);
int16_t FindSysIMT(int16_t system, int16_t staff, int16_t measure, IMTRACKER* out);
// For a measure of the system; under a long rest it is the cell of that.
int16_t FindCoveringIMT(int16_t system, int16_t staff, int16_t measure, IMTRACKER* out);
int16_t FindMeasIMT(int16_t measure, IMTRACKER* out);
int16_t FindInstIMT(int16_t staff, IMTRACKER* out);
// The first cell of a measure in a system (0: in any): what all its staves have in common. The measure, or 0.
int16_t GetTrackMeasuresRecord(int16_t measure, int16_t system, IMTRACKER& out);

// Which staves count beside the ordinary ones.
struct TracksToo {
    bool tapTempo = false, studio = false;
};
inline constexpr TracksToo kAllTracks{true, true};

int16_t first_imt(int16_t first_measure, int16_t last_measure, IMTRACKER* out, TracksToo too);
int16_t FirstValidIMTInRegion(const TMXREGION& region, IMTRACKER* out);
int16_t topleft_imt(IMTRACKER* out, bool tap_tempo, IU_TRACK_TYPE type);  // that shows in the window

// By a place in the window. A cell begins at its left barline and reaches a little over its staff lines.
int16_t HardPointToIMT(EHPOINT place, IMTRACKER* out, int16_t first = 0, TracksToo too = {});
int16_t HardPointToIMTCoerce(EHPOINT& place, IMTRACKER* out, int16_t first,
                             TracksToo too);                        // moves it inside
int16_t ptINST_imt(EHPOINT place, IMTRACKER* out, bool tap_tempo);  // of the staff beside it

// The nearest cell.
struct NearestWanted {
    int16_t staff = 0;            // 0 = any
    int16_t system = 0;           // 0 = any
    bool onlyThisSystem = false;  // else cells of others count when they hold the place
};
int16_t GetClosestIMT(EHPOINT place, IMTRACKER* out, NearestWanted wanted = {}, TracksToo too = {},
                      DUNIT* distance = nullptr);
