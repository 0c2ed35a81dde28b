#pragma once

#include <cstdint>

#include "engine/records/rectangles.h"
#include "engine/records/units.h"

struct PAGEFORMAT;

inline constexpr uint16_t kPageIsScaled =
    0x0002;                                       // PAGESPEC::pageFlags: pagePercent counts in its rectangles
inline constexpr int16_t kPageWithoutMusic = -1;  // PAGESPEC::firstSystem of a title or an empty page

// A page of the current part. Margins are offsets from its edges in OVPU, inward is negative at the top and
// on the right.
struct PAGESPEC {
    int32_t pageHeight = 0, pageWidth = 0;
    int16_t firstSystem = 0;  // 0: not laid out yet
    uint16_t pageFlags = 0;
    int16_t topMargin = 0, leftMargin = 0, bottomMargin = 0, rightMargin = 0;
    int16_t pagePercent = 0;
    int16_t reserved = 0;

    PAGESPEC() = default;
    explicit PAGESPEC(int16_t page) { LoadPageSpec(page); }
    bool LoadPageSpec(int16_t page);
    bool SavePageSpec(int16_t page) const;
    static bool ExistPageSpec(int16_t page);
    static bool DeletePageSpec(int16_t page);
    static bool SweepPageSpec(int16_t& page);

    void InitToDefault(int16_t page, int16_t first_system, const PAGEFORMAT& format);

    // The page with its bottom left corner at 0, 0.
    void GetPageRect(ERECT& out) const;
    void GetMarginRect(ERECT& out) const;
    // The height that systems can fill.
    OVPU GetLayoutSpace() const;
    // Of the page's systems, negative downwards. The next page's record says where they stop.
    OVPU GetTotalSystemHeight(const PAGESPEC& next, bool stop_at_next, bool top_margins) const;

    // Leading pages without music: the most that any part has, and those of the current part.
    static void CalcMaxAndCurrCoverPages(int16_t& most, int16_t& current);
    // Between a page's number in this part and the one under which all parts know it.
    static int16_t AdjustPageNumForCoverPages(int16_t page, bool to_shown, bool also_below_1);
};
static_assert(sizeof(PAGESPEC) == 24);

int16_t CountPages();
int16_t CountMaxPages();  // the most that the score or a part has
// The page where a measure starts; 0 while it isn't laid out.
int16_t FindPage(int16_t measure);
