#include <array>

#include "engine/files/conversion/options/option_steps.h"
#include "engine/files/conversion/options/option_words.h"
#include "engine/files/version_text.h"
#include "engine/records/beam_options.h"
#include "engine/records/bits.h"
#include "engine/records/lyric_data.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/store/tables/others.h"

using namespace option_places;
using namespace conversion;

namespace {

constexpr int16_t kPlayedPositionsTag =
    61;  // where in their measures playback starts and ends, and the passes

}  // namespace

// Only ordinary syllables were placed by a style.
void ConvertSyllablePositions_TmxR4(Conversion&) {
    auto styles = std::to_array(StdLyricSyllPosStyles);
    for (int kind = kSyllableWithExtension; kind < kSyllableKinds; ++kind) styles[size_t(kind)].on = false;
    save(record(101), styles);
}

// The second and third of four beamed eighths can be rests; the slope of tuplets counts from zero.
void ConvertOptions_TmxR4b10(Conversion&) {
    set_option(word(36, 5), true);
    set_option(word(37, 5), 0);
}

// Switches of beams lay in several records.
void ConvertBeamSettings_TmxR5(Conversion&) {
    uint16_t settings = kBeamsMindRests | kBeamsIgnoreLines;
    const auto add = [&settings](const Word& place, uint16_t setting) {
        if (take_option(place)) settings |= setting;
    };
    add(word(23, 5), kJoinsFourEighths);
    add(word(30, 4), kBeamsStartWithRests | kSecondaryOverRests);
    add(word(36, 0), kBeamedRestStems);
    add(word(36, 5), kFourEighthsInnerRests);
    constexpr uint16_t kKeptSetting = 0x0004;
    add(word(55, 1), kKeptSetting);
    set_option(word(55, 1), settings);
}

// A record of flags came to an end. Staves hide the two dots of repeat bars one by one.
void ConvertStaffOptions_TmxR5(Conversion&) {
    constexpr int16_t kOldFlagsTag = 128;
    constexpr uint16_t kNoFlag = 0x3000;
    OTHERBLOCK flags;
    if (LoadOther(kOldFlagsTag, 1, 0, &flags)) set_option(word(15, 1), flags.words[5] & ~kNoFlag);
    DeleteOthersMultiple(kOldFlagsTag, 1);

    for (eOtherKey key; key.SweepOthers(kStaffTag); key.inci = kAfterLastInci) {
        struct {
            uint16_t before[5], flags;
        } staff;
        LoadOther(key, &staff);
        set_bits(staff.flags, kStaffNoLowerRepeatDot, (staff.flags & kStaffNoUpperRepeatDot) != 0);
        SaveOther(kStaffTag, key.cmper, 0, &staff);
    }
}

// Left barlines can be of the kind of the barline before them.
void ConvertLeftBarlines_TmxR5(Conversion&) { set_option(word(50, 1), false); }

// The switch was a bit among others.
void ConvertShapeNoteOption_TmxR5(Conversion&) {
    constexpr int32_t kShapeNotes = 0x80;
    change_option(word(15, 1), [](int32_t bits) { return (bits & kShapeNotes) != 0; });
}

// Ledger lines of rests have lengths of their own.
void ConvertRestLedgerLines_TmxR6(Conversion&) {
    constexpr int32_t kLength = 3;
    set_option(word(15, 2), kLength);
    set_option(word(15, 3), kLength);
}

// Brackets of new groups have a place of their own.
void ConvertBracketPosition_TmxR9(Conversion&) { set_option(word(28, 3), -12); }

// Numbers of endings can have a period.
void ConvertEndingPeriods_TmxR10(Conversion&) { set_option(word(83, 1), false); }

// Passes of a repeat have a limit, and so has the slope of tuplets.
void ConvertOptions_TmxR10v4(Conversion&) {
    set_option(word(34, 3), 20);
    set_option(word(37, 5), 100);
}

// Playback can start and end within a measure. Only Macs had ended it before the last measure.
void ConvertPlayedRegion_TmxR11b13(Conversion& document) {
    if (document.platform != kWindowsPlatform)
        change_option(word(51, 2), [](int32_t measure) {
            return measure == 0 || measure == kToTheEnd ? measure : measure + 1;
        });
    SaveOther(kPlayedPositionsTag, kOptionsCmper, 0, nullptr);
}

// It goes by passes, which count from 1. Parts that were extracted are opened.
void ConvertPlayedPasses_TmxR12b68(Conversion&) {
    const auto first_if_none = [](int32_t pass) { return pass ? pass : 1; };
    change_option(word(kPlayedPositionsTag, 4), first_if_none);
    change_option(word(kPlayedPositionsTag, 5), first_if_none);
    set_option(word(107, 5), true);
}
