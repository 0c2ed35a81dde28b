#include <string_view>

#include "engine/records/clef_chart.h"
#include "engine/score/asks.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "platform/drawing/fonts.h"

namespace {

constexpr uint32_t kAudioTrackLines = 1u << 7 | 1u << 19;  // far above and below
constexpr int kMiddleLineBit = 13;                         // of five lines
constexpr uint16_t kRestsOfOneLine = 0xFAFB;               // long ones hang from the line, or lie on it
constexpr uint16_t kRestsOfFiveLines = 0xFCFC;
constexpr uint16_t kDotsOfFiveLines = 0xFDFB;

// What the distances of tablature have to be for a font.
struct TabSizes {
    OVPU spacing;
    int32_t stem_start, stem_end;    // OFIX
    int32_t letters_up, numbers_up;  // OFIX
};
constexpr TabSizes kTabSizes{36, 1600, 7360, -768, -1024};
constexpr TabSizes kTallTabSizes{44, 1792, 8640, -896, -1152};
constexpr std::string_view kTallTabFont = platform::kMusicFamily;

}  // namespace

void STAFFSPEC_BASE::InitStaffSpecToDefaults(IU_TRACK_TYPE track) {
    if (track != kAudioTrack) {
        *this = STAFFSPEC_BASE();
        return;
    }
    SetCustomStaffLines(kAudioTrackLines);
    SetLineSpacing(kStaffSpace);
    set_bits(staffOptions, kStaffIsHidden, false);
    set_bits(staffOptions,
             kStaffHidesClefs | kStaffHidesMetres | kStaffHidesKeys | kStaffHidesMeasureNumbers |
                 kStaffExpressionsOnlyForced,
             true);
    set_bits(staffFlags, kStaffHasStyles, false);
    set_bits(staffFlags, kStaffIsAudioTrack, true);
}

void STAFFSPEC_BASE::FactoryStaffSetup(STAFF_SETUP_TYPE type) {
    const bool one_line = type == kOneLine || type == kOneLineShortBars;
    if (one_line)
        SetCustomStaffLines(1u << kMiddleLineBit);
    else
        SetNormalStaffLines(type == kNoLines ? 0 : 5);
    topBarlineOffset = type == kOneLine ? 48 : type == kOneLineShortBars ? 24 : 0;
    bottomBarlineOffset = int16_t(-topBarlineOffset);
    restOffsetsLong = one_line ? kRestsOfOneLine : kRestsOfFiveLines;
    restOffsetsShort = kRestsOfFiveLines;
    repeatDots = kDotsOfFiveLines;
    referenceLine = -4;
    set_bits(staffFlags, kStaffNoUpperRepeatDot | kStaffNoLowerRepeatDot, false);
    SetLineSpacing(kStaffSpace);
}

void STAFFSPEC_BASE::SetStaffSpecToTabDefaults(bool full) {
    constexpr uint16_t kOthersOfNotes = kStaffShowsRests | kStaffShowsTies | kStaffShowsDots;
    if (full) {
        tabFretOffsets = 0;
        SetOrvenaFont(OrvenaFonts[kFontTablature]);
        set_bits(stemSettings, kTabShowsClef, true);
        set_bits(stemSettings, kTabErasesLines, false);
        set_bits(stemSettings, kOthersOfNotes | kStaffShowsTuplets, has(kStaffShowsStems));
    } else {
        set_first_clef(kTabClef);
        set_bits(stemSettings, kOthersOfNotes | kStaffShowsStems, false);
    }

    const int16_t strings = KCFretInst(uint16_t(fretInstrument)).GetNumStrings();
    SetNormalStaffLines(strings);
    topBarlineOffset = bottomBarlineOffset = 0;
    set_bits(staffFlags, kStaffNoUpperRepeatDot | kStaffNoLowerRepeatDot, false);
    const int middle = -2 * (strings / 2);
    set_repeat_dots(middle + (strings % 2 || !strings ? 1 : 3), middle - 1);

    transposition = {};
    SetAlternateNotationStuff({});
    staffFlags |= kStaffTabDefaults;
    staffOptions |= kStaffHidesMetres | kStaffHidesKeys;
    set_bits(staffOptions, kStaffHidesClefs, !has(kTabShowsClef));

    SetStemDirection(kStemsAlwaysUp);
    stemSettings |= kStemsStartAtStaff | kStemsUseEndOffsets | kStaffShowsBeams | kStemsUseStartOffsets;
    const int16_t font = GetOrvenaFont().size ? noteheadFont : OrvenaFonts[kFontTablature].id;
    const TabSizes& sizes = GetOrvenaFontName(font) == kTallTabFont ? kTallTabSizes : kTabSizes;
    SetLineSpacing(sizes.spacing);
    stemHorzOffsetUp = stemHorzOffsetDown = 0;
    stemStartOffsetUp = sizes.stem_start;
    stemStartOffsetDown = -sizes.stem_start;
    stemEndOffsetUp = sizes.stem_end;
    stemEndOffsetDown = -sizes.stem_end;
    if (full) tabOffset = has(kTabShowsLetters) ? sizes.letters_up : sizes.numbers_up;
}

STAFFSPEC::STAFFSPEC(IU_TRACK_TYPE track) {
    if (track != kStaffTrack) InitStaffSpecToDefaults(kAudioTrack);
}

void STAFFSPEC::CreateTapTempoStaff() {
    STAFFSPEC staff;
    staff.FactoryStaffSetup(kOneLine);
    staff.set_first_clef(kTrebleClef);
    staff.SetStemDirection(kStemsAlwaysUp);
    staff.staffOptions |= kStaffIgnoresKeys | kStaffHidesClefs | kStaffHidesKeys | kStaffNoRepeatBars |
                          kStaffRepeatsOnlyForced | kStaffHidesMeasureNumbers;
    staff.SaveStaffSpec(kTapTempoStaff);
}

bool STAFFSPEC::CreateStaffSpecFromData(int16_t staff, const int16_t* clef, const int16_t* other_clef,
                                        const STAFF_TRANSPOSITION* how, const char* full_name,
                                        const char* short_name) {
    *this = STAFFSPEC();
    if (clef) set_first_clef(*clef);
    if (other_clef) set_transposed_clef(*other_clef);
    if (how) transposition = *how;
    if (full_name && *full_name) fullNameBlock = int16_t(CreateStaffName(full_name, true));
    if (short_name && *short_name) abbrevNameBlock = int16_t(CreateStaffName(short_name, false));
    return SaveStaffSpec(staff);
}
bool CreateStaffSpecFromData(int16_t staff, const int16_t* clef, const int16_t* other_clef,
                             const STAFF_TRANSPOSITION* how, const char* full_name, const char* short_name) {
    return STAFFSPEC().CreateStaffSpecFromData(staff, clef, other_clef, how, full_name, short_name);
}
