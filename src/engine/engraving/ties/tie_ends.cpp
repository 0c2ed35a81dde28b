#include "engine/engraving/ties/tie_ends.h"

#include "engine/graphics/contexts/bounds.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/entry_report.h"
#include "engine/score/entries/durations.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int16_t kShiftsStarts = 1, kShiftsEnds = 2;  // TIE_GLOBALS::secondsPlacement

TieSide side_of(TieStyle style) { return style % 2 ? kTieEnds : kTieStarts; }

bool in_force(const TieSetting& tie, TIEPLACEMENT_OPT option, int16_t of_document) {
    const TIEPLACEMENT own = tie.alteration.GetTiePlacementOption(option);
    return own == kTiePlacedAsDocument ? of_document != 0 : own == kTiePlacementOn;
}

// ---- styles

bool has_stem(const ENTREPORT& entry, bool up) {
    return entry.has(kReportHasStem) && bool(entry.entryFlags & kStemUp) == up;
}

// Whether a second put the note on the other side of its stem.
bool is_displaced(TiedNote note) {
    const bool up = note.entry.entryFlags & kStemUp;
    return note.index >= 0 && note.entry.stemOffset != 0 &&
           note.entry.notes[note.index].note.has(up ? kRightOfUpStem : kLeftOfDownStem);
}

TieStyles outer_styles_under(TiedNote start, TiedNote end) {
    const bool stem_at_start = has_stem(start.entry, false) && is_displaced(start);
    const bool stem_at_end = end.entry.is_rest() || (has_stem(end.entry, false) && !is_displaced(end));
    return {stem_at_start ? kStemTieStartUnder : kOuterTieStartUnder,
            stem_at_end ? kStemTieEndUnder : kOuterTieEndUnder};
}

TieStyles outer_styles_over(TiedNote start, TiedNote end) {
    const bool stem_at_start = has_stem(start.entry, true) && !is_displaced(start);
    const bool stem_at_end = end.entry.is_rest() || (has_stem(end.entry, true) && is_displaced(end));
    return {stem_at_start ? kStemTieStartOver : kOuterTieStartOver,
            stem_at_end ? kStemTieEndOver : kOuterTieEndOver};
}

// ---- the point that an end hangs on

// Whether the tie may reach in between the two columns of a chord with seconds.
bool TieCanShiftForSeconds(TiedNote note, TieSide side, bool over) {
    if (note.index < 0 || note.entry.stemOffset == 0) return false;
    if (!(gTieOptions.secondsPlacement & (side == kTieStarts ? kShiftsStarts : kShiftsEnds))) return false;
    const bool in_right_column = is_displaced(note) == bool(note.entry.entryFlags & kStemUp);
    if (in_right_column != (side == kTieEnds)) return false;
    return over ? !note.entry.IsNoteAbove(note.index) : !note.entry.IsNoteBelow(note.index);
}

bool starts_behind_dots(const TieSetting& tie, const ENTREPORT& entry) {
    if (!entry.has(kReportHasDots)) return false;
    return CountDots(entry.duration) == 1
               ? in_force(tie, kTieAfterSingleDot, gTieOptions.afterSingleDot)
               : in_force(tie, kTieAfterMultipleDots, gTieOptions.afterMultipleDots);
}

bool ends_before_accidental(const TieSetting& tie, const ENTREPORT& entry) {
    return entry.has(kReportHasAccidentals) && entry.notes.count() == 1 &&
           in_force(tie, kTieBeforeAccidental, gTieOptions.beforeAccidental);
}

TieContext context_of(const TieSetting& tie, TieStyle style, TiedNote note) {
    switch (style) {
        case kTieStartOver:
        case kTieStartUnder:
            if (starts_behind_dots(tie, note.entry)) return kTieBehindDots;
            return TieCanShiftForSeconds(note, kTieStarts, tie.over) ? kTieRightOfStem : kTieAtEntryRight;
        case kTieEndOver:
        case kTieEndUnder:
            if (ends_before_accidental(tie, note.entry)) return kTieAtAccidental;
            return TieCanShiftForSeconds(note, kTieEnds, tie.over) ? kTieLeftOfStem : kTieAtEntryLeft;
        case kOuterTieStartOver:
        case kOuterTieEndOver:
            return note.index < 0 ? kTieOverEntry : kTieOverNote;
        case kOuterTieStartUnder:
        case kOuterTieEndUnder:
            return note.index < 0 ? kTieUnderEntry : kTieUnderNote;
        case kStemTieStartOver:
            return kTieOverRightOfStem;
        case kStemTieEndOver:
            return kTieOverLeftOfStem;
        case kStemTieStartUnder:
            return kTieUnderRightOfStem;
        case kStemTieEndUnder:
            return kTieUnderLeftOfStem;
    }
    return kTieAtEntryRight;
}

