#include "engine/engraving/items/articulations.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "engine/engraving/items/drawn_item.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/shape_records.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/staves/staff.h"

namespace {

constexpr OVPU kBetweenMarks = kStaffSpace / 4;  // of one note

// While others have music too.
bool is_in_lower_voice(const ItemAnchor& anchor) {
    LayerAttributesList layers;
    layers.LoadLayerAttributesList();
    const LAYERATTS& own = layers[anchor.layer];
    return own.has(kLayerFixesStems) && !own.has(kLayerStemsUp) &&
           CountVisibleLayers(anchor.layer, GFHOLD(anchor.staff, anchor.measure), layers) > 1;
}

// A fermata that can be turned over hangs below a lower voice until somebody moves it.
bool hangs_unless_moved(const ARTICULATION& definition, const ItemAnchor& anchor) {
    return definition.place() == kArticulationAbove && definition.has(kArticulationAutoHeight) &&
           definition.has(kAltSymbolBelow) && anchor.forced == kStemForcedDown && is_in_lower_voice(anchor);
}

bool hangs_below_voice(const ARTICULATION& definition, const ArticAssign& assignment,
                       const ItemAnchor& anchor) {
    return assignment.vertOffset == definition.first_offset() && hangs_unless_moved(definition, anchor);
}

// Marks that go below because of the stem count their offset downwards.
bool goes_below_by_stem(ArticulationPlace place, const ItemAnchor& anchor) {
    if (place == kArticulationAbove || place == kArticulationBelow) return false;
    if (place == kArticulationStemSide) return !anchor.stemUp;
    if (place >= kArticulationByLayer && anchor.forced) return anchor.forced == kStemForcedDown;
    return anchor.stemUp;
}

OVPU automatic_height(ArticulationPlace place, OVPU offset, const ItemAnchor& anchor) {
    if (place == kArticulationBelow) return anchor.bottom + offset;
    return goes_below_by_stem(place, anchor) ? anchor.bottom - offset : anchor.top + offset;
}

// Out of the staff, or into the middle of a space.
OVPU off_the_lines(OVPU y, bool outside, const ItemAnchor& anchor) {
    const STAFFSPEC staff(anchor.staff, anchor.measure, anchor.elapsed);
    const OVPU space = staff.GetLineSpacing(), half = space / 2;
    const OVPU top = staff.GetStaffTopOVPU(anchor.base), bottom = staff.GetStaffBottomOVPU(anchor.base);
    if (space <= 0 || y <= bottom - half || y >= top + half) return y;
    if (outside)
        return (anchor.top + anchor.bottom) / 2 >= y ? std::min(anchor.bottom, bottom) - half
                                                     : std::max(anchor.top, top) + half;
    OVPU above = (y - anchor.base) % space;  // the next line below it
    if (above < 0) above += space;
    const bool goes_down = above == 0 && y < staff.GetHarmonicMidLine(anchor.base);
    return y - above + (goes_down ? -half : half);
}

void draw_symbol(const ARTICULATION& definition, const ArticulationPosition& position) {
    const auto [at, alternate, pushed] = position;
    if (definition.has(alternate ? kAltSymbolIsShape : kMainSymbolIsShape)) {
        drawshape(at.x, at.y, int16_t(alternate ? definition.altShape : definition.mainShape), nullptr, true);
        return;
    }
    setfont(alternate ? definition.GetOrvenaFontAlt() : definition.GetOrvenaFontMain());
    GetGraphicsContext().EGC_Char(alternate ? definition.alt_character() : definition.main_character(), at.x,
                                  at.y);
}

// A row to the right, as for a trill, or a column downwards, as for a rolled chord.
void draw_repeated(const ARTICULATION& definition, const ArticAssign& assignment, const ItemAnchor& anchor) {
    setfont(definition.GetOrvenaFontMain());
    OVPU x = anchor.x + OVPU(assignment.horzOffset), y = anchor.high + OVPU(assignment.vertOffset);
    const auto draw = [&] {
        return GetGraphicsContext().EGC_CharOVPU(definition.main_character(), x + OVPU(definition.mainHorz),
                                                 y + OVPU(definition.mainVert));
    };
    if (definition.repeat() == kRowOfSymbols) {
        for (const OVPU end = x + OVPU(assignment.stretch); x < end;) {
            const OVPU advance = draw() - x;
            x += advance == 0 ? kStaffSpace : std::max<OVPU>(advance, 1);
        }
        return;
    }
    const OVPU step = std::max<OVPU>(to_ovpu(ScaledWithFonts(kStaffSpace)), 1);
    for (; y > anchor.low + OVPU(assignment.lowerEnd); y -= step, x += OVPU(assignment.stretch)) draw();
}

// One of an entry.
struct Mark {
    ArticAssign assignment;
    int16_t index = 0;
    ARTICULATION definition;

