#pragma once

#include <cstdint>

#include "engine/records/alignment.h"
#include "engine/records/units.h"
#include "engine/score/staves/staff_groups.h"

class ALIGNED_TEXT_BLOCK;
struct IMTSTAFFINFO;
struct NAMEPOS;
struct SSYSINFO;
struct STAFFSPEC;

// What stands left of a system, at its scale: names of staves and groups, and brackets. Names take no room.

// Staves and groups without a name are called by their numbers.
inline bool ShowDefaultStaffNames = false, ShowDefaultGroupNames = false;

// Draws and files all of them.
void DrawNamesAndBrackets(SSYSINFO& system);

// A staff's name at its place: it hangs from the offset, which counts from x and the staff's reference
// position. False when there is none to show. A position is taken in place of the staff's.
bool LoadStaffName(ALIGNED_TEXT_BLOCK& out, const STAFFSPEC& definition, OVPU x, OVPU reference,
                   bool abbreviated, const NAMEPOS* position = nullptr);
// Draws and files it, in the place of an object of the display list if one is given.
bool drawname(const SSYSINFO& system, IMTSTAFFINFO& staff, uint32_t object = 0);

// A group as one system shows it.
struct SSYSGROUP {
    int16_t id = 0;
    NEWGROUP group;
    int16_t firstStaff = 0, lastStaff = 0;  // that are seen
    OVPU left, top, bottom;                 // the system's edge, and the outer staff lines
    bool abbreviated = false;

    // False when none of its staves is seen.
    bool Load(const SSYSINFO& system, int16_t group_id);
    // One staff that is left of several has no bracket.
    bool DoBracket() const;
    // Each files its report. With an id it takes the place of that object in the display list.
    void DrawBracket(const SSYSINFO& system, uint32_t object = 0) const;
    void DrawName(const SSYSINFO& system, uint32_t object = 0) const;
};

// Where the name of a group has its middle, and the edge that it is aligned by.
struct GROUPNAMEPOS {
    OVPU x, y;
    JUSTIFY justify;
    HRZALIGN align;
    bool expandsSingleWord;

    explicit GROUPNAMEPOS(const SSYSGROUP& shown);
};
