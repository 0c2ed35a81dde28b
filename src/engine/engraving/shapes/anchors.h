#pragma once

#include <optional>

#include "engine/records/connection_styles.h"
#include "engine/reports/cell.h"

struct SS_ENTRY_ENDPT;
struct WalkedEntry;

// Places of smart shapes are those of the cells of their staff: see IMTRACKER.

// The point that an end of a smart shape is measured from.
struct EPOINT_ANCHOR {
    EPOINT at;
    bool fixed = false;  // a time in a measure or a system's edge: it doesn't follow a drawn thing
};

// A rectangle of a report, without the scaling that it was drawn at.
ERECT UnscaledRect(EBOUNDRECT drawn, STAFF_ASPECT aspect);

// The entry that an end hangs on, as it is drawn.
struct AnchorEntry {
    ENTREPORT report;
    IMTRACKER cell;
    bool onPage = false;  // else it was only measured: its heights over the staff are true, its place isn't

    AnchorEntry() = default;
    explicit AnchorEntry(const WalkedEntry& walked);
    bool find(const SS_ENTRY_ENDPT& end);  // false when its staff and measure don't have it

    // The point of the entry, or of its note with an id. Heights reach around `extra`, a rectangle of a
    // report, too. None for a note that is gone, and for what is no point of an entry.
    std::optional<EPOINT> BuildEntryConnection(int16_t index, int16_t note,
                                               const EBOUNDRECT& extra = {}) const;
};
