#include "engine/engraving/ties/ties.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/engraving/part_listener.h"
#include "engine/engraving/ties/tie_curves.h"
#include "engine/engraving/ties/tie_direction.h"
#include "engine/engraving/ties/tie_ends.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/display_list.h"
#include "engine/graphics/display/object_marks.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/asks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page_tables.h"
#include "engine/score/pages/separations.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

namespace {

const IMTRACKER* cell_of(const TIEINFO& tie, int measure) {
    const IMTREPORT* report = GetIMTReport(FindSysIMT(tie.system, tie.staff, int16_t(measure), nullptr));
    return report ? &report->cell : nullptr;
}

// ---- the entry at the other end

// The first entry of the next measure, or the last one of the measure before; the first voice goes before the
// second. A measure that isn't on the page is measured.
std::optional<ENTREPORT> entry_across_barline(const TIEINFO& tie) {
    const bool before = tie.reach == kTieFromSystemStart;
    const int16_t measure = int16_t(before ? tie.measure - 1 : tie.measure + 1);
    std::optional<ENTREPORT> found;
    if (measure < 1) return found;
    const EntryWalkFilter filter{.staff = tie.staff,
                                 .firstMeasure = measure,
                                 .lastMeasure = measure,
                                 .layer = tie.layer,
                                 .voice = 0,
                                 .includeHidden = true};
    IterateEntryReports(filter, [&](const WalkedEntry& walked) {
        if (!(walked.report.entryFlags & kGraceNote)) found = walked.report;
        return before || !found;
    });
    return found;
}

// Stands in for the note that a tie into an empty measure would end on.
ENTREPORT shrunk_to_start_of(const IMTRACKER& cell, ENTREPORT entry) {
    const OFIX x = scaled(OFIX(cell.x + cell.IMTOduToOvpu(0, false)), cell.systemScale, 10000);
    entry.bounds.left = entry.bounds.right = x;
    for (NOTEREPORT& note : entry.notes) note.bounds.left = note.bounds.right = x;
    entry.stemOffset = 0;
    entry.accidentalsX = to_ovpu(x);
    return entry;
}

// ---- edges and gaps

// Where the piece at a system's start begins.
OVPU start_of_piece(const TIEINFO& tie, const IMTRACKER& cell, const TIESPEC& alteration,
                    const ENTREPORT& entry) {
    if (!(alteration.flags & kTieOldPlacement)) return cell.x - OVPU(DefMusSepar.frontTie);
    const OVPU stem = cell.PageToCell({to_ovpu(entry.bounds.left) + entry.stemOffset, 0}).x;
    return stem - OVPU(tie.strokeWidth / 2) - OVPU(GetFrontMusicSepar(DefMusSepar, tie.measure));
}

// What a tie leaves open around the signatures at the front of a cell.
std::optional<ERECT> gap_before(const IMTRACKER& cell, const TIESPEC& alteration) {
    const auto breaks = [](TIEBREAK own, int16_t of_document) {
        return own == kTieBreakAsDocument ? of_document != 0 : own == kTieBreaks;
    };
    const TIE_GLOBALS& options = gTieOptions;
    std::optional<ERECT> gap;
    ERECT sign;
    if (breaks(alteration.GetTieBreakForKeySig(), options.breakForKeySigs) && cell.GetKeySigRect(sign)) {
        gap = {sign.left - OVPU(options.keySigLeftOffset), sign.top,
               sign.right + OVPU(options.keySigRightOffset), sign.bottom};
    }
    if (breaks(alteration.GetTieBreakForTimeSig(), options.breakForTimeSigs) && cell.GetTimeSigRect(sign)) {
        sign.left -= OVPU(options.timeSigLeftOffset), sign.right += OVPU(options.timeSigRightOffset);
        gap = !gap ? sign
                   : ERECT{gap->left, std::max(gap->top, sign.top), sign.right,
                           std::min(gap->bottom, sign.bottom)};
    }
    return gap;
}

// ---- drawing

struct LaidTie {
    const TIEINFO& tie;
    const TieSetting& setting;
    TieEnd start, end;
    int32_t endEntry;  // 0 for the piece at a system's start
    std::optional<ERECT> gap;
};

void tell_listener(const LaidTie& laid, const TieCurve& curve) {
    const auto told = [](const TieEnd& end) { return DrawnTie::End{end.offset, end.context, end.altered}; };
    const TieSide side = laid.tie.reach == kTieFromSystemStart ? kTieEnds : kTieStarts;
    const bool altered = TIESPEC().LoadTIESPEC(laid.tie.entry, int16_t(laid.tie.note.id()), side);
    gPartListener->tie({.entry = laid.tie.entry,
                        .note = int16_t(laid.tie.note.id()),
                        .arrives = laid.tie.reach == kTieFromSystemStart,
                        .curve = curve.points,
                        .controls = {curve.controls[0], curve.controls[1]},
                        .start = told(laid.start),
                        .end = told(laid.end),
                        .over = laid.setting.over,
                        .directionChosen = laid.setting.alteration.GetTieDirection() != kTieGoesAutomatic,
                        .layer = laid.tie.layer,
                        .altered = altered});
}

// Answers its report.
Tie_Object draw(const LaidTie& laid) {
    const TIEINFO& tie = laid.tie;
    const TIESPEC& alteration = laid.setting.alteration;
    const bool arrives = tie.reach == kTieFromSystemStart;
    const OVPU height = (arrives ? laid.end : laid.start).anchor.y;
    const auto place = [&](const TieEnd& end) {
        return EPOINT{end.anchor.x + OVPU(end.offset.x), height + OVPU(end.offset.y)};
    };
    EPOINT left = place(laid.start), right = place(laid.end);
    const bool backwards = !arrives && right.x < left.x;
    if (backwards) std::swap(left, right);

    TieCurve curve = CreateTieCP(left, right, laid.setting.over, alteration, arrives);
    if (!(alteration.flags & kTieOldPlacement))
        DoSpecialTiePositioning(curve.points, tie.topLine, STAFFSPEC(tie.staff, tie.measure, 0));

    Tie_Object report;
    report.curve = curve.points;
    report.start = {tie.staff, tie.entry, int16_t(tie.note.id())};
    report.end = {tie.staff, laid.endEntry, 0};
    report.arrives = arrives;

    const ESCALING scaling;
    GState::CurGState.SetOrvenaScaling(laid.setting.aspect.horizontal, laid.setting.aspect.vertical, false);
    {
        const OBJECT_MARKER_ADDER mark(DLOBJ_TIE);
        const SAVECOLOR color;
        SetOrvenaColorFromItem(ECOLOR_ITEM(ECI_LAYER_1 + tie.layer));
        report.bounds = DrawTie(curve.points, laid.gap);
        report.objectID = mark.id();
    }

    if (backwards) {
        std::swap(curve.points.start, curve.points.end);
        std::swap(curve.points.control1, curve.points.control2);
    }
    if (gPartListener) tell_listener(laid, curve);
    return report;
}

}  // namespace

