#include "app/tools/measures/number_places.h"

#include <functional>
#include <vector>

#include "app/tools/measures/measure_handles.h"
#include "app/tools/nudges.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/asks.h"
#include "engine/records/alignment.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/3500-measure-number-edits.h"

namespace {

struct Number {
    int16_t staff = 0, measure = 0;
    MeasNumbRegion region;
};
using Numbers = std::vector<Number>;

// One for each region of numbers that holds the measure.
void AddNumbersAt(Numbers& numbers, int16_t staff, int16_t measure) {
    MeasNumbRegionList regions;
    regions.LoadMeasNumbRegionList(measure, false);
    MeasNumbRegion region;
    for (int16_t i = 0; regions.GetMeasNumbRegion(i, region); ++i)
        numbers.push_back({staff, measure, region});
}

Numbers NumbersIn(const TMXREGION& region) {
    Numbers numbers;
    if (region.IsOrvenaRegionEmpty()) return numbers;
    for (const int16_t measure : RegionMeasures(region))
        for (const int16_t staff : RegionStaves(region)) AddNumbersAt(numbers, staff, measure);
    return numbers;
}

enum class Regions { kTheirOwn, kAll };

Numbers SelectedNumbers(Regions regions = Regions::kTheirOwn) {
    Numbers numbers;
    for (const SELECTIONS& handle : SelectedHandles(MeasureHandle::kNumber)) {
        Numbers there;
        AddNumbersAt(there, int16_t(handle.cmper2), int16_t(handle.cmper1));
        for (const Number& number : there)
            if (regions == Regions::kAll || number.region.regionID == uint16_t(handle.inci))
                numbers.push_back(number);
    }
    return numbers;
}

// A record that says nothing goes, unless a linked part has values of its own in it.
void ChangePlace(const Number& number, LINK_ITEMS_TYPE items,
                 const std::function<void(MeasNumbIndivPos&)>& change) {
    const uint16_t region = number.region.regionID;
    MeasNumbIndivPos place, plain;
    plain.regionID = region;
    const bool stored = place.LoadMeasNumbIndivPosForRegion(number.staff, number.measure, region) >= 0;
    change(place);
    if (place == plain && !stored) return;
    const LINK_STATE link = MeasNumbIndivPos::GetLinkState(number.staff, number.measure, region);
    if (place == plain && CurrOrvenaDocClass::CurrentOrvenaPart == 0 && (link == kLinked || link == kNoLink))
        MeasNumbIndivPos::Delete(number.staff, number.measure, region);
    else
        place.SaveMeasNumbIndivPosForRegion(number.staff, number.measure, region, false, items);
}

void ChangePlaces(int32_t undo_name, const Numbers& numbers, LINK_ITEMS_TYPE items,
                  const std::function<void(MeasNumbIndivPos&)>& change) {
    Edit edit(undo_name, TTID_Measure);
    for (const Number& number : numbers) ChangePlace(number, items, change);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

void SetShown(MeasNumbIndivPos& place, NumberShown shown) { set_field<0, 2>(place.flags, shown); }

void Show(Numbers numbers, NumberShown shown) {
    // The range over a rest of several measures always shows; the record would only act once that is broken.
    std::erase_if(numbers, [shown](const Number& number) {
        return shown == kNumberHidden && number.region.options & kNumbersOnMeasureRests &&
               LastMeasureShownWith(number.measure) != number.measure;
    });
    ChangePlaces(shown == kNumberHidden ? kUndoHideMeasureNumber : kUndoShowMeasureNumber, numbers,
                 kLinkHiddenFlags, [shown](MeasNumbIndivPos& place) { SetShown(place, shown); });
}

void Reset(int32_t undo_name, const Numbers& numbers) {
    ChangePlaces(undo_name, numbers, kLinkAll, [](MeasNumbIndivPos& place) {
        place.xLeft = place.y = place.xRight = 0;
        SetShown(place, kNumberByRegion);
    });
}

// As a number's record counts it: the system stretches offsets, and a staff has its own size.
EPOINT ToOffset(EHPOINT dots, const IMTRACKER& cell, const MeasNumbRegion& region) {
    const int32_t stretch = region.options & kNumberKeepsItsOffset ? 10000 : cell.stretch;
    EPOINT offset;
    {
        const ESCALING across(float(scaled(cell.systemScale, stretch, 10000)) / 100);
        SetHardwareNudgeX(dots.h, offset.x);
    }
    const ESCALING upright(float(cell.staffScale) / 100);
    SetHardwareNudgeY(dots.v, offset.y);
    return offset;
}

}  // namespace

void AlterMeasureNumberPos(EHPOINT by) {
    for (const Number& number : SelectedNumbers()) {
        IMTRACKER cell;
        if (find_imt(number.staff, number.measure, &cell) < 0) continue;
        const EPOINT offset = ToOffset(by, cell, number.region);
        const auto alignment = HRZALIGN(number.region.options & kNumberAlignmentMask);
        ChangePlace(number, kLinkPositions, [&](MeasNumbIndivPos& place) {
            const auto add = [](int16_t& to, OVPU more) { to = saturated<int16_t>(to + more.value); };
            if (alignment != kAlignRight) add(place.xLeft, offset.x);
            if (alignment != kAlignLeft) add(place.xRight, offset.x);
            add(place.y, offset.y);
        });
    }
}

NumberShown GetMeasNumbShow(const SELECTIONS& handle) {
    MeasNumbIndivPos place;
    place.LoadMeasNumbIndivPosForRegion(int16_t(handle.cmper2), int16_t(handle.cmper1),
                                        uint16_t(handle.inci));
    return place.shown();
}

void ShowHideMeasNumb(NumberShown shown) { Show(SelectedNumbers(), shown); }

void DoForceHideMeasNumberSelection() { Show(SelectedNumbers(Regions::kAll), kNumberHidden); }

void DoForceResetMeasNumberSelections() { Reset(kUndoResetMeasureNumber, SelectedNumbers()); }

void ShowMeasureNumbers(const TMXREGION& region) { Show(NumbersIn(region), kNumberForced); }

void RestoreMeasureNumbers(const TMXREGION& region) {
    Numbers numbers = NumbersIn(region);
    for (const Number& number : SelectedNumbers(Regions::kAll)) numbers.push_back(number);
    Reset(kUndoRestoreMeasureNumbers, numbers);
}
