#include "engine/reports/frame_hits.h"

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/rectangles.h"
#include "engine/reports/entry_report.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/page_space.h"
#include "engine/score/frames/frame.h"

namespace {

// Of the frame's entries that are drawn under the place, the nearest.
int16_t reported_entry(const LTGRAF& frame, EHPOINT place) {
    HitList hits;
    HitTestIMTReports({place.v, place.h, place.v, place.h}, kReportEntry, {}, kHitRests | kHitAnyHeight,
                      hits);
    int16_t nearest = -1;
    double least = 0;
    for (const HitList_Item& hit : hits) {
        const auto* entry = dynamic_cast<const ENTREPORT*>(hit.report());
        const int16_t index = entry ? frame.SearchTGF(entry->entnum) : int16_t(-1);
        if (index < 0) continue;
        const auto distance = double(PtToRectDist(GetRectOVPU(entry->bounds), device_to_page(place)));
        if (nearest < 0 || distance < least) nearest = index, least = distance;
    }
    return nearest;
}

}  // namespace

FrameHit HitTestTGF(const LTGRAF& frame, EHPOINT place, bool use_reports) {
    if (const int16_t reported = use_reports ? reported_entry(frame, place) : int16_t(-1); reported >= 0)
        return {reported, true};
    const GState& state = GState::CurGState;
    const DUNIT head(state.EFLOATtoHFLOAT_X(GetGraphicsContext().GetStroke()));
    int16_t hit[2] = {-1, -1}, next = -1;  // by voice
    for (int16_t i = frame.NextEntry(-1); frame.entry(i); i = frame.NextEntry(i)) {
        const TENTRY& entry = *frame.entry(i);
        const DUNIT left = state.OVPUtoDUNIT_X(entry.hpos + state.music_left);
        if (place.h >= left && place.h <= left + head) {
            if (hit[entry.IsVoice2()] < 0) hit[entry.IsVoice2()] = i;
        } else if (!entry.IsVoice2() && left >= place.h &&
                   (next < 0 || entry.hpos < frame.entry(next)->hpos)) {
            next = i;
        }
    }
    const auto [first, second] = hit;
    if (first < 0) return second < 0 ? FrameHit{next, false} : FrameHit{second, true};
    const bool low = second >= 0 && state.DUNITtoOVPU_Y(place.v) < frame.entry(first)->stemReversalLine;
    return {low ? second : first, true};
}
