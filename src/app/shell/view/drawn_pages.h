#pragma once

#include <cstdint>
#include <list>

#include "engine/layout/changes.h"
#include "engine/layout/passes/kept_systems.h"
#include "engine/reports/page.h"
#include "engine/reports/zooming.h"

namespace shell {

inline constexpr int16_t kStretch = 0;  // the page number of what scroll view draws

// A page cache of a view, and whether it can be trusted.
struct DrawnPage {
    explicit DrawnPage(int16_t number) : number(number) {}

    const int16_t number;
    EPage cache;
    ChangeReader changes;  // since it was drawn
    int16_t percent = 0;   // of its reports; its display list plays at any
    KeptSystems kept;
    ReportZoom zoom;
    bool stale = true;
    bool known_to_tool = false;  // the tool has built its handles on it

    // Tools may have cleared the cache, or filled it with the cells of another page.
    bool intact();
    bool playable() { return !stale && intact(); }
};

// The pages that a view has drawn last.
class DrawnPages {
public:
    DrawnPage& get(int16_t number);
    // A page that comes into sight again. Edits that tools made while it was away haven't reached it.
    void recall(int16_t number);
    // Forgets the oldest, but keeps at least so many.
    void trim(size_t in_sight);
    // Forgets the stale ones but these. Memory that is used again costs far less than fresh memory.
    void drop_stale(int16_t first_in_sight, int16_t last_in_sight);
    void mark_stale();
    // The same, but pages may keep the systems that show no changed record. Unless none has changed since the
    // last time: then there is another reason to draw.
    void mark_edited();
    // The same for notes that were selected or let go, which pages notice by themselves.
    void mark_selected();

private:
    static constexpr size_t kKept = 8;
    std::list<DrawnPage> pages_;  // the latest first
    uint32_t changes_marked_ = 0;
};

}  // namespace shell
