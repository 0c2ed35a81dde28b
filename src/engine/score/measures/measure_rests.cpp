#include "engine/score/measures/measure_rests.h"

#include <algorithm>

#include "engine/records/region.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/whole_records.h"
#include "engine/store/tables/others.h"

static constexpr OtherRecords kRests{kMeasureRestTag, 2};

bool MULTIMEASREST::Load(int16_t measure) {
    if (kRests.load(measure, 0, this)) return true;
    *this = {};
    return false;
}
void MULTIMEASREST::Save(int16_t measure) const { kRests.save(measure, 0, this); }
bool MULTIMEASREST::Exist(int16_t measure) { return kRests.exists(measure, 0); }
bool MULTIMEASREST::Delete(int16_t measure) {
    return DeleteOthersMultiple(kMeasureRestTag, uint16_t(measure));
}
bool MULTIMEASREST::Sweep(int16_t& measure, bool forward) { return kRests.sweep(measure, forward); }
bool MULTIMEASREST::LoadPreTmxR6(int16_t measure) {
    *this = {};
    return LoadOthersBlock(kMeasureRestTag, uint16_t(measure), 0, 1, this) == 1;
}

bool MULTIMEASREST::IsMeasureInRest(int16_t measure) {
    MULTIMEASREST rest;
    return rest.Load(measure) && rest.endMeasure > measure;
}
bool MULTIMEASREST::IsMusicPointInRest(const TMXMUSICPOINT& point) { return IsMeasureInRest(point.measure); }

// ---- in a range of measures

// Visits the rests that overlap the range until a visit answers false; whether there were any.
template <class Visit>
static bool visit_rests(int16_t first, int16_t last, int16_t* start, int16_t* end, Visit visit) {
    int16_t from = -1, to = -1;
    for (int16_t measure = 0; MULTIMEASREST::Sweep(measure) && measure <= last;) {
        const int16_t rest_last = int16_t(MULTIMEASREST(measure).endMeasure - 1);
        if (rest_last < first) continue;
        if (from < 0) from = measure;
        to = std::max(to, rest_last);
        if (!visit(measure)) break;
    }
    if (start) *start = from;
    if (end) *end = to;
    return from >= 0;
}

bool FindMultiMeasureRests(int16_t first, int16_t last, int16_t* start, int16_t* end) {
    return visit_rests(first, last, start, end, [=](int16_t) { return end != nullptr; });
}
bool DeleteMultiMeasureRests(int16_t first, int16_t last, int16_t* start, int16_t* end) {
    return visit_rests(first, last, start, end,
                       [](int16_t measure) { return MULTIMEASREST::Delete(measure); });
}

// Whether any staff of the list has notes or rests in the measure, shown or not.
static bool has_entries(uint16_t list, int16_t measure) {
    int16_t staff;
    for (int16_t slot = 1; (staff = GetInstFromIUSlot(list, slot)); ++slot)
        if (GetLayerUsage(staff, measure)) return true;
    return false;
}

bool RefreshMultiMeasureRests(uint16_t list, int16_t first, int16_t last, bool lay_out, int16_t* page) {
    int16_t start, end;
    if (!DeleteMultiMeasureRests(first, last, &start, &end)) {
        if (list != kExtractedPartStaves) return false;
        for (start = first; start > 1 && !has_entries(list, int16_t(start - 1));) --start;
        for (end = last; end < CountMeasures() && !has_entries(list, int16_t(end + 1));) ++end;
    }
    if (!CreateMultiMeasureRests(list, start, end)) return true;
    const int16_t from = FindPage(start);
    if (lay_out) recalc(list, from, false, -1, true);
    if (page) *page = from;
    return true;
}
