#include "engine/score/pages/pages.h"

#include <algorithm>

#include "engine/records/far_limits.h"
#include "engine/records/page_format.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/pages/parts.h"
#include "engine/score/pages/systems.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

// The page's own scaling makes it larger on paper than it is in the score.
int32_t unscaled(int32_t length, int16_t percent) { return scaled(length, 100, percent); }

int16_t count_cover_pages() {
    int16_t count = 0;
    while (PAGESPEC(int16_t(count + 1)).firstSystem == kPageWithoutMusic) ++count;
    return count;
}

}  // namespace

bool PAGESPEC::LoadPageSpec(int16_t page) {
    if (page <= 0 || LoadArrayFromOthers(kPageTag, uint16_t(page), 0, this, sizeof *this) != sizeof *this)
        return false;
    limit_distance(pageHeight);
    limit_distance(pageWidth);
    return true;
}
bool PAGESPEC::SavePageSpec(int16_t page) const {
    return page > 0 && SaveArrayToOthers(kPageTag, uint16_t(page), 0, this, sizeof *this) > 0;
}
bool PAGESPEC::ExistPageSpec(int16_t page) { return page > 0 && ExistOther(kPageTag, uint16_t(page)); }
bool PAGESPEC::DeletePageSpec(int16_t page) {
    return page > 0 && DeleteOthersMultiple(kPageTag, uint16_t(page));
}

bool PAGESPEC::SweepPageSpec(int16_t& page) {
    eOtherKey key{kPageTag, uint16_t(page), kAfterLastInci};
    const bool found = key.SweepOthers(kPageTag) && int16_t(key.cmper) > 0;
    if (found) page = int16_t(key.cmper);
    return found;
}

void PAGESPEC::InitToDefault(int16_t page, int16_t first_system, const PAGEFORMAT& format) {
    if (page <= 0) return;
    const PageMargins& margins = format.margins(page);
    *this = {};
    pageHeight = format.pageHeight;
    pageWidth = format.pageWidth;
    firstSystem = first_system;
    pageFlags = kPageIsScaled;
    topMargin = page == 1 && format.useFirstPageTop ? format.firstPageTop : margins.top;
    leftMargin = margins.left;
    bottomMargin = margins.bottom;
    rightMargin = margins.right;
    pagePercent = format.pagePercent;
}

void PAGESPEC::GetPageRect(ERECT& out) const {
    const int16_t percent = pageFlags & kPageIsScaled && pagePercent ? pagePercent : int16_t(100);
    out = {0, OVPU(unscaled(pageHeight, percent)), OVPU(unscaled(pageWidth, percent)), 0};
}

void PAGESPEC::GetMarginRect(ERECT& out) const {
    const int16_t percent = pageFlags & kPageIsScaled && pagePercent ? pagePercent : int16_t(100);
    const int32_t top = std::max<int32_t>(pageHeight + topMargin, bottomMargin);
    const int32_t right = std::max<int32_t>(pageWidth + rightMargin, leftMargin);
    out = {OVPU(unscaled(leftMargin, percent)), OVPU(unscaled(top, percent)), OVPU(unscaled(right, percent)),
           OVPU(unscaled(bottomMargin, percent))};
}

OVPU PAGESPEC::GetLayoutSpace() const {
    const int16_t percent = pagePercent ? pagePercent : int16_t(100);
    return OVPU(unscaled(pageHeight, percent) + unscaled(topMargin, percent) -
                unscaled(bottomMargin, percent));
}

OVPU PAGESPEC::GetTotalSystemHeight(const PAGESPEC& next, bool stop_at_next, bool top_margins) const {
    OVPU height;
    SSPEC system;
    for (int16_t i = firstSystem; system.Load(i); ++i) {
        if (stop_at_next && next.firstSystem && i >= next.firstSystem) break;
        height += system.GetSystemHeight(top_margins);
    }
    return height;
}

void PAGESPEC::CalcMaxAndCurrCoverPages(int16_t& most, int16_t& current) {
    current = most = count_cover_pages();
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart other(part);
        most = std::max(most, count_cover_pages());
    }
}

int16_t PAGESPEC::AdjustPageNumForCoverPages(int16_t page, bool to_shown, bool also_below_1) {
    int16_t most, current;
    CalcMaxAndCurrCoverPages(most, current);
    if (to_shown) return current < page ? int16_t(page + current - most) : page;
    return current < page || (also_below_1 && page <= 0) ? int16_t(page + most - current) : page;
}

int16_t CountPages() { return int16_t(CountOtherCmpers(kPageTag, 1, true)); }

int16_t CountMaxPages() {
    int16_t most = 0;
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart other(part);
        most = std::max(most, CountPages());
    }
    return most;
}

int16_t FindPage(int16_t measure) {
    const int16_t system = FindSystem(measure);
    int16_t found = 0;
    PAGESPEC record;
    for (int16_t page = 1; system && record.LoadPageSpec(page); ++page) {
        if (system < record.firstSystem) break;
        if (record.firstSystem > 0) found = page;
        if (system == record.firstSystem) break;
    }
    return found;
}
