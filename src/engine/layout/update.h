#pragma once

#include <cstdint>

// Brings systems and pages of the current part up to date with its measures. Nothing here draws. Only what
// changed is measured again, and the result is always that of laying out everything anew.

// What commands leave undone, or do over and over. The program's settings have them in this order.
struct RECALCGLOBALS {
    uint8_t reflow = 0;        // break all lines anew, even where nothing changed
    uint8_t repage = 0;        // fill all pages anew
    uint8_t respace = 0;       // space the measures again before
    uint8_t resetSystems = 0;  // systems take the values of the page format again
    uint8_t autoUpdate = 1;    // after edits, without being asked
};
static_assert(sizeof(RECALCGLOBALS) == 5);
inline RECALCGLOBALS RecalcGlobals;

// What drawing a page asks for. Without automatic updates lines and pages stay as they are, and only their
// stretch follows the music.
void EnsureLayout(uint16_t list, int16_t page);
// All that changed.
void SettleLayout(uint16_t list);
// When the part has no pages yet.
void init_pages(uint16_t list);

// Pages only say what is wanted at least; -1 stands for the first, or the last. All that changed is laid out.

// Everything. Locks that hold only until the next layout go, unless they are kept. `other_parts` are laid out
// again when they are shown.
void recalc(uint16_t list, int16_t first_page = 1, bool keep_locks = false, int32_t last_page = -1,
            bool other_parts = false);
// What changed; `reflow`: everything. `reset_systems`: they take the values of the page format again.
void Force_UpdateLayout(bool reflow, int32_t first_page = -1, int32_t last_page = -1,
                        bool reset_systems = false);
// The command: everything, clean. `unfreeze`: locks of measures go too, with `region_only` those of the
// selected ones.
void DoUpdateLayout(bool unfreeze, bool region_only, bool redraw);
// Every measure is measured again, and every line broken anew.
void UpdateLayout_RecalcMeasures();

// Before a file is written: what changed while another part was shown is spaced.
void FlushStaleParts();
