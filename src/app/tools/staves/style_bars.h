#pragma once

#include <cstdint>
#include <vector>

#include "app/tools/page_overlay.h"
#include "engine/records/rectangles.h"
#include "engine/score/staves/staff_styles.h"

// Stored settings: whether the staff tool shows the styles of staves as bars above them, and writes their
// names there.
inline bool ShowStaffStyleList = false, ShowStaffStyleNames = false;

// The staff styles on the current page, each as a bar above its staff on every system that it crosses. Bars
// that would cover each other are stacked.
class StyleBars {
public:
    struct Bar {
        int16_t staff;
        STAFFSTYLE_ASSIGN_REC record;
        std::vector<EFRECT> places;  // as the overlay has them
        bool selected = false;
    };

    void Build();  // and shows them
    void Hide();

    // With `toggle` the bars there change sides, else they become the only selected ones. Whether one was
    // hit.
    bool Select(EHPOINT place, bool toggle);
    void Deselect();
    const Bar* At(EHPOINT place) const;  // the uppermost; null when there is none
    // Deletes the styles of the selected ones within the caller's Edit.
    void DeleteSelected();

private:
    Bar MakeBar(int16_t staff, const STAFFSTYLE_ASSIGN_REC& record) const;
    bool IsCovered(const EFRECT& place) const;
    void Show();

    std::vector<Bar> bars_;
    PageOverlay overlay_;
};

// Those of the staff tool; none while it is closed or hides them.
StyleBars& StyleBarsOnPage();
