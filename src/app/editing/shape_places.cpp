#include "app/editing/shape_places.h"

#include <algorithm>
#include <set>
#include <utility>

#include "app/editing/measures/measures.h"
#include "engine/records/tags.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/parts.h"
#include "engine/score/time/regions.h"
#include "engine/score/time/time_range.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/keys.h"
#include "engine/utility/message_box.h"
#include "platform/event_loop.h"
#include "texts/29380-smart-shapes.h"

namespace {

void add_mark(uint16_t shape, int16_t measure) {
    SMARTSHAPEMEASMARK mark;
    if (mark.LoadSmartShapeMeasMark(shape, measure) < 0) mark.SaveSmartShapeMeasMark(measure);
}

void remove_mark(uint16_t shape, int16_t measure) {
    SMARTSHAPEMEASMARK mark;
    if (mark.LoadSmartShapeMeasMark(shape, measure) < 0) return;
    DeleteSmartShapeMeasMark(shape, measure);
    if (!mark.centre) return;
    for (const int16_t part : ScoreAndParts()) {
        const StCurrentPart there(part);
        CENTERSHAPE::DeleteCenterSmartShape(shape, mark.centre);
    }
}

// Wherever they are: the record no longer tells.
void remove_entry_marks(uint16_t shape) {
    for (const int16_t tag : {kSmartShapeEntryMarkTag, kSmartShapeLyricMarkTag}) {
        const bool lyric = tag == kSmartShapeLyricMarkTag;
        std::set<int32_t> entries;
        for (eDetailKey key; key.SweepEntryDetails(tag);)
            if (const int32_t entry = key.GetEntryNumber(); std::ranges::count(
                    lyric ? LoadSmartShapeLyricMarks(entry) : LoadSmartShapeEntryMarks(entry), shape))
                entries.insert(entry);
        for (const int32_t entry : entries)
            lyric ? DeleteSmartShapeLyricMark(shape, entry) : DeleteSmartShapeEntryMark(shape, entry);
    }
}

void follow_entries(SMARTSHAPE shape, const std::map<int32_t, int16_t>& measures) {
    SSENDPT &start = shape.start.point, &end = shape.end.point;
    const int16_t old_first = start.measure, old_last = end.measure;
    for (SSENDPT* point : {&start, &end})
        if (const auto moved = measures.find(point->position); moved != measures.end())
            point->measure = moved->second;
    if (start.measure == old_first && end.measure == old_last) return;
    if (end.measure < start.measure) shape.SwapSmartShapeEnds();
    for (int16_t measure = old_first; measure <= old_last; ++measure)
        if (measure < start.measure || measure > end.measure) remove_mark(shape.number, measure);
    for (int16_t measure = start.measure; measure <= end.measure; ++measure) add_mark(shape.number, measure);
    shape.Save();
}

// Once for all shapes that a command copies.
void tell_no_room_for_copies() {
    static bool is_waiting = false;
    if (std::exchange(is_waiting, true)) return;
    platform::post([] {
        is_waiting = false;
        TmxMessageBox(nullptr, kCautionSign, kNoShapeNumberIsFree);
    });
}

}  // namespace

std::vector<SMARTSHAPE> ShapesStartingIn(int16_t staff, int16_t measure) {
    std::vector<SMARTSHAPE> shapes;
    for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(measure)) {
        const SMARTSHAPE shape(mark.shape);
        if (shape.is_on_measures() && shape.start.point.staff == staff &&
            shape.start.point.measure == measure)
            shapes.push_back(shape);
    }
    return shapes;
}

void DeleteFIPSmartShapes(int16_t staff, int16_t measure, const TMXREGION& region) {
    for (const SMARTSHAPE& shape : ShapesStartingIn(staff, measure)) {
        const SS_MEAS_ENDPT start = shape.GetMeasStartPt(), end = shape.GetMeasEndPt();
        if (IsODUItemInMeasRange(region, measure, start.position) &&
            MEASPOINT(end.measure, end.position) <= MEASPOINT(region.end))
            SMARTSHAPE::DeleteSmartShape(shape.number);
    }
}

void CreateCopyOfShape(const SMARTSHAPE& source, const SMARTSHAPE& copy) {
    const uint16_t number = CreateSmartShape(copy);
    if (!number) return tell_no_room_for_copies();
    int16_t from = source.start.point.measure;
    for (int16_t to = copy.start.point.measure; to <= copy.end.point.measure; ++from, ++to) {
        SMARTSHAPEMEASMARK mark;
        CENTERSHAPE centre;
        if (mark.LoadSmartShapeMeasMark(source.number, from) < 0 ||
            !centre.LoadCenterSmartShape(source.number, mark.centre))
            continue;
        mark = {number, CENTERSHAPE::NewCenterSmartShapeNum(number)};
        centre.SaveCenterSmartShape(number, mark.centre);
        mark.SaveSmartShapeMeasMark(to);
    }
}

void CopyShapeTo(const SMARTSHAPE& shape, int16_t staff, int16_t measure) {
    const int last = measure + shape.end.point.measure - shape.start.point.measure;
    if (last > kMostMeasures || !MMTestMeasure(int16_t(last))) return;
    SMARTSHAPE copy = shape;
    copy.start.point.staff = copy.end.point.staff = staff;
    copy.start.point.measure = measure;
    copy.end.point.measure = int16_t(last);
    CreateCopyOfShape(shape, copy);
}

CENTERSHAPE DefaultCentreOfShape(const SMARTSHAPE& shape, bool of_end) {
    CENTERSHAPE centre;
    if ((shape.is_on_entries() ? !shape.has(kKindIsSlide) : shape.IsSmartShapeSlur()) ||
        shape.flags & kBreakHeightMask)
        return centre;
    centre.start.y = (of_end ? shape.end : shape.start).adjustment.y;
    centre.start.flags.set_on(true);
    centre.end = centre.start;
    return centre;
}

