#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/layout/changes.h"
#include "engine/records/measure_data.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page_tables.h"

// Remembers how a page was recorded, so that after an edit only the systems that it has touched or moved are
// drawn again. The others keep their reports and their objects in the display list.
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

    // Gives a system that was just placed its reports of before, or else has it drawn.
    void keep_or_draw(SSYSINFO& system, const std::function<void()>& draw);
    // What belongs to no system is drawn each time, and ends the pass.
    void draw_the_rest(EPage& page, const std::function<void()>& draw);

private:
    struct Drawn {
        int16_t system = 0;
        uint32_t object = 0, nextObject = 0;  // the ids of all that it has drawn lie between them
        std::vector<MeasSpecData> measures;
    };
    struct Held {
        Drawn drawn;
        SSYSINFO system;
        std::vector<IMTREPORT> cells;
    };

    bool only_widths_differ(const EPage& page) const;
    void hold(EPage& page, const Drawn& drawn);
    bool give_back(Held& held, SSYSINFO& system);

    ChangeReader changes_;
    int32_t selected_entry_ = 0;  // its notes were drawn in another colour
    std::vector<Drawn> drawn_;  // the systems of the page, from the top
    uint32_t rest_ = 0;         // the object of all else

    // During a pass.
    std::vector<Held> held_;
    MultiPoint_Attached_Table spanning_;
    std::vector<Drawn> drawing_;
};
