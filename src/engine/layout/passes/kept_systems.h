#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/layout/changes.h"
#include "engine/layout/passes/redrawing.h"
#include "engine/layout/passes/touched_systems.h"
#include "engine/records/measure_data.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page_tables.h"

// Remembers how a page was recorded, so that after an edit only the systems that it has touched or moved are
// drawn again. The others keep their reports and their objects in the display list. Of a system whose cells
// stand where they stood, changed notes, syllables and measure texts have only their staff drawn again, and a
// smart shape its segment; touched_systems.cpp says which record shows where.
//
//     if (!kept.hold_on(page)) page.ClearEPage(), page.SetPageNum(number);
//     ...record...
//     DrawPage(page, list, kept);
class KeptSystems {
public:
    // Takes what can stay out of the page; its layout must be up to date. False when nothing can.
    bool hold_on(EPage& page);
    // What is drawn looks otherwise, though no record has changed.
    void forget() { drawn_.clear(); }

    // ---- for the page pass

    // What lies under the music, before all systems.
    void keep_or_draw_below(EPage& page, const std::function<void()>& draw);
    // Gives a system that was just placed its reports of before, or else has it drawn.
    void keep_or_draw(SSYSINFO& system, std::span<const MEASUREPASS> passes,
                      const std::function<void()>& draw);
    // What belongs to no system is drawn each time, and ends the pass.
    void draw_the_rest(EPage& page, const std::function<void()>& draw);

private:
    struct Drawn {
        int16_t system = 0;
        uint32_t object = 0;  // holds all that it has drawn
        std::vector<MeasSpecData> measures;
        std::vector<DrawnSegment> segments;
    };
    struct Held {
        Drawn drawn;
        StayingSystem touched;
        SSYSINFO system;
        std::vector<IMTREPORT> cells;
    };

    bool only_widths_differ(const EPage& page) const;
    bool is_as_drawn(const EPage& page, const RecordChange& change) const;
    void hold(EPage& page, const Drawn& drawn, const StayingSystem& touched);
    bool give_back(Held& held, SSYSINFO& system);
    uint32_t keep(SSYSINFO& system, std::span<const MEASUREPASS> passes);

    ChangeReader changes_;
    int32_t selected_entry_ = 0;  // its notes were drawn in another colour
    std::vector<Drawn> drawn_;    // the systems of the page, from the top
    uint32_t below_ = 0;          // the object of the pictures under them
    uint32_t rest_ = 0;           // that of all else

    // During a pass.
    bool below_stays_ = false;
    std::vector<Held> held_;
    MultiPoint_Attached_Table spanning_;
    std::vector<Drawn> drawing_;
};
