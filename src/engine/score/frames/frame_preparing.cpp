#include "engine/records/far_limits.h"
#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"

// What entries need before they are laid out and drawn: clefs, heights, fonts, and what of them shows.

namespace {

template <class Do>
void for_entries(LTGRAF& frame, ODU from, ODU to, Do act) {
    for (int16_t i = 0; i < frame.CountEntries() && frame.entry(i)->is_valid(); ++i) {
        TENTRY& entry = *frame.entry(i);
        if (entry.elldur >= from && entry.elldur <= to) act(entry);
    }
}

// The same with the staff definition that holds at each entry.
template <class Do>
void for_entries(LTGRAF& frame, int16_t measure, const STAFFSPEC& definition, ODU from, ODU to, Do act) {
    STAFFSPEC there = definition;
    for_entries(frame, from, to, [&](TENTRY& entry) {
        there.ReloadStaffSpec(measure, entry.elldur);
        act(entry, there);
    });
}

void hide(TENTRY& entry) {
    set_bits(entry.visibility, kHidesEntry, false);
    if (GetShowHiddenEntries()) entry.visibility |= kShownShaded;
}

void set_clef_elements(TENTRY& entry, const STAFFSPEC& definition, OVPU base) {
    entry.SetClefMidLine(definition.CalcMidLine(entry.clef));
    entry.SetStemReversalLine(within_limits(definition.GetHarmonicMidLine(base)));
}

// Which words of the staff definition say what entries draw.
void set_drawing(TENTRY& entry, const STAFFSPEC& definition) {
    const std::pair<EntryDrawing, bool> kSwitches[] = {
        {kDrawsBeams, definition.has(kStaffShowsBeams)},
        {kDrawsTies, definition.has(kStaffShowsTies)},
        {kDrawsDots, definition.has(kStaffShowsDots)},
        {kDrawsTuplets, definition.has(kStaffShowsTuplets)},
        {kStemsFromStaff, definition.has(kStemsStartAtStaff)},
        {kFixedStemEnds, definition.has(kStemsUseEndOffsets)},
        {kDrawsFlatBeam, definition.has(kStemsUseEndOffsets) || definition.has(kStaffFlatBeams)},
        {kFixedStemStarts, definition.has(kStemsUseStartOffsets)},
        {kDrawsChords, !definition.has(kStaffHidesChords)},
        {kDrawsLyrics, !definition.has(kStaffHidesLyrics)},
        {kDrawsFretboards, !definition.has(kStaffHidesFretboards)},
        {kColorsNotes, definition.has(kStaffColorsNotes)},
        {kDrawsLater, false},
    };
    for (const auto& [flag, on] : kSwitches) set_bits(entry.drawFlags, flag, on);
    // The target of a bend that is hidden has no stem either.
    if (!(entry.drawFlags & kIsBendTarget))
        set_bits(entry.drawFlags, kDrawsStems, definition.has(kStaffShowsStems));
    entry.SetForceStemUp(definition.GetStemDirection() == kStemsAlwaysUp);
    entry.SetForceStemDown(definition.GetStemDirection() == kStemsAlwaysDown);
}

void set_heights(TENTRY& entry, uint16_t list, int16_t system, int16_t staff, int16_t measure,
                 const STAFFSPEC& definition, const EKeySig& key, OVPU base) {
    entry.staffBase = base;
    entry.lineSpacing = definition.GetLineSpacingOFIX();
    for (int16_t i = 0; i == 0 || i < entry.numNotes; ++i) {
        int32_t location = 0;
        entry.noteOffsets[i] =
            entry.adjhval(list, system, staff, measure, i, base, definition, key, &location) - base;
        entry.SetStaffLocation(i, location);
    }
    entry.staffTop = definition.GetStaffTopOFIX(base, 100);
    entry.staffBottom = definition.GetStaffBottomOFIX(base, 100);
    entry.stemHorzOffsetUp = within_limits(OFIX(definition.stemHorzOffsetUp));
    entry.stemHorzOffsetDown = within_limits(OFIX(definition.stemHorzOffsetDown));
    entry.stemStartOffsetUp = within_limits(OFIX(definition.stemStartOffsetUp));
    entry.stemStartOffsetDown = within_limits(OFIX(definition.stemStartOffsetDown));
    entry.stemEndOffsetUp = within_limits(OFIX(definition.stemEndOffsetUp));
    entry.stemEndOffsetDown = within_limits(OFIX(definition.stemEndOffsetDown));
}

// The note that a guitar bend leads to is heard, not played.
void show_bend_target(TENTRY& entry) {
    if (!(GuitarBendUseParens || GuitarBendHideBendTo) || !(entry.flags2 & kHasSmartShapes)) return;
    const GuitarBend bend = FindGuitarBendTo(entry.entnum);
    if (bend == kNoBend) return;
    set_bits(entry.drawFlags, kIsBendTarget, false);
    if (bend == kBendUp && GuitarBendHideBendTo) {
        for (TabNoteInfo& note : entry.tabNoteInfo) note.hidden = true;
        set_bits(entry.drawFlags, kDrawsStems, false);
        entry.drawFlags |= kIsBendTarget;
    } else if (bend == kBendDown && GuitarBendUseParens && entry.numNotes == 1) {
        entry.tabNoteInfo[0].inParentheses = true;
    }
}

void prepare(TENTRY& entry, uint16_t list, int16_t system, int16_t staff, int16_t measure,
             const STAFFSPEC& definition, const EKeySig& key, OVPU base) {
    set_heights(entry, list, system, staff, measure, definition, key, base);
    if (entry.is_rest() ? !definition.has(kStaffShowsRests)
                        : !definition.has(kStaffShowsTies) && entry.numNotes &&
                              IsOnlyTiedTo({entry.notes, size_t(entry.numNotes)}))
        hide(entry);
    set_drawing(entry, definition);
}

}  // namespace

