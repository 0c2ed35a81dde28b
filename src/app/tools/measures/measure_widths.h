#pragma once

#include <cstdint>
#include <vector>

#include "app/tools/measures/measure_handles.h"

// A drag or a nudge of the selected width handles, or of those of one kind of extra space. It remembers the
// measures as they were, so the page may be drawn anew between its steps. Within the caller's Edit.
class WidthChange {
public:
    explicit WidthChange(MeasureHandle kind);

    // From where the handles stood at first.
    void MoveTo(DUNIT right) const;

private:
    struct Item {
        int16_t measure = 0;
        float percent = 100;  // at which its value is drawn
        OVPU value;
        OVPU least, most;       // that its handle can move
        int16_t neighbour = 0;  // gives up what it gains; 0: none does
        OVPU neighbourWidth;
    };

    MeasureHandle kind_;
    std::vector<Item> items_;
};
