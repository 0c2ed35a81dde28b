#include <algorithm>

#include "engine/files/conversion/options/option_steps.h"
#include "engine/files/conversion/options/option_words.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/tags.h"

using namespace option_places;
using namespace conversion;

// Options of the third release. A bit or a word that got a meaning is set to what was drawn before.

void ConvertTabGraceSize_TmxR30(Conversion&) {
    set_option(word(28, 2), 85);
    set_option(word(28, 3), 0);
}

// Slashes have symbols of their own, and stems that end in their middle. Until ConvertSlashLifts_TmxR38b5
// their heights count from one space higher.
void ConvertSlashes_TmxR30(Conversion&) {
    set_option(word(36, 0), 0);
    for (int16_t i = 0; i < 3; ++i)
        set_option(word(56, int16_t(1 + i)), StdMusicSymbols[kSymbolRhythmicQuarterHead + i]);
    const auto add_symbol = [](const Word& place, MusicSymbol symbol) {
        change_option(place,
                      [symbol](int32_t then) { return then ? then : int32_t{StdMusicSymbols[symbol]}; });
    };
    add_symbol(word(56, 0), kSymbolSlashHead);
    add_symbol(word(56, 4), kSymbolRhythmicDoubleWholeHead);
    set_option(word(57, 3), 24);
    set_option(word(57, 4), 12);
    set_option(word(57, 5), 24);
}
void ConvertSlashLifts_TmxR38b5(Conversion&) {
    for (const int16_t place : {1, 2, 3}) set_option(word(36, place), -24);
    for (const int16_t place : {3, 4, 5})
        change_option(word(57, place), [](int32_t lift) { return lift - 24; });
}

void ConvertHyphenSeparation_TmxR30(Conversion&) { set_option(wide(29, 0), 144); }

void ConvertOptions_TmxR32(Conversion&) {
    constexpr int16_t kChordTag = 59, kOldSlurTag = 65;
    if (!ExistOther(kChordTag, kOptionsCmper)) write_options(kChordTag, {});
    const std::optional<int32_t> old_thickness = word(kOldSlurTag, 1).load();

    const auto or_standard = [](int32_t distance) { return distance ? distance : 8; };
    change_option(word(73, 3), or_standard);  // between accidentals and notes,
    change_option(word(73, 4), or_standard);  // and among accidentals
    set_option(word(73, 5), old_thickness ? -*old_thickness : 6);
    write_options(67, {0, 0, 8});  // slurs at system breaks
    set_option(word(kOptionGroupsTag, 1, 11), 0);
    set_option(word(kOptionGroupsTag, 2, 11), 0);
    save(record(40), std::to_array(StdSlurConnectStyles));
    save(record(66), std::to_array(StdSlurControlStyles));
}

// Documents of two builds had the first styles already.
void KeepSlurConnectStyles_TmxR32(Conversion&) {
    constexpr int16_t kSlurConnectTag = 40;
    constexpr size_t kBytesThen = 22 * sizeof(SSENTCNCTSTYLE);
    auto styles = std::to_array(StdSlurConnectStyles);
    UnpackOtherBank(kOptionsCmper, kSlurConnectTag, styles.data(), kBytesThen);
    save(record(kSlurConnectTag), styles);
}

// One number stood for the left barlines of single staves and of several.
void SplitLeftBarlines_TmxR33(Conversion&) {
    if (const auto barline = word(50, 3).load()) word(50, 2).save(*barline);
}

// Lengths of stems and beams were in twelfths of today's unit.
void ConvertBeamOptions_TmxR33(Conversion&) {
    const auto from_twelfths = [](int32_t length) { return saturated<int16_t>(length * 12); };
    for (const int16_t place : {0, 2, 4, 5}) change_option(word(34, place), from_twelfths);
    change_option(word(35, 2), from_twelfths);
}

void ConvertOptions_TmxR35d9(Conversion&) {
    OTHERBLOCK left;
    if (LoadOther(30, kOptionsCmper, 0, &left))  // right pages get the margins of left ones
        write_options(16, {left.words[0], left.words[1], left.words[2], left.words[3]});
    write_options(17, {0, 0, 18, 18});           // stems under beamed rests, stubs of beams
    set_option(word(26, 5), 195);                // the octave sign
    write_options(41, {0, 0, 0, 224, 128, 24});  // enclosures and grace notes
    if (const auto lift = word(51, 3).load()) word(51, 4).save(*lift);  // of flats in chords
}

void ConvertMeasureRestDefault_TmxR35(Conversion&) {
    constexpr int16_t kMeasureRestOptionTag = 39;
    struct {
        int16_t width, font[3], number_offset, shape;
    } old;
    MeasureRestData rest;
    if (LoadOther(kMeasureRestOptionTag, kOptionsCmper, 0, &old)) {
        rest.measureWidth = old.width;
        rest.numberOffset = old.number_offset;
        rest.shapeID = old.shape;
    }
    save(record(kMeasureRestOptionTag), rest);
}

void ConvertOptions_TmxR35b2(Conversion&) {
    constexpr int kClefsThen = 8;
    for (int clef = 0; clef < kClefsThen; ++clef) set_option(word(MakeGlobalNumericTag(28 + clef), 1), 0);
    // What changes of margins apply to, which were two bits
    constexpr int32_t kAskedThen = 1, kAllPagesThen = 2, kAsks = 0x8000, kAllPages = 5;
    change_option(word(kOptionGroupsTag, 2, 10), [](int32_t then) {
        return (then & kAskedThen ? kAsks : 0) + (then & kAllPagesThen ? kAllPages : 0);
    });
}

void ConvertTabWhiteOut_TmxR37b3(Conversion&) { set_option(word(20, 0), true); }
void ConvertChordNaturals_TmxR37b3(Conversion&) {
    if (const auto lift = word(51, 3).load()) word(51, 5).save(*lift);  // of naturals in chords
}
void ConvertEmptyMeasureRest_TmxR37b4(Conversion&) { set_option(word(23, 4), 1); }
void ConvertOptions_TmxR37b12(Conversion&) {
    set_option(word(20, 0), false);
    set_option(word(23, 4), 0);
}
// The rest of an empty measure has a symbol of its own.
void ConvertEmptyMeasureRest_TmxR38b2(Conversion&) {
    set_option(word(23, 4), StdMusicSymbols[kSymbolEmptyMeasureRest]);
}

// Tools that keys call were bytes.
void ConvertMetatoolKeys_TmxR38(Conversion&) {
    constexpr uint16_t kMetatoolGroup = 9;
    uint8_t then[std::size(kNoMetaTools)];
    if (!LoadArrayFromOthers(kOptionGroupsTag, kMetatoolGroup, 0, then, sizeof then)) return;
    int32_t tools[std::size(then)];
    std::ranges::copy(then, tools);
    SaveArrayToOthers(kOptionGroupsTag, kMetatoolGroup, 0, tools, sizeof tools);
}
