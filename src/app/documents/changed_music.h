#pragma once

#include <compare>
#include <cstdint>
#include <set>

#include "engine/layout/changes.h"

// What undo and redo have changed, to be seen once the view is up to date again.
class ChangedMusic {
public:
    explicit ChangedMusic(const ChangeReader::Changes& changes);
    void add(int16_t measure, int16_t staff) { cells_.insert({measure, staff}); }

    // The first place of it, music before titles, unless one of them shows already.
    void bring_into_sight() const;

private:
    struct Cell {
        int16_t measure, staff;  // staff 0: all
        auto operator<=>(const Cell&) const = default;
    };
    static constexpr int16_t kNoneLeft = -1;
    struct PageText {
        int16_t page;
        uint16_t record;
        int16_t index;  // kNoneLeft: the page's last one is gone
        auto operator<=>(const PageText&) const = default;
    };

    std::set<Cell> cells_;
    std::set<PageText> texts_;
};
