#include "engine/layout/passes/shown_numbers.h"

#include "engine/engraving/signs/enclosures.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/endings.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kOverEnding = 30;  // where a number goes that would stand under its bracket

HRZALIGN number_alignment(const MeasNumbRegion& region) {
    return HRZALIGN(region.options & kNumberAlignmentMask);
}

MeasNumbIndivPos place_of(const MeasNumbRegion& region, const CellPass& cell) {
    MeasNumbIndivPos place;
    if (cell.pass.record.flags1 & kHasNumberPositions)
        place.LoadMeasNumbIndivPosForRegion(cell.staff, cell.pass.measure, region.regionID);
    return place;
}

void DrawMeasureNumber(const MeasNumbRegion& region, const CellPass& cell) {
    const MEASUREPASS& pass = cell.pass;
    const MeasNumbIndivPos place = place_of(region, cell);
    const ENCLSPEC enclosure = place.flags & kNumberHasOwnEnclosure ? place.enclosure
                               : region.view & kNumberEnclosed      ? region.enclosure
                                                                    : ENCLSPEC();
    const SAVEFONT font;
    const SAVECOLOR color;
    setfont(region.fontSize > 0 ? ORVENAFONT{region.fontID, region.fontSize, region.fontEffects}
                                : OrvenaFonts[kFontMeasureNumbers]);
    SetOrvenaColorFromItem(ECI_MEASURE_NUMBERS);
    DrawEnclosedText(
        region.BuildNumberText(pass.measure, pass.is_long_rest() ? pass.lastMeasure : int16_t(0)),
        CalcMeasNumbPos(region, cell), number_alignment(region), enclosure);
}

}  // namespace

EPOINT CalcMeasNumbPos(const MeasNumbRegion& region, const CellPass& cell) {
    const MeasNumbIndivPos place = place_of(region, cell);
    const auto aligned = [&](OVPU left, OVPU right) {
        const HRZALIGN align = number_alignment(region);
        return align == kAlignRight ? right : align == kAlignCentre ? (left + right) / 2 : left;
    };
    const OVPU offset = OVPU(region.xOffset) + aligned(OVPU(place.xLeft), OVPU(place.xRight));
    OVPU y = cell.top + OVPU(region.yOffset);
    const bool over_clef = cell.pass.atStart && number_alignment(region) == kAlignLeft;
    if (const auto ending = GetEndingHeight(cell); ending && y > cell.top && !over_clef)
        y = std::max(y, *ending + kOverEnding);
    return {aligned(cell.barlineX, cell.right) +
                (region.options & kNumberKeepsItsOffset ? cell.own(offset) : cell.stretched(offset)),
            y + OVPU(place.y)};
}

void DrawMeasureNumbers(const CellPass& cell, const MeasNumbRegionList& regions) {
    const MEASUREPASS& pass = cell.pass;
    const int16_t page = cell.system.page ? cell.system.page->number : int16_t(0);
    MeasNumbRegion region;
    for (int16_t i = 0; regions.GetMeasNumbRegion(i, region); ++i) {
        if (!region.QueryShowMeasureNumberHere(cell.system.tracker.staffList, cell.staff, pass.measure,
                                               pass.is_long_rest(), pass.atStart, pass.record,
                                               cell.definition, false, page))
            continue;
        Meas_Number_Object report;
        report.region = int16_t(region.regionID);
        cell.file(Reported(report, DLOBJ_MEASURE_NUMBER, kObjectMeasureNumber,
                           [&] { DrawMeasureNumber(region, cell); }));
    }
}