    bool is_hidden() const {
        return assignment.assignFlags & kArticulationHidden || definition.has(kArticulationOnScreenOnly);
    }
    bool shows() const { return !is_hidden() || GState::CurGState.IsScreen(); }
    bool is_repeated() const { return definition.repeat() >= kColumnOfSymbols; }
    // Those in the staff stand next to the notes.
    std::pair<bool, int16_t> distance() const {
        return {definition.has(kArticulationOutsideStaff), definition.defVert};
    }
    bool goes_below(const ItemAnchor& anchor) const {
        return definition.place() == kArticulationBelow || goes_below_by_stem(definition.place(), anchor) ||
               hangs_below_voice(definition, assignment, anchor);
    }
    // Neither on the notes or the stem, nor where a hand has put it.
    bool gives_way() const {
        return definition.has(kArticulationAutoHeight) && definition.defVert > 0 &&
               assignment.vertOffset == definition.first_offset();
    }
};

EBOUNDRECT ink_of(const ARTICULATION& definition, const ArticulationPosition& position) {
    const MeasureScope no_ink;
    const SAVEFONT font;
    EOBJDATA symbol;
    symbol.StartOrvenaObject(kObjectArticulation);
    draw_symbol(definition, position);
    symbol.EndOrvenaObject(false);
    return symbol.GetBoundRect();
}

// How far one must go up, or down, to stand clear of the other; on the page.
OFIX overlap(const EBOUNDRECT& mark, const EBOUNDRECT& other, bool down, OFIX gap) {
    if (IsEmpty(mark) || IsEmpty(other) || mark.right <= other.left || other.right <= mark.left) return 0;
    const OFIX up = other.top + gap - mark.bottom, below = mark.top + gap - other.bottom;
    return up > 0 && below > 0 ? (down ? below : up) : OFIX();
}

// Outwards from the notes, past those that stand there. Its own place is taken then, if it will be on paper.
void keep_off(std::vector<EBOUNDRECT>& taken, const Mark& mark, const ItemAnchor& anchor,
              ArticulationPosition& position) {
    const double scale = GState::CurGState.document_scaling / 100;
    const bool down = mark.goes_below(anchor);
    EBOUNDRECT ink = ink_of(mark.definition, position);
    if (mark.gives_way())
        for (const EBOUNDRECT& other : taken) {
            const OFIX missing = overlap(ink, other, down, OFIX(kBetweenMarks) * scale);
            if (missing <= 0) continue;
            OVPU push(std::ceil(double(missing) / (64 * scale)));
            if (mark.definition.has(kArticulationInSpace))
                push = (push + kStaffSpace - 1) / kStaffSpace * kStaffSpace;
            if (down) push = -push;
            position.at.y += push, position.pushed += push;
            ink = ink_of(mark.definition, position);
        }
    if (!mark.is_hidden()) taken.push_back(ink);
}

void report_ends(Articulation_Object& report, const ARTICULATION& definition, const ArticAssign& assignment,
                 const ItemAnchor& anchor) {
    const EPOINT start{anchor.x + OVPU(assignment.horzOffset + definition.mainHorz),
                       anchor.high + OVPU(assignment.vertOffset + definition.mainVert)};
    report.position = start;
    if (definition.repeat() == kRowOfSymbols) {
        report.end = {start.x + OVPU(assignment.stretch), start.y};
        return;
    }
    const OVPU y = anchor.low + OVPU(assignment.lowerEnd + definition.mainVert);
    report.end = {start.x + OVPU(assignment.stretch) * std::max((start.y - y) / kStaffSpace, 0), y};
}

void DrawArticulation(const Mark& mark, const ArticulationPosition& position, const ItemAnchor& anchor,
                      DrawnItems items) {
    const auto& [assignment, index, definition] = mark;
    Articulation_Object report;
    report.item = index;
    report.articulation = int16_t(assignment.articNum);
    report.reported = definition.has(kArticulationReported);
    report.repeated = mark.is_repeated();
    if (report.repeated) {
        report_ends(report, definition, assignment, anchor);
    } else {
        report.position = position.at;
        report.end = {position.at.x, position.at.y - position.pushed};
        report.countsDown =
            definition.has(kArticulationAutoHeight) && goes_below_by_stem(definition.place(), anchor);
        report.hangsUnlessMoved = hangs_unless_moved(definition, anchor);
    }
    DrawItem(DLOBJ_ARTICULATION, kObjectArticulation, report, items, [&] {
        SetItemColor(ECI_ARTICULATIONS, assignment.assignFlags & kArticulationHidden,
                     [&] { return ArticAssign::GetLinkState(anchor.entnum, index); });
        if (report.repeated)
            draw_repeated(definition, assignment, anchor);
        else
            draw_symbol(definition, position);
    });
}

}  // namespace

