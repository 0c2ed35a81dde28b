#include "engine/layout/passes/endings.h"

#include <string>

#include "engine/engraving/signs/enclosures.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/passes/barlines.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/spacing/leads.h"
#include "engine/reports/drawn_system.h"
#include "engine/score/marks/enclosure.h"
#include "engine/score/marks/separates.h"
#include "engine/score/staves/staff_lists.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/text/stored_texts.h"

namespace {

constexpr OVPU kNewTextOffset = 24;  // what the text of a new ending has, each way

void find_ending(const MEASUREPASS& pass, MeasureRepeats& repeats) {
    int16_t start = int16_t(pass.measure + 1);
    if (!RepeatEndingStart::Sweep(start, false) || !(MSPEC(start).flags2 & kHasEnding)) return;
    const int16_t last = RepeatEndingStart::GetEndingLastMeasure(start);
    if (last < pass.measure || (last == start && start == pass.measure && pass.is_continued())) return;
    repeats.ending.emplace(start);
    repeats.endingMeasure = start;
    repeats.goesOn = last > pass.lastMeasure;
}

bool shows_on(const CellPass& cell, uint16_t flags, int16_t list) {
    const uint16_t staves = cell.system.tracker.staffList;
    const auto lists = [&](int16_t score, int16_t parts) {
        return SearchScorePartsStaffLists(list, cell.staff, score, parts, staves, cell.markSlot);
    };
    if (cell.definition.has(kStaffRepeatsOnlyForced) &&
        !(list && lists(kForcedScoreStaffListTag, kForcedPartsStaffListTag)))
        return false;
    if (flags & kRepeatOnTopStaff) return cell.markSlot == GetTopSlot(staves);
    return !list || lists(kScoreStaffListTag, kPartsStaffListTag);
}

// What this staff adds to the offsets of an item; all 0 unless it is placed staff by staff.
template <class Place>
Place own_place(const CellPass& cell, uint16_t flags, int16_t measure, int16_t index = -1) {
    Place place;
    if (flags & kRepeatPlacedPerStaff) place.FindSEPARATES(measure, cell.staff, index);
    return place;
}

// Lines of brackets in one cell.
class Bracket {
public:
    Bracket(const CellPass& cell, const RepeatWidths& widths) : cell_(cell), widths_(widths) {
        GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, uRepeatBracketLineWidth);
    }

    OVPU left(int offset) const {
        return cell_.left - cell_.own(widths_.front) +
               cell_.stretched(OVPU(offset) + uRepeatBracketStartInset);
    }
    OVPU right(int offset) const {
        return cell_.right + cell_.own(widths_.back) + cell_.stretched(OVPU(offset) - uRepeatBracketEndInset);
    }
    // Where one goes on that began in a measure before.
    OVPU continued() const { return cell_.pass.atStart ? cell_.left : cell_.barlineX; }
    OVPU height(int offset) const { return cell_.top + uRepeatBracketHeight + OVPU(offset); }

    static void line(OVPU from, OVPU to, OVPU y) { GetGraphicsContext().EGC_Line(from, y, to, y); }
    // It hangs inside the end of the line, and closes the corner.
    static void hook(OVPU x, OVPU y, OVPU end, bool at_left) {
        const OFIX half = uRepeatBracketLineWidth / 2;
        if (end != y)
            GetGraphicsContext().EGC_VerticalLine(OFIX(x) + (at_left ? half : -half), OFIX(y) + half, end);
    }

private:
    SAVEPEN pen_;
    const CellPass& cell_;
    RepeatWidths widths_;
};

