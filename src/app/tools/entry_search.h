#pragma once

#include <cstdint>
#include <optional>

#include "engine/records/points.h"

struct IMTRACKER;

// Where an entry stands on the current page. Cells go by their index there (engine/reports/find_cells.h).
// Searches answer the entry's number; 0 when there is none, and all fields are 0 then.
struct eEntryInfo {
    int32_t entnum = 0;
    int16_t note = 0;  // the id of the one at the place that was searched; 0: none
    ODU elapsed;

    // In the cell's own units. For a rest all three heights are the rest's; without a stem its end is the
    // top.
    OVPU x, top, bottom, stemEnd, topLine;
    // The same in the view.
    DUNIT hardX, hardTop, hardBottom, hardStemEnd;
    int32_t fontScale =
        0;  // hundredths of a percent, with zoom, staff size, its own size and that of grace notes

    // In the current layer: the entry in whose column the place lies; with `nearest` also one beside it.
    int32_t FindEntryAtMouse(EHPOINT place, bool nearest, int16_t cell);
    // In any layer.
    int32_t FindSpecificEntry(int32_t entry, int16_t cell);
    int32_t FindSpecificEntry(int32_t entry, int16_t staff, int16_t measure);
};

// The cell of the note whose head covers the place, in the current layer. Notes on many ledger lines lie
// nearer to another staff than to their own. -1 when there is none.
int16_t FindCellOfNoteAt(EHPOINT place);
// The layer of the note whose head covers the place, the current one before others.
std::optional<int16_t> FindLayerOfNoteAt(EHPOINT place);

// The entry that words at a place belong to, in any layer: the head that is clicked, half a head beside it
// included, or else the column above or below which the place lies; with `nearest` also one further beside.
// Of several voices in a column it is the one that has words, or else that of the current layer.
eEntryInfo FindEntryForWords(EHPOINT place, bool nearest, IMTRACKER& cell);

// The entry whose head covers the place, or else the one in whose column it lies; in any layer, also on
// ledger lines, which lie outside of their cell.
eEntryInfo FindEntryNear(EHPOINT place, bool nearest, IMTRACKER& cell);
