#pragma once

#include <cstdint>

// Offsets from the edges of a page, in OVPU. Inward is negative at the top and on the right.
struct PageMargins {
    int16_t top = -144, left = 144, bottom = 144, right = -144;
    bool operator==(const PageMargins&) const = default;
};

// What new pages and systems of a document look like. Distances are in OVPU, negative downwards.
struct PAGEFORMAT {
    int32_t pageHeight = 3168, pageWidth = 2448;
    int16_t pagePercent = 100;
    PageMargins leftPage;
    PageMargins rightPage;         // odd pages take these when there are facing pages
    int16_t systemTop = -80;       // room above the top staff
    int16_t systemLeft = 0;        // from the page's left margin
    int16_t systemBottom = -200;   // room below the top line of the bottom staff
    int16_t systemRight = 0;       // from the page's right margin
    int16_t systemDistance = -80;  // from the system above
    int16_t facingPages = 0;
    int16_t useFirstSystem = 1;   // the first system has values of its own
    int16_t useFirstPageTop = 0;  // the first page has a top margin of its own
    int16_t firstPageTop = -144;
    int16_t firstSystemTop = -463;
    int16_t firstSystemLeft = 144;
    int16_t firstSystemDistance = 0;
    int16_t systemPercent = 100;
    int16_t staffHeight = 1536;  // in 1/16 OVPU
    int16_t carried = 0;         // kept through load and save

    const PageMargins& margins(int page) const { return facingPages && page % 2 ? rightPage : leftPage; }
    bool operator==(const PAGEFORMAT&) const = default;
};
static_assert(sizeof(PAGEFORMAT) == 56);
