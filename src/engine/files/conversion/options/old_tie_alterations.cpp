#include <algorithm>
#include <vector>

#include "engine/engraving/part_listener.h"
#include "engine/engraving/ties/tie_direction.h"
#include "engine/files/conversion/options/curve_steps.h"
#include "engine/files/conversion/options/tie_options.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/layout/passes/drawing.h"
#include "engine/records/entry_flags.h"
#include "engine/records/rounding.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/tie_alterations.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/pages/pages.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/utility/scoped_value.h"

// Ties that were changed by hand.

// ---- Their records: one for each note, and its height in another one

namespace {

struct OldTieAlteration {
    int16_t note, start_horz, end_horz;
    int16_t height;  // of the control points
    uint16_t flags;
};
struct OldTieRise {
    int16_t note, rise, reserved[3];
};

void convert_records(int16_t tag, int16_t rise_tag) {
    std::vector<eDetailKey> entries;
    for (eDetailKey key; key.SweepDetails(tag); key.inci = kAfterLastInci) entries.push_back(key);
    for (const eDetailKey& key : entries) {
        OldTieAlteration old[kMostNotes];
        OldTieRise rises[kMostNotes];
        const int count = LoadDetailsBlock(tag, key.cmper1, key.cmper2, 0, kMostNotes, old);
        const std::span risen(
            rises, size_t(LoadDetailsBlock(rise_tag, key.cmper1, key.cmper2, 0, kMostNotes, rises)));
        TIESPEC converted[kMostNotes];
        for (int i = 0; i < count; ++i) {
            TIESPEC& tie = converted[i];
            tie.noteID = old[i].note;
            tie.startHorz = old[i].start_horz;
            tie.endHorz = old[i].end_horz;
            tie.flags = old[i].flags;
            const auto rise = std::ranges::find(risen, tie.noteID, &OldTieRise::note);
            if (rise != risen.end()) tie.startVert = tie.endVert = rise->rise;
            tie.control1.height = tie.control2.height = old[i].height;
        }
        constexpr int kRecords = sizeof(TIESPEC) / kDetailSize;
        SaveAllDetails(tag, key.cmper1, key.cmper2, converted, count * kRecords);
    }
    SweepDeleteDetails(rise_tag);
}

}  // namespace

void Convert380_TIEALTERS_TO_TIESPEC(Conversion&) {
    convert_records(kTieStartTag, 1090);
    convert_records(kTieEndTag, 1089);
}

// ---- What they say, once all else of the music is in today's form

namespace {

// Where each entry stands whose ties were changed, in the order of the staves.
struct PlacedEntry {
    int16_t staff, measure;
    int32_t entry;
};

std::vector<PlacedEntry> find_altered_entries() {
    std::vector<int32_t> altered;
    for (const int16_t tag : {kTieStartTag, kTieEndTag})
        for (eDetailKey key; key.SweepEntryDetails(tag); key.inci = kAfterLastInci)
            altered.push_back(key.GetEntryNumber());
    std::ranges::sort(altered);

    std::vector<PlacedEntry> found;
    if (altered.empty()) return found;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        STAFFSPEC_BASE record;
        if (!record.LoadStaffSpecBase(staff) || record.GetIUTrackType() != kStaffTrack) continue;
        for (const uint16_t frame : GFHOLD(staff, measure).frames) {
            FRAMESPEC stretch;
            for (int16_t inci = 0; frame && stretch.LoadFrameSpec(frame, inci); ++inci) {
                if (stretch.is_start_offset()) continue;
                for (EntryWalk walk(stretch.firstEntry, stretch.lastEntry); walk.next();)
                    if (std::ranges::binary_search(altered, walk.entry.entnum))
                        found.push_back({staff, measure, walk.entry.entnum});
            }
        }
    }
    return found;
}

// Offsets counted from where the entry's tie stood; now they are added to the point that it hangs on.
void convert_end(uint16_t& connection, int16_t& horz, int16_t& vert, TieContext context, TIEDIR direction) {
    if (horz == 0 && vert == 0) {
        set_bits(connection, kTieOffsetOn, false);
        return;
    }
    const int end = context == kTieAtEntryLeft;
    const ETOFFSET& style = gTieOptions.connectStyles[direction == kTieGoesOver ? end : end + 2];
    connection = uint16_t((connection & ~(kTieContextBits | kTieOffsetOfUnder | kTieOffsetOfOver)) | context |
                          kTieOffsetOn);
    if (direction != kTieGoesAutomatic)
        connection |= direction == kTieGoesOver ? kTieOffsetOfOver : kTieOffsetOfUnder;
    horz = saturated<int16_t>(horz + style.x);
    vert = saturated<int16_t>(vert + style.y);
}