void TENTRY::SetStaffLocation(int16_t index, int32_t location) {
    staffLocations = (staffLocations & ~(3u << 2 * index)) | uint32_t(location & 3) << 2 * index;
}
void TENTRY::SetForceStemUp(bool on) {
    set_bits(drawFlags, kForceStemUp, on);
    if (on) set_bits(drawFlags, kForceStemDown, false);
}
void TENTRY::SetForceStemDown(bool on) {
    set_bits(drawFlags, kForceStemDown, on);
    if (on) set_bits(drawFlags, kForceStemUp, false);
}
bool TENTRY::allcross() const {
    if (!doCROSSOVER || !numNotes) return false;
    for (int i = 0; i < numNotes; ++i)
        if (!notes[i].has(kCrossStaffNote)) return false;
    return true;
}

void LTGRAF::InitClefs(int16_t clef, ODU from, ODU to) {
    for_entries(*this, from, to, [&](TENTRY& entry) { entry.clef = clef; });
}
void LTGRAF::InitClefsFromClefList(uint16_t list, ODU from, ODU to) {
    CLEFENUM change;
    for (int16_t i = 0; CountEntries() && LoadOther(kClefListTag, list, i, &change); ++i)
        for_entries(*this, from, to, [&](TENTRY& entry) {
            if (entry.elldur >= ODU(change.position)) entry.clef = change.clef;
        });
}

void LTGRAF::SetupNoteheadFont(const ORVENAFONT& font, ODU from, ODU to) {
    for_entries(*this, from, to, [&](TENTRY& entry) { entry.noteheadFont = font; });
}
void LTGRAF::SetupNoteheadFont(const STAFFSPEC& definition, ODU from, ODU to) {
    SetupNoteheadFont(definition.GetNoteheadFont(), from, to);
}
void LTGRAF::SetupShapeNotes(ODU from, ODU to) {
    for_entries(*this, from, to, [](TENTRY& entry) { entry.noteheadMode = kShapeNotes; });
}

void LTGRAF::ShowEntries(uint16_t shown, ODU from, ODU to) {
    for_entries(*this, from, to, [&](TENTRY& entry) { entry.visibility |= shown; });
}
void LTGRAF::HideEntries(uint16_t shown, ODU from, ODU to) {
    for_entries(*this, from, to, [&](TENTRY& entry) { set_bits(entry.visibility, shown, false); });
}
void LTGRAF::HideIgnoredEntries(ODU from, ODU to) {
    for_entries(*this, from, to, [](TENTRY& entry) {
        if (entry.flags & kIgnoredEntry) hide(entry);
    });
}
void LTGRAF::IgnoreMeasureSplit(OVPU from, OVPU to, bool last_piece) {
    for_entries(*this, ODU::min(), ODU::max(), [&](TENTRY& entry) {
        if (entry.hpos >= from && (last_piece || entry.hpos < to)) return;
        entry.visibility = uint16_t((entry.visibility | kLeavesNoReport) & ~(kShowsAll | kShownShaded));
    });
}