// On the page as it is drawn.
OFIX x_of(TieContext context, const ENTREPORT& entry, const EBOUNDRECT& all, const EBOUNDRECT& head) {
    switch (context) {
        case kTieAtEntryLeft:
            return all.left;
        case kTieLeftOfStem:
        case kTieUnderLeftOfStem:
        case kTieOverLeftOfStem:
            return all.left + entry.stemOffset;
        case kTieRightOfStem:
        case kTieUnderRightOfStem:
        case kTieOverRightOfStem:
            return entry.stemOffset == 0 ? all.right : all.left + entry.stemOffset;
        case kTieUnderNote:
        case kTieOverNote:
        case kTieUnderEntry:
        case kTieOverEntry:
            return head.left + (head.right - head.left) / 2;
        case kTieBehindDots:
            return entry.dotsX;
        case kTieAtAccidental:
            return entry.accidentalsX;
        default:
            return all.right;
    }
}

OVPU unscaled(OFIX on_page, int32_t scale) {
    return to_ovpu(scale ? scaled(on_page, 10000, scale) : on_page);
}

// ---- the user's offsets

// What a context becomes when its tie is flipped; nothing where it doesn't fit the way that the tie went.
std::optional<TieContext> flipped(TieContext context, bool was_over) {
    static constexpr struct {
        TieContext under, over;
    } kPairs[] = {{kTieUnderNote, kTieOverNote},
                  {kTieUnderEntry, kTieOverEntry},
                  {kTieUnderLeftOfStem, kTieOverLeftOfStem},
                  {kTieUnderRightOfStem, kTieOverRightOfStem}};
    for (const auto [under, over] : kPairs) {
        if (context == (was_over ? over : under)) return was_over ? under : over;
        if (context == (was_over ? under : over)) return std::nullopt;
    }
    return context;
}

// An offset fits only the situation in which it was made, or its mirror image.
void GetValidLocalAdjustment(const TieSetting& tie, TieSide side, TieEnd& end) {
    if (!tie.alteration.GetStartEndPointAdjustment(side)) return;
    const uint16_t made = side == kTieStarts ? tie.alteration.startConnection : tie.alteration.endConnection;
    const TieContext context = TieContext(made & kTieContextBits);
    const bool for_over = made & kTieOffsetOfOver, for_under = made & kTieOffsetOfUnder;
    const bool mirrored = for_over != for_under && for_over != tie.over;
    if ((mirrored ? flipped(context, for_over) : context) != end.context) return;
    end.offset = tie.alteration.GetStartEndPoint(side);
    if (mirrored) end.offset.y = saturated<int16_t>(-end.offset.y);
    end.altered = true;
}

}  // namespace

TiedNote TiedNote::at_height(const ENTREPORT& entry, OVPU y) {
    for (int16_t i = 0; !entry.is_rest() && i < entry.notes.count(); ++i)
        if (entry.GetHVal(i) == y) return {entry, i};
    return {entry, -1};
}

TieStyles ResolveTieContext(const TieSetting& tie, TiedNote start, TiedNote end) {
    const bool outer = in_force(tie, kTieOuterPlacement, gTieOptions.useOuterPlacement);
    if (tie.over) {
        const bool highest = start.entry.IsHighNote(start.index) &&
                             (end.entry.is_rest() || end.entry.IsHigherThanHighNote(tie.y));
        return outer && highest ? outer_styles_over(start, end) : TieStyles{kTieStartOver, kTieEndOver};
    }
    const bool lowest =
        start.entry.IsLowNote(start.index) && (end.entry.is_rest() || end.entry.IsLowerThanLowNote(tie.y));
    return outer && lowest ? outer_styles_under(start, end) : TieStyles{kTieStartUnder, kTieEndUnder};
}

std::optional<TieEnd> TieEndAtNote(const TieSetting& tie, TieStyle style, TiedNote note) {
    const ENTREPORT& entry = note.entry;
    const EBOUNDRECT& all = IsEmpty(entry.bounds) ? entry.stem : entry.bounds;
    if (IsEmpty(all)) return std::nullopt;
    const bool has_head = note.index >= 0 && !IsEmpty(entry.notes[note.index].bounds);
    const EBOUNDRECT& head = has_head ? entry.notes[note.index].bounds : all;
    const TieSide side = side_of(style);

    TieEnd end{.anchor = {0, tie.y},
               .offset = gTieOptions.connectStyles[style],
               .context = context_of(tie, style, note)};
    end.anchor.x = unscaled(x_of(end.context, entry, all, head), tie.aspect.horizontal);
    if (style >= kOuterTieStartOver)
        end.anchor.y = unscaled(tie.over ? head.top : head.bottom, tie.aspect.vertical);
    if (style < kOuterTieStartOver || style >= kStemTieStartOver)
        end.anchor.x += OVPU(tie.strokeWidth / (side == kTieStarts ? 4 : -4));

    GetValidLocalAdjustment(tie, side, end);
    if (tie.aspect.vertical)
        end.offset.x = saturated<int16_t>(scaled(end.offset.x, tie.aspect.horizontal, tie.aspect.vertical));
    return end;
}

TieEnd TieEndAtBreak(const TieSetting& tie, TieStyle style, OVPU x) {
    const TieSide side = side_of(style);
    const int16_t gap = side == kTieStarts ? gTieOptions.sysBreakLeftAdjust : gTieOptions.sysBreakRightAdjust;
    TieEnd end{.anchor = {x, tie.y},
               .offset = {gap, gTieOptions.connectStyles[style].y},
               .context = side == kTieStarts ? kTieAtSystemStart : kTieAtSystemEnd};
    GetValidLocalAdjustment(tie, side, end);
    return end;
}