void draw_ending_start(const CellPass& cell, const MeasureRepeats& repeats, const SEPARATES_LINE& own) {
    const RepeatEndingStart& ending = *repeats.ending;
    const auto text = own_place<SEPARATES_RepeatEndingText>(cell, ending.repFlags, repeats.endingMeasure);
    const Bracket bracket(cell, repeats.widths);
    const OVPU y = bracket.height(ending.openVert + own.end_vert());
    const OVPU left = bracket.left(ending.startHorz + own.start_horz());
    const OVPU right = bracket.right(ending.openHorz + own.end_horz());
    const OVPU hook_end = bracket.height(ending.startVert + own.start_vert()) - uRepeatBracketHookLen;
    bracket.line(left, repeats.goesOn ? std::max(right, cell.right) : right, y);
    bracket.hook(left, y, hook_end, true);
    if (uRepeatBracketEndHookLen != 0 && !repeats.goesOn)
        bracket.hook(right, y, bracket.height(ending.closeVert + text.hook_vert()) - uRepeatBracketEndHookLen,
                     false);

    const SAVEFONT font;
    setfont(kFontEndings);
    GetGraphicsContext().EGC_StringOVPU(
        RepeatEndingStart::GetEndingText(repeats.endingMeasure),
        left + cell.stretched(OVPU(ending.textHorz + text.horz()) + uRepeatBracketTextHPos - kNewTextOffset),
        hook_end + OVPU(ending.textVert + text.vert()) + uRepeatBracketTextVPos - kNewTextOffset);
}

void DrawFrontEndingBracket(const CellPass& cell, const MeasureRepeats& repeats) {
    const RepeatEndingStart& ending = *repeats.ending;
    const auto own = own_place<SEPARATES_RepeatEndingLine>(cell, ending.repFlags, repeats.endingMeasure);
    if (own.hidden() || !shows_on(cell, ending.repFlags, ending.staffList)) return;
    if (repeats.endingMeasure == cell.pass.measure && !cell.pass.is_continued()) {
        cell.file(Reported(Repeat_Object(kEndingStartObject, 0, ending.IndividualPositioning()), DLOBJ_ENDING,
                           kObjectRepeat, [&] { draw_ending_start(cell, repeats, own); }));
    } else if (!repeats.closing) {
        const Bracket bracket(cell, repeats.widths);
        bracket.line(bracket.continued(), cell.right, bracket.height(ending.openVert + own.end_vert()));
    }
}

void DrawBackEndingBracket(const CellPass& cell, const MeasureRepeats& repeats) {
    const RepeatBack& closing = *repeats.closing;
    const auto own = own_place<SEPARATES_RepeatBack>(cell, closing.repFlags, cell.pass.lastMeasure);
    if (own.hidden() || !shows_on(cell, closing.repFlags, closing.staffList)) return;
    const Repeat_Object report(kEndingEndObject, 0, closing.IndividualPositioning());
    cell.file(Reported(report, DLOBJ_ENDING, kObjectRepeat, [&] {
        const Bracket bracket(cell, repeats.widths);
        const bool joins = repeats.ending && repeats.endingMeasure < cell.pass.measure;
        const OVPU y = bracket.height(closing.openVert + own.end_vert());
        const OVPU right = bracket.right(closing.hookHorz + own.start_horz());
        bracket.line(joins ? bracket.continued() : bracket.left(closing.openHorz + own.end_horz()), right, y);
        bracket.hook(right, y, bracket.height(closing.hookVert + own.start_vert()) - uRepeatBracketHookLen,
                     false);
    }));
}

// 0 when it jumps nowhere, or playback finds the place.
int target_of(const MeasureRepeats::Text& repeat) {
    const TextRepeatAssign& assignment = repeat.assignment;
    switch (assignment.GetRepeatAction()) {
        case kRepeatToMeasure:
            return assignment.target;
        case kRepeatByMeasures:
            return repeat.measure + assignment.target;
        case kRepeatToText:
            for (int16_t measure = 0, index = 0; TextRepeatAssign::Sweep(measure, index);)
                if (TextRepeatAssign(measure, index).defNum == assignment.target) return measure;
            return 0;
        default:
            return 0;
    }
}

// A number sign stands for the measure that it jumps to.
std::string text_of(const MeasureRepeats::Text& repeat) {
    std::string text = TextRepeatDef::LoadText(repeat.assignment.defNum);
    const size_t sign = find_pound(text, repeat.definition.fontID);
    const int target = target_of(repeat);
    return sign == text.npos || !target ? text : text.replace(sign, 1, std::to_string(target));
}