void LogTieEntryReport(const ENTREPORT& report) {
    if (gTieList && gTieList->GetLogEntryReports()) gTieList->LogTieEntryReport(report);
}

void TIELIST::Draw() {
    const StTieList none(nullptr);          // measuring the neighbours must not add to this list
    std::vector<DISPLIST::Adoption> drawn;  // each belongs to the layer that it starts in
    for (const TIEINFO& tie : ties_)
        if (const uint32_t object = DrawLoggedTie(tie))
            drawn.push_back({object, tie.staff, tie.measure, tie.layer});
    if (DISPLIST* list = DISPLIST::recording(); list && !is_alone_) list->MoveObjectsIntoParentObjects(drawn);
}

const ENTREPORT* TIELIST::find_entry(const TIEINFO& tie, int32_t entry) const {
    if (is_alone_) {
        const auto logged = std::ranges::find(entries_, entry, &ENTREPORT::entnum);
        return logged == entries_.end() ? nullptr : &*logged;
    }
    IMTREPORT* cell = GetIMTReport(FindSysIMT(tie.system, tie.staff, tie.measure, nullptr));
    return cell ? cell->FindEntry(entry) : nullptr;
}

uint32_t TIELIST::DrawLoggedTie(TIEINFO tie) {
    const ENTREPORT* entry = find_entry(tie, tie.entry);
    const IMTRACKER* cell = cell_of(tie, tie.measure);
    if (!entry || entry->is_rest() || (!cell && !is_alone_)) return 0;
    const IMTRACKER* next_cell = is_alone_ ? nullptr : cell_of(tie, tie.measure + 1);
    if (tie.reach == kTieToNextMeasure && !next_cell) tie.reach = kTieToSystemEnd;

    std::optional<ENTREPORT> across;
    if (tie.reach != kTieWithinFrame && !is_alone_) across = entry_across_barline(tie);
    if (tie.reach == kTieToNextMeasure && !across) across = shrunk_to_start_of(*next_cell, *entry);
    const ENTREPORT* other = tie.reach == kTieWithinFrame ? find_entry(tie, tie.endEntry)
                             : across                     ? &*across
                                                          : nullptr;
    const bool whole = tie.reach == kTieWithinFrame || tie.reach == kTieToNextMeasure;
    if (whole && !other) return 0;

    const TieSide side = tie.reach == kTieFromSystemStart ? kTieEnds : kTieStarts;
    TIESPEC alteration;
    if (tie.mayBeAltered) alteration.LoadTIESPEC(tie.entry, int16_t(tie.note.id()), side);
    const bool over = ResolveTieDirection(tie.noteIndex, side, *entry, other, alteration) == kTieGoesOver;
    const TieSetting setting{alteration, is_alone_ ? alone_.aspect : cell->GetStaffAspect(), tie.y,
                             tie.strokeWidth, over};

    const TiedNote here{*entry, tie.noteIndex};
    const TiedNote there = whole ? TiedNote::at_height(*other, tie.y) : here;
    const TieStyles styles = ResolveTieContext(setting, here, there);
    const auto left_edge = [&] {
        return is_alone_ ? alone_.start : start_of_piece(tie, *cell, alteration, *entry);
    };
    const auto right_edge = [&] { return is_alone_ ? alone_.start + alone_.width : cell->x + cell->width; };
    const std::optional<TieEnd> start = side == kTieEnds ? TieEndAtBreak(setting, styles.start, left_edge())
                                                         : TieEndAtNote(setting, styles.start, here);
    const std::optional<TieEnd> end = tie.reach == kTieToSystemEnd
                                          ? TieEndAtBreak(setting, styles.end, right_edge())
                                          : TieEndAtNote(setting, styles.end, there);
    if (!start || !end) return 0;

    const Tie_Object report =
        draw({tie, setting, *start, *end, side == kTieEnds ? 0 : there.entry.entnum,
              tie.reach == kTieToNextMeasure ? gap_before(*next_cell, alteration) : std::nullopt});
    if (cell) GetMultiPointTable().AddItem(report);
    return report.objectID;
}