void LTGRAF::SetupStaffClefElements(int16_t measure, const STAFFSPEC& definition, OVPU base, ODU from,
                                    ODU to) {
    for_entries(*this, measure, definition, from, to,
                [&](TENTRY& entry, const STAFFSPEC& there) { set_clef_elements(entry, there, base); });
}
void LTGRAF::PrepareHval(uint16_t list, int16_t system, int16_t staff, int16_t measure,
                         const STAFFSPEC& definition, const EKeySig& key, OVPU base, ODU from, ODU to) {
    for_entries(*this, measure, definition, from, to, [&](TENTRY& entry, const STAFFSPEC& there) {
        prepare(entry, list, system, staff, measure, there, key, base);
    });
}
void LTGRAF::SetupStaffClefHval(uint16_t list, int16_t system, int16_t staff, int16_t measure,
                                const STAFFSPEC& definition, const EKeySig& key, OVPU base, ODU from,
                                ODU to) {
    for_entries(*this, measure, definition, from, to, [&](TENTRY& entry, const STAFFSPEC& there) {
        set_clef_elements(entry, there, base);
        prepare(entry, list, system, staff, measure, there, key, base);
    });
}

void LTGRAF::SetupTablature(const STAFFSPEC& definition, const EKeySig& key, int16_t measure, ODU from,
                            ODU to) {
    KCFretInst instrument;
    uint16_t loaded = 0;
    for_entries(*this, measure, definition, from, to, [&](TENTRY& entry, const STAFFSPEC& there) {
        if (const uint16_t number = uint16_t(there.fretInstrument); number != loaded)
            instrument.LoadFretInst(loaded = number);
        entry.AllocTabNoteInfo();
        entry.noteheadMode = kTablature;
        entry.noteheadFont = there.GetOrvenaFont().size ? there.GetOrvenaFont() : OrvenaFonts[kFontTablature];
        entry.tabOffset = OFIX(there.tabOffset);
        entry.tabLetters = there.has(kTabShowsLetters);
        entry.tabErasesLines = there.has(kTabErasesLines);
        for (ENOTE& note : entry.notes) note.set(kLeftOfDownStem | kRightOfUpStem, false);
        instrument.PlaceEntry(entry, key, int16_t(there.tab_default_fret()), false,
                              int16_t(there.tab_capo()));
        show_bend_target(entry);
    });
}

void LTGRAF::ApplyLayerAttributes(int16_t staff, int16_t measure, int16_t layer, ODU from, ODU to,
                                  const STAFFSPEC& definition, const GFHOLD& cell,
                                  const LayerAttributesList& attributes, const EKeySig& key, bool force) {
    if (!CountEntries() || layer < 0 || layer >= kLayers) return;
    const LAYERATTS& own = attributes[layer];
    if (!own.has(kLayerFixesStems) && !own.has(kLayerFixesRests)) return;
    if (own.has(kLayerOnlyWithOthers) &&
        (CountVisibleLayers(layer, cell, attributes) <= 1 || (own.has(kLayerOnlyWhenForced) && !force)))
        return;

    for_entries(*this, measure, definition, from, to, [&](TENTRY& entry, const STAFFSPEC& there) {
        if (own.has(kLayerFixesStems)) {
            if (!(entry.flags & kStemFrozen)) {
                entry.flags |= kStemFrozen;
                set_bits(entry.flags, kStemUp, own.has(kLayerStemsUp));
            }
            if (own.has(kLayerTiesFollowStems)) entry.flags |= kTiesFollowStem;
        }
        if (own.has(kLayerFixesRests) && entry.is_rest() && entry.flags & kFloatingRest) {
            const int16_t clef =
                GetTransposedClef(staff, measure, entry.elldur, nullptr, &there, nullptr, &cell);
            entry.UnfloatFloatingRest(clef, staff, measure, key, &there, own.restOffset, false);
        }
    });
}