ArticulationPosition ComputeArticulationPosition(const ARTICULATION& definition,
                                                 const ArticAssign& assignment, const ItemAnchor& anchor) {
    const OVPU reference = definition.has(kArticulationFromTop) ? anchor.high : anchor.low;
    const OVPU offset(assignment.vertOffset);
    const OVPU wanted = definition.has(kArticulationAutoHeight)
                            ? automatic_height(definition.place(), offset, anchor)
                            : reference + offset;
    const bool outside = definition.has(kArticulationOutsideStaff);
    const bool hangs = hangs_below_voice(definition, assignment, anchor);
    OVPU y = hangs ? anchor.bottom - offset : wanted;
    if (outside || definition.has(kArticulationInSpace)) y = off_the_lines(y, outside, anchor);

    const bool alternate = definition.has(y < reference ? kAltSymbolBelow : kAltSymbolAbove);
    return {{anchor.x + OVPU(assignment.horzOffset + (alternate ? definition.altHorz : definition.mainHorz)),
             y + OVPU(alternate ? definition.altVert : definition.mainVert)},
            alternate,
            outside || hangs ? y - wanted : OVPU()};
}

void DrawArticulations(const ItemAnchor& anchor, DrawnItems items) {
    std::vector<Mark> marks;
    Mark mark;
    for (; mark.assignment.LoadArticAssign(anchor.entnum, mark.index); ++mark.index)
        if (mark.definition.LoadArticulation(int16_t(mark.assignment.articNum)) && mark.shows())
            marks.push_back(mark);
    std::ranges::stable_sort(marks, {}, &Mark::distance);

    std::vector<EBOUNDRECT> taken;
    for (const Mark& next : marks) {
        ArticulationPosition position;
        if (!next.is_repeated()) {
            position = ComputeArticulationPosition(next.definition, next.assignment, anchor);
            if (marks.size() > 1) keep_off(taken, next, anchor, position);
        }
        DrawArticulation(next, position, anchor, items);
    }
}