void convert_controls(TIESPEC& tie, const TIE_GLOBALS_37& old, TieSide side) {
    const int height = tie.control1.height;
    set_bits(tie.controlFlags, kTieControlsOn, height != 0);
    set_bits(tie.controlFlags, kTieInsetsInOvpu, height != 0 && gTieConversionType == kTiesKeepTheirForm);
    const auto control = [&](int inset, int more) {
        return TIESPEC::Control{saturated<int16_t>(inset), saturated<int16_t>(height + old.height + more)};
    };
    constexpr int kQuarterOfTie = 512;  // in 1/2048
    if (height == 0) {
        tie.control1 = tie.control2 = {};
    } else if (gTieConversionType == kTiesFollowLength) {
        tie.control1 = tie.control2 = control(kQuarterOfTie, 0);
    } else if (side == kTieEnds) {
        tie.control1 = control(old.systemStartInset - old.startHorz, old.startHeight);
        tie.control2 = control(old.systemStartInset + old.endHorz, old.endHeight);
    } else {
        tie.control1 = control(old.startInset - old.startHorz, old.startHeight);
        tie.control2 = control(old.endHorz - old.endInset, old.endHeight);
    }
}

void convert_placement(TIESPEC& tie, bool moved) {
    constexpr struct {
        TIEPLACEMENT_OPT option;
        TIEPLACEMENT when_moved;
    } kOptions[] = {
        {kTieOuterPlacement, kTiePlacementOff},   {kTieAfterSingleDot, kTiePlacementOn},
        {kTieAfterMultipleDots, kTiePlacementOn}, {kTieSecondsPlacement, kTiePlacementOff},
        {kTieBeforeAccidental, kTiePlacementOff},
    };
    for (const auto& [option, when_moved] : kOptions)
        tie.SetTiePlacementOption(option, moved ? when_moved : kTiePlacedAsDocument);
}

void ConvertTieAlteration37(TIESPEC& tie, TIEDIR direction, const TIE_GLOBALS_37& old, const ENTREPORT& entry,
                            TieSide side) {
    const bool moved = tie.HasAdditivePlacement();
    convert_controls(tie, old, side);
    convert_end(tie.startConnection, tie.startHorz, tie.startVert,
                CountDots(entry.duration) ? kTieBehindDots : kTieAtEntryRight, direction);
    convert_end(tie.endConnection, tie.endHorz, tie.endVert, kTieAtEntryLeft, direction);
    convert_placement(tie, moved);
}

void convert_ties_of(const ENTREPORT& entry, const TIE_GLOBALS_37& old) {
    for (int16_t i = 0; i < entry.notes.count(); ++i) {
        const ENOTE& note = entry.notes[i].note;
        if (!note.has(kTieStart | kTieEnd)) continue;
        // Of a note between two ties only the one that starts there was changed.
        const TieSide side = note.has(kTieStart) ? kTieStarts : kTieEnds;
        TIESPEC tie;
        if (!tie.LoadTIESPEC(entry.entnum, int16_t(note.id()), side)) continue;
        const TieChordRules rules =
            side == kTieStarts ? TieChordRules{kTiesSplitByNotes, false} : TieChordRules::of_document();
        const TIEDIR direction = tie.HasAdditivePlacement()
                                     ? ResolveTieDirection(i, side, entry, &entry, tie, rules)
                                     : kTieGoesAutomatic;
        ConvertTieAlteration37(tie, direction, old, entry, side);
        tie.SaveTIESPEC(entry.entnum, int16_t(note.id()), side);
    }
}

// ---- Ties that a system's end cuts: their offsets belong to that place

struct TiesAtSystemEnds : PartListener {
    void tie(const DrawnTie& tie) override {
        if (!tie.arrives && tie.end.context == kTieAtSystemEnd) found.push_back({tie.entry, tie.note});
    }
    struct Note {
        int32_t entry;
        int16_t id;
    };
    std::vector<Note> found;
};

std::vector<TiesAtSystemEnds::Note> find_ties_at_system_ends() {
    TiesAtSystemEnds ties;
    const StValue listening(gPartListener, static_cast<PartListener*>(&ties));
    for (int16_t number = 1; number <= CountPages(); ++number) {
        EPage page;
        page.SetPageNum(number);
        DrawPage(page, kScoreStaves, nullptr, true);
    }
    return ties.found;
}

void mark_tie_at_system_end(int32_t number, int16_t note) {
    TIESPEC tie;
    if (tie.LoadTIESPEC(number, note, kTieStarts))
        tie.endConnection = uint16_t((tie.endConnection & ~kTieContextBits) | kTieAtSystemEnd | kTieOffsetOn);
    tie.SaveTIESPEC(number, note, kTieStarts);
    HENTRY entry(number);
    entry.flags |= kHasDotOrTieAlterations;
    entry.SaveEntry();
}

}  // namespace

void Convert380_Ties(Conversion& document) {
    const StUnpackedOptions options;
    platform::Canvas no_ink;
    const PaintScope paint(no_ink, 100);
    const MeasureScope measuring;
    {
        EPage no_page;
        const StCurrentEPage current(no_page);
        ENTREPORT report;
        for (const auto& [staff, measure, entry] : find_altered_entries())
            if (GetOrCalcEntryReport(staff, measure, entry, report))
                convert_ties_of(report, document.old_tie_options);
    }
    for (const auto& [entry, note] : find_ties_at_system_ends()) mark_tie_at_system_end(entry, note);
}
