#include "engine/engraving/shapes/anchors.h"

#include <algorithm>

#include "engine/graphics/contexts/bounds.h"
#include "engine/reports/find_entries.h"
#include "engine/score/marks/smart_shape.h"

namespace {

constexpr int32_t kWhole = 10000;
constexpr int kCorners = 4;

// In the order that the connections have them.
EPOINT corner(const ERECT& r, int16_t index) {
    const EPOINT corners[kCorners] = {
        {r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}};
    return corners[index % kCorners];
}

EBOUNDRECT as_high_as(EBOUNDRECT r, const EBOUNDRECT& extra) {
    r.top = std::max(r.top, extra.top);
    r.bottom = std::min(r.bottom, extra.bottom);
    return r;
}

// To the middle of the heads; with heads on both sides of the stem, to the middles of the two columns.
ERECT narrowed(ERECT heads, OVPU stem_offset) {
    const OVPU right = (heads.left + stem_offset + heads.right) / 2;
    heads.left = stem_offset != 0 ? heads.left + stem_offset / 2 : right;
    heads.right = right;
    return heads;
}

}  // namespace

ERECT UnscaledRect(EBOUNDRECT drawn, STAFF_ASPECT aspect) {
    ScaleRect(drawn, kWhole, aspect.horizontal, kWhole, aspect.vertical);
    return GetRectOVPU(drawn);
}

AnchorEntry::AnchorEntry(const WalkedEntry& walked)
    : report(walked.report), cell(walked.cell), onPage(walked.onPage) {}

bool AnchorEntry::find(const SS_ENTRY_ENDPT& end) {
    const EntryWalkFilter its_measure{end.staff, end.measure, end.measure, -1, -1, true};
    return !IterateEntryReports(its_measure, [&](const WalkedEntry& walked) {
        if (walked.report.entnum != end.entry) return true;
        *this = AnchorEntry(walked);
        return false;
    });
}

std::optional<EPOINT> AnchorEntry::BuildEntryConnection(int16_t index, int16_t note,
                                                        const EBOUNDRECT& extra) const {
    if (index < 0 || IsEmpty(report.bounds)) return {};
    const STAFF_ASPECT aspect = cell.GetStaffAspect();
    const auto unscaled = [&](OVPU x) {
        return aspect.horizontal ? scaled(x, kWhole, aspect.horizontal) : x;
    };
    const ERECT heads = UnscaledRect(as_high_as(report.bounds, extra), aspect);
    ERECT r = narrowed(heads, unscaled(report.stemOffset));
    OVPU head_height = (r.top + r.bottom) / 2;

    if (note && index >= kNoteTopLeft && index <= kNoteRightOfHead) {
        const int16_t i = report.GetNoteOffset(note);
        if (i < 0 || IsEmpty(report.notes[i].bounds)) return {};
        r = UnscaledRect(report.notes[i].bounds, aspect);
        head_height = report.GetHVal(i);
    } else if (index >= kStemTopLeft && index <= kStemBottomLeft && !IsEmpty(report.stem)) {
        r = UnscaledRect(as_high_as(report.stem, extra), aspect);
    }
    if (index <= kNoteBottomLeft) return corner(r, index);

    switch (index) {
        case kNoteLeftOfHead:
            return EPOINT{r.left, head_height};
        case kNoteRightOfHead:
            return EPOINT{r.right, head_height};
        case kEntryRight:
            return EPOINT{heads.right, r.bottom};
        case kDotsRight:
            return EPOINT{unscaled(report.dotsX), r.bottom};
        case kDurationEnd:
            return EPOINT{r.left + cell.IMTOduToOvpu(report.elapsed + report.duration, true) -
                              cell.IMTOduToOvpu(report.elapsed, true),
                          r.bottom};
        default:
            return {};
    }
}
