#include "engine/score/staves/staff_styles.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

#include "engine/records/tags.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

// What the items of a style govern alone.
constexpr uint16_t kLineFlags = kStaffNoUpperRepeatDot | kStaffNoLowerRepeatDot;
constexpr uint16_t kStemBits = kStemsForcedDown | kStemsForcedUp | kStemsStartAtStaff | kStemsUseEndOffsets |
                               kStaffShowsBeams | kStemsUseStartOffsets;
// Styles never touch these, whatever a file says.
constexpr uint16_t kFlagsOfStaffAlone = kStaffIsAudioTrack | kStaffHasStyles;

template <class Word>
void take(Word& to, Word from, Word mask) {
    to = Word((to & ~mask) | (from & mask));
}

// Copies the members that are named.
template <class... Member>
void take(STAFFSPEC_BASE& to, const STAFFSPEC_BASE& from, Member... member) {
    ((to.*member = from.*member), ...);
}

StyleState state(uint16_t value, uint16_t mask, uint16_t bit) {
    return mask & bit ? StyleState((value & bit) != 0) : kStyleUnset;
}

}  // namespace

bool STAFFSTYLE::LoadStaffStyle(int16_t style) {
    if (style > 0 &&
        LoadArrayFromOthers(kStaffStyleTag, uint16_t(style), 0, this, sizeof *this) == sizeof *this)
        return true;
    *this = STAFFSTYLE();
    return false;
}
bool STAFFSTYLE::SaveStaffStyle(int16_t style) const {
    if (style <= 0) return false;
    SaveArrayToOthers(kStaffStyleTag, uint16_t(style), 0, this, sizeof *this);
    return true;
}
bool STAFFSTYLE::Sweep(int16_t& style) {
    eOtherKey key{kStaffStyleTag, uint16_t(style), kAfterLastInci};
    const bool found = key.SweepOthers(kStaffStyleTag) && int16_t(key.cmper) > 0;
    if (found) style = int16_t(key.cmper);
    return found;
}
int16_t STAFFSTYLE::GetNewStaffStyleCmper() {
    return int16_t(GetNewOthersCmper(kStaffStyleTag, 1, INT16_MAX, true));
}

int16_t STAFFSTYLE::GetStyleName(char* buffer, int16_t size) const {
    if (size <= 0) return 0;
    const size_t length = strnlen(styleName, std::min<size_t>(kNameSize, size_t(size) - 1));
    std::memcpy(buffer, styleName, length);
    buffer[length] = 0;
    return int16_t(length);
}
void STAFFSTYLE::SetStyleName(const char* name) {
    std::ranges::fill(styleName, 0);
    std::memcpy(styleName, name, strnlen(name, kNameSize));
}

StyleState STAFFSTYLE::GetFloatKey() const { return state(staffOptions, staffOptionsMask, kStaffHasOwnKey); }
StyleState STAFFSTYLE::GetFloatTime() const {
    return state(staffOptions, staffOptionsMask, kStaffHasOwnMetre);
}
StyleState STAFFSTYLE::GetFloatNoteheadFont() const {
    return state(staffFlags, staffFlagsMask, kStaffHasNoteheadFont);
}
void STAFFSTYLE::SetShowNoteColors(StyleState on) {
    set_bits(staffFlags, kStaffColorsNotes, on == kStyleOn);
    set_bits(staffFlagsMask, kStaffColorsNotes, on != kStyleUnset);
}
void STAFFSTYLE::SetAlternateNotationStuff(bool on, const ALTNOTSTUFF& notation) {
    STAFFSPEC_BASE::SetAlternateNotationStuff(notation);
    set_bits(styleItems, kStyleSetsAlternateNotation, on);
}

bool STAFFSTYLE::IsFullMeasureStyle() const {
    return GetFloatKey() != kStyleUnset || GetFloatTime() != kStyleUnset;
}
bool STAFFSTYLE::Conflicts(const STAFFSTYLE& other) const {
    return styleItems & other.styleItems || staffFlagsMask & other.staffFlagsMask ||
           staffOptionsMask & other.staffOptionsMask || stemSettingsMask & other.stemSettingsMask;
}

void STAFFSTYLE::ApplyStyle(int16_t style, STAFFSPEC& out) const {
    using Staff = STAFFSPEC_BASE;
    const auto sets = [this](StyleItem item) { return (styleItems & item) != 0; };
    if (sets(kStyleSetsFullName)) take(out, *this, &Staff::fullNameBlock);
    if (sets(kStyleSetsShortName)) take(out, *this, &Staff::abbrevNameBlock);
    if (sets(kStyleSetsNotation)) {
        take(out.staffFlags, staffFlags, uint16_t(kStaffNotation));
        take(out, *this, &Staff::fretInstrument, &Staff::tabFretOffsets, &Staff::tabOffset);
        if (is_percussion())
            out.percussion = {kStylePercussionTag, uint16_t(style)};
        else if (!is_tablature() && has(kStaffHasNoteShapes))
            out.noteShapes = {kStyleNoteShapesTag, uint16_t(style)};
    }
    if (sets(kStyleSetsLines)) {
        take(out.staffFlags, staffFlags, kLineFlags);
        take(out, *this, &Staff::staffLinesLow, &Staff::staffLinesHigh, &Staff::lineSpacing,
             &Staff::topBarlineOffset, &Staff::bottomBarlineOffset, &Staff::referenceLine, &Staff::repeatDots,
             &Staff::restOffsetsLong, &Staff::restOffsetsShort);
    }
    if (sets(kStyleSetsTransposition)) {
        take(out, *this, &Staff::transposition);
        out.set_transposed_clef(transposed_clef());
    }
    if (sets(kStyleSetsAlternateNotation)) take(out, *this, &Staff::altNotation);
    if (sets(kStyleSetsStems)) {
        take(out.stemSettings, stemSettings, kStemBits);
        take(out, *this, &Staff::stemHorzOffsetUp, &Staff::stemHorzOffsetDown, &Staff::stemStartOffsetUp,
             &Staff::stemStartOffsetDown, &Staff::stemEndOffsetUp, &Staff::stemEndOffsetDown);
    }
    if (sets(kStyleSetsFirstClef)) out.set_first_clef(first_clef());

    take(out.staffFlags, staffFlags, uint16_t(staffFlagsMask & ~kFlagsOfStaffAlone));
    take(out.staffOptions, staffOptions, staffOptionsMask);
    take(out.stemSettings, stemSettings, stemSettingsMask);
    if (GetFloatNoteheadFont() == kStyleOn || (sets(kStyleSetsNotation) && is_tablature()))
        out.SetOrvenaFont(GetOrvenaFont());

    if (sets(kStyleSetsFullNamePosition)) out.fullNamePos = {kStyleFullNamePositionTag, uint16_t(style)};
    if (sets(kStyleSetsShortNamePosition)) out.abbrevNamePos = {kStyleShortNamePositionTag, uint16_t(style)};
}
