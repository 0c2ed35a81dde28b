#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

struct PAGEFORMAT;
struct PAGESPEC;
struct SSPEC;
struct SSYSINFO;

// Where systems and pages of the current part stand. Drawing and all commands go through the calls of
// update.h, which bring the records up to date first.

// The height of a system's top staff line on its page, before the system is scaled.
OVPU GetSystemTop(int16_t page, int16_t system);
// Room for leads and measures between the margins, at the scale of the system.
OVPU GetSystemWidth(const SSPEC& system, const PAGESPEC& page);

// The size of a staff in a system; never 0.
int16_t GetShownStaffPercent(const SSPEC& system, int16_t staff);
// The staves of the system's list, as they are at its first measure.
void LoadStaves(SSYSINFO& system);

// What new pages and systems of the current part begin with. Values that make no sense are replaced by such
// that do; the stored ones stay.
PAGEFORMAT GetCurrentPageFormat();
PAGEFORMAT UsablePageFormat(PAGEFORMAT format);