void ResyncSmartShape(uint16_t number) {
    const SMARTSHAPE shape(number);
    const auto [first, last] = std::minmax(shape.start.point.measure, shape.end.point.measure);
    std::map<int16_t, SMARTSHAPEMEASMARK> marks;
    for (int measure = 1, count = CountMeasures(); measure <= count; ++measure)
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(int16_t(measure)))
            if (mark.shape == number) marks[int16_t(measure)] = mark;
    if (!marks.empty()) remove_entry_marks(number);
    for (const auto& [measure, mark] : marks)
        if (measure < first || measure > last) remove_mark(number, measure);
    CreateSmartShapeMarks(shape);
    for (auto& [measure, mark] : marks)
        if (mark.centre && measure >= first && measure <= last) mark.SaveSmartShapeMeasMark(measure);
    if (shape.IsLyricBasedSmartShape()) return;
    for (int16_t measure = int16_t(first + 1); measure < std::min(last, CountMeasures()); ++measure) {
        if (CENTERSHAPE().LoadCenterSmartShape(number, marks[measure].centre)) continue;
        const SMARTSHAPEMEASMARK mark{number, CENTERSHAPE::NewCenterSmartShapeNum(number)};
        DefaultCentreOfShape(shape).SaveCenterSmartShape(number, mark.centre);
        mark.SaveSmartShapeMeasMark(measure);
    }
}

void SaveShapeWithMarks(const SMARTSHAPE& shape) {
    const SMARTSHAPE old(shape.number);
    shape.Save();
    if (shape.IsLyricBasedSmartShape()) return;
    const int16_t first = shape.start.point.measure, last = shape.end.point.measure;
    for (int16_t measure = old.start.point.measure; measure && measure <= old.end.point.measure; ++measure)
        if (measure < first || measure > last) remove_mark(shape.number, measure);
    for (int16_t measure = first; measure <= std::min(last, CountMeasures()); ++measure) {
        add_mark(shape.number, measure);
        SMARTSHAPEMEASMARK mark;
        mark.LoadSmartShapeMeasMark(shape.number, measure);
        if (measure == first || measure == last ||
            CENTERSHAPE().LoadCenterSmartShape(shape.number, mark.centre))
            continue;
        mark.centre = CENTERSHAPE::NewCenterSmartShapeNum(shape.number);
        DefaultCentreOfShape(shape, old.number && measure > old.end.point.measure)
            .SaveCenterSmartShape(shape.number, mark.centre);
        mark.SaveSmartShapeMeasMark(measure);
    }

    const auto entries = [](const SMARTSHAPE& of) {
        return of.is_on_entries() ? std::set{of.start.point.position, of.end.point.position}
                                  : std::set<int32_t>();
    };
    const std::set<int32_t> before = entries(old), now = entries(shape);
    for (const int32_t entry : before)
        if (!now.contains(entry)) DeleteSmartShapeEntryMark(shape.number, entry);
    for (const int32_t entry : now)
        if (!before.contains(entry)) SaveSmartShapeEntryMark(shape.number, entry);
}

void MoveSlurEnd(SMARTSHAPE slur, bool start, const SS_ENTRY_ENDPT& note) {
    start ? slur.SetEntryStartPt(note) : slur.SetEntryEndPt(note);
    for (SSTERMSEG* end : {&slur.start, &slur.end}) *end = {.point = end->point};
    slur.controls = {};
    SaveShapeWithMarks(slur);
}

void MoveShapesForInsert(int16_t first, int16_t count) {
    const int behind = first + count;
    for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(int16_t(first - 1))) {
        const SMARTSHAPE shape(mark.shape);
        if (std::max(shape.start.point.measure, shape.end.point.measure) < behind) continue;
        for (int16_t measure = first; measure < behind; ++measure) add_mark(mark.shape, measure);
    }
}

void MoveShapesForDelete(int16_t first, int16_t count) {
    const auto behind = int16_t(first + count);
    std::set<uint16_t> touched;
    for (int16_t measure = first; measure < behind; ++measure)
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(measure)) touched.insert(mark.shape);
    for (const uint16_t number : touched) {
        SMARTSHAPE shape(number);
        SSENDPT &start = shape.start.point, &end = shape.end.point;
        const bool loses_start = start.measure >= first && start.measure < behind,
                   loses_end = end.measure >= first && end.measure < behind;
        const bool ends_with_them = loses_end || (end.measure == behind && end.position == 0);
        if (shape.is_on_measures() ? loses_start && ends_with_them : loses_start || loses_end) {
            SMARTSHAPE::DeleteSmartShape(number);
            continue;
        }
        for (int16_t measure = std::max(first, start.measure); measure < behind; ++measure)
            remove_mark(number, measure);
        if (loses_start) start = {start.staff, behind, 0};
        if (loses_end)
            end = {end.staff, int16_t(first - 1), MSPEC(int16_t(first - 1)).GetMeasureDuration().value - 1};
        shape.Save();
    }
}

void MoveShapesWithEntries(const std::map<int32_t, int16_t>& measures) {
    std::set<uint16_t> numbers;
    for (const auto& [entry, measure] : measures)
        for (const auto& marks : {LoadSmartShapeEntryMarks(entry), LoadSmartShapeLyricMarks(entry)})
            numbers.insert(marks.begin(), marks.end());
    for (const uint16_t number : numbers)
        if (SMARTSHAPE::Exist(number)) follow_entries(SMARTSHAPE(number), measures);
}