void draw_text_repeat(const CellPass& cell, const MeasureRepeats::Text& repeat, const RepeatWidths& widths) {
    const TextRepeatAssign& assignment = repeat.assignment;
    const auto own = own_place<SEPARATES_TextRepeat>(cell, assignment.repFlags, repeat.measure, repeat.index);
    if (own.hidden() || !shows_on(cell, assignment.repFlags, assignment.staffList)) return;
    const TextRepeatJustification justification = repeat.definition.GetJustification();
    if (justification == kTextRepeatRight ? cell.pass.is_cut() : cell.pass.is_continued()) return;

    const OVPU right = cell.right + cell.own(widths.back);
    const OVPU x = justification == kTextRepeatRight    ? right
                   : justification == kTextRepeatCentre ? (cell.left + right) / 2
                                                        : cell.left;
    const EPOINT at{x + cell.stretched(OVPU(assignment.horzOffset + own.horz())),
                    cell.top + OVPU(assignment.vertOffset + own.vert())};
    ENCLSPEC enclosure;
    if (repeat.definition.UseEnclosure() &&
        !LoadOther(kTextRepeatEnclosureTag, uint16_t(assignment.defNum), 0, &enclosure))
        enclosure.ResetEnclosure();

    const SAVEFONT font;
    const SAVECOLOR color;
    setfont(repeat.definition.GetOrvenaFont());
    SetOrvenaColorFromItem(ECI_MEASURE_EXPRESSIONS);
    Repeat_Object report(kTextRepeatObject, assignment.defNum, assignment.IndividualPositioning());
    report.item = repeat.index;
    report = Reported(report, DLOBJ_TEXT_REPEAT, kObjectRepeat,
                      [&] { DrawEnclosedText(text_of(repeat), at, HRZALIGN(justification), enclosure); });
    // The cell of a long rest speaks for its first measure alone.
    if (repeat.measure == cell.pass.measure) cell.file(report);
}

void find_texts(int16_t measure, MeasureRepeats& repeats) {
    if (!(MSPEC(measure).flags2 & kHasTextRepeats)) return;
    for (MeasureRepeats::Text text{measure, 0, {}, {}};
         text.assignment.LoadTextRepeatAssign(measure, text.index); ++text.index)
        if (text.definition.LoadTextRepeatDef(text.assignment.defNum)) repeats.texts.push_back(text);
}

}  // namespace

RepeatWidths GetRepeatWidths(const SSYSINFO& system, const MEASUREPASS& pass) {
    RepeatWidths widths;
    if (pass.record.HasForwardRepeatBar())
        widths.front = MeasureLead(system, pass.measure, lead_place(pass)).repeatWidth;
    if (!pass.is_cut() && MSPEC(pass.lastMeasure).HasBackwardRepeatBar())
        widths.back = GetBarWidth(system, {.backward = pass.lastMeasure});
    return widths;
}

MeasureRepeats FindRepeats(const SSYSINFO& system, const MEASUREPASS& pass) {
    MeasureRepeats repeats;
    repeats.widths = GetRepeatWidths(system, pass);
    find_ending(pass, repeats);
    if (RepeatBack closing; !pass.is_cut() && MSPEC::MeasureHasBackRepeatAndEnding(pass.lastMeasure) &&
                            closing.LoadRepeatBack(pass.lastMeasure))
        repeats.closing = closing;
    for (int16_t measure = pass.measure; measure <= pass.lastMeasure; ++measure) find_texts(measure, repeats);
    return repeats;
}

std::optional<OVPU> GetEndingHeight(const CellPass& cell) {
    MeasureRepeats repeats;
    find_ending(cell.pass, repeats);
    if (!repeats.ending || !shows_on(cell, repeats.ending->repFlags, repeats.ending->staffList)) return {};
    return cell.top + uRepeatBracketHeight + OVPU(repeats.ending->openVert);
}

void DrawRepeats(const CellPass& cell, const MeasureRepeats& repeats) {
    if (repeats.ending) DrawFrontEndingBracket(cell, repeats);
    if (repeats.closing) DrawBackEndingBracket(cell, repeats);
    for (const MeasureRepeats::Text& text : repeats.texts) draw_text_repeat(cell, text, repeats.widths);
}
