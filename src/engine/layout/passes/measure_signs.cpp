#include "engine/layout/passes/measure_signs.h"

#include <string>
#include <vector>

#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/part_listener.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/clef_changes.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/scoped_value.h"

namespace {

constexpr OVPU kSymbolSpacing = 48;
constexpr OVPU kBarHeight = 12, kStrokeHeight = 48;  // of a long rest without a shape

OVPU centre_of(const CellPass& cell) { return (cell.musicLeft + cell.musicRight) / 2; }

void draw_centred(EFONTIDX font, std::string_view text, OVPU x, OVPU y) {
    const SAVEFONT saved;
    setfont(font);
    EGraphicsContext& context = GetGraphicsContext();
    context.EGC_StringOVPU(text, x - context.EGC_StringWidthOVPU(text) / 2, y);
}

void draw_centred(EFONTIDX font, MusicSymbol symbol, OVPU x, OVPU y) {
    const SAVEFONT saved;
    setfont(font);
    EGraphicsContext& context = GetGraphicsContext();
    context.EGC_CharOVPU(MusicSymbols[symbol], x - context.EGC_CharWidthOVPU(MusicSymbols[symbol]) / 2, y);
}

// The character of a whole rest hangs a usual space over its baseline.
OVPU rest_height(const CellPass& cell, ODU duration) {
    const OVPU space = cell.definition.GetLineSpacing();
    const OVPU y = cell.reference + space * cell.definition.GetRestAdjust(duration) / 2;
    return duration == kWholeNote ? y + space - kStaffSpace : y;
}

void draw_rest_symbols(const CellPass& cell, int count, OVPU spacing) {
    struct Symbol {
        int measures;
        MusicSymbol symbol;
    };
    constexpr Symbol kSymbols[] = {
        {4, kSymbolFourBarRest}, {2, kSymbolDoubleWholeRest}, {1, kSymbolWholeRest}};
    std::vector<Symbol> row;
    for (const Symbol& symbol : kSymbols)
        for (; count >= symbol.measures; count -= symbol.measures) row.push_back(symbol);
    OVPU x = centre_of(cell) - spacing * (int(row.size()) - 1) / 2;
    for (const Symbol& symbol : row) {
        draw_centred(kFontRests, symbol.symbol, x, rest_height(cell, kWholeNote * symbol.measures));
        x += spacing;
    }
}

// A pickup isn't a whole measure, so its rest is as long as it is. False for other measures, and for a pickup
// that no single rest can fill.
bool draw_pickup_rest(const CellPass& cell) {
    TENTRY rest;
    rest.duration = GetPickupValue(cell.pass.measure);
    if (rest.duration == 0 || !legaldur(rest.duration, nullptr, true)) return false;
    const StValue no_handles(gPartListener, static_cast<PartListener*>(nullptr));
    rest.lineSpacing = cell.definition.GetLineSpacingOFIX();
    rest.hpos = cell.x_of(GetMeasureStart(cell.pass.measure)) - cell.musicLeft;
    DrawRest(rest, cell.reference +
                       cell.definition.GetLineSpacing() * cell.definition.GetRestAdjust(rest.duration) / 2);
    return true;
}

// False when there is no such shape.
bool draw_rest_shape(int16_t shape, OVPU left, OVPU right, OVPU y) {
    const ERECT own = [shape] {
        const SuspendObjects only_measured;
        return drawshape(0, 0, shape, nullptr, false);
    }();
    if (own.right <= own.left) return false;
    const int32_t percent = std::max(scaled((right - left).value, 100, (own.right - own.left).value), 1);
    drawshape(left - scaled(own.left, percent, 100), y - (own.top + own.bottom) / 2, shape, nullptr, true,
              percent);
    return true;
}

void draw_rest_bar(OVPU left, OVPU right, OVPU y) {
    const SAVEPEN pen;
    EGraphicsContext& context = GetGraphicsContext();
    context.CreateOrvenaPen(kPenWithDocument, DefBarlineWidth);
    context.EGC_Rectangle(EFRECT(left, y + kBarHeight / 2, right, y - kBarHeight / 2), 0, true);
    for (const OVPU x : {left, right})
        context.EGC_VerticalLine(x, y + kStrokeHeight / 2, y - kStrokeHeight / 2);
}

// The other measure of its pair under a two-bar sign; 0 when the system doesn't show one.
int16_t partner_of(const CellPass& cell) {
    const int16_t measure = cell.pass.measure;
    ALTNOTSTUFF notation;
    MEASRANGE range;
    if (!GetAlternateNotationRange(cell.staff, {measure, 0}, notation, range) ||
        notation.style != kTwoBarRepeat)
        return 0;
    const int first = range.start.measure + (range.start.odu > 0 ? 1 : 0);
    const auto partner = int16_t((measure - first) % 2 ? measure - 1 : measure + 1);
    const bool whole = range.IsInRange({partner, MSPEC(partner).GetMeasureDuration() - ODU(1)});
    return whole && cell.system.tracker.ContainsMeasure(partner) ? partner : int16_t(0);
}

}  // namespace

void DrawMeasureRest(const CellPass& cell) {
    if (!cell.definition.has(kStaffShowsRests) || cell.staff == kTapTempoStaff || !(DrawFlags & kDrawStems))
        return;
    if (!draw_pickup_rest(cell))
        draw_centred(kFontRests, kSymbolEmptyMeasureRest, centre_of(cell), rest_height(cell, kWholeNote));
}

void DrawMultiMeasureRest(const CellPass& cell) {
    const MULTIMEASREST rest(cell.pass.measure);
    const int count = cell.pass.lastMeasure - cell.pass.measure + 1;
    // The bar keeps as clear of the barline behind it as of what stands before it.
    const OVPU left = cell.musicLeft + OVPU(rest.shapeStartAdjust);
    const OVPU right = std::min(cell.musicRight, GetFreeRightEnd(cell) - (cell.musicLeft - cell.left)) +
                       OVPU(rest.shapeEndAdjust);
    const bool symbols = rest.restFlags & kRestUsesSymbols && count < rest.symbolThreshold;
    if (symbols)
        draw_rest_symbols(cell, count, rest.symbolSpacing > 0 ? OVPU(rest.symbolSpacing) : kSymbolSpacing);
    else if (right > left && !draw_rest_shape(rest.shapeID, left, right, cell.middle_line()))
        draw_rest_bar(left, right, cell.middle_line());
    if (count >= rest.minimumMeasures)
        draw_centred(kFontRestCounts, std::to_string(count), symbols ? centre_of(cell) : (left + right) / 2,
                     cell.top + kStaffSpace + OVPU(rest.numberOffset));
}

void DrawBarRepeatSign(const CellPass& cell) {
    const int16_t partner = partner_of(cell);
    if (!partner)
        return draw_centred(kFontBarRepeats, kSymbolOneBarRepeatSign, (cell.left + cell.right) / 2,
                            cell.middle_line());
    if (partner < cell.pass.measure) return;
    const OVPU barline = cell.right + to_ovpu(DefBarlineWidth) / 2;
    draw_centred(kFontBarRepeats, kSymbolTwoBarRepeatSign, barline, cell.middle_line());
    // The digits of a music font have their middle on the baseline.
    draw_centred(kFontBarRepeatNumbers, "2", barline, cell.top + TWOMEASNUMLIFT + kStaffSpace / 2);
}
