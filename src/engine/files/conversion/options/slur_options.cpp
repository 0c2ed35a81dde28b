#include <array>

#include "engine/files/conversion/options/curve_steps.h"
#include "engine/files/conversion/options/option_words.h"
#include "engine/records/connection_styles.h"
#include "engine/records/tags.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

using namespace option_places;
using namespace conversion;

// Options of slurs, and the points that smart shapes connect to.

namespace {

constexpr int16_t kSlurThicknessTag = 64, kSlurStretchTag = 65, kSlurTag = 67;
constexpr Word kEngraverSlurs = word(kSlurStretchTag, 5), kAvoidsStaffLines = word(kSlurTag, 3);

}  // namespace

void ConvertSlurThickness_TmxR7a3(Conversion&) {
    if (!ExistOther(73, kOptionsCmper)) return;
    const int thickness = take_option(word(73, 5));
    write_options(kSlurThicknessTag, {0, thickness, 0, thickness});
}

void ConvertSlurGlobals_TmxR7a7(Conversion&) {
    write_options(kSlurStretchTag, {0, 1536, 0, 1536, 8500, true});
    kAvoidsStaffLines.save(true);
    word(kSlurTag, 4).save(18);    // padding
    word(kSlurTag, 5).save(4500);  // the steepest angle
}

// Slurs that are there keep their form; only a document without any gets those that give way to notes.
void CheckSlurs_TmxR7b3(Conversion&) {
    bool has_slurs = false;
    for (eDetailKey key; !has_slurs && key.SweepDetails(kSmartShapeEntryMarkTag);) {
        DETAILBLOCK mark;
        LoadDetail(key, &mark);
        SMARTSHAPE shape;
        has_slurs = shape.Load_PreTmxR9(mark.words[0]) && shape.IsSmartShapeSlur();
    }
    kEngraverSlurs.save(!has_slurs);
    kAvoidsStaffLines.save(!has_slurs);
}

namespace {

// What slurs got more, in the second record of their options: room beside accidentals, two switches, and how
// far they may be stretched.
void add_slur_options(int accidental_padding, bool stretch_first) {
    const OTHERBLOCK record{{uint16_t(accidental_padding), stretch_first, true, 1500, 0, 0}};
    SaveOther(kSlurTag, kOptionsCmper, 1, &record);
}

}  // namespace

void AddNewSlurVars_TmxR7b16(Conversion&) { add_slur_options(3, true); }
void AddNewSlurVars_TmxR8v2(Conversion&) {
    if (!ExistOther(kSlurTag, kOptionsCmper, 1))
        add_slur_options(word(kSlurTag, 4).load().value_or(0), false);
}

// ---- Connections

void ConvertSlurConnectStyles_TmxR8b2(Conversion&) {
    constexpr Record kStyles = record(40);
    constexpr size_t kStylesThen = 25;
    auto styles = std::to_array(StdSlurConnectStyles);
    UnpackOtherBank(kStyles.cmper, kStyles.tag, styles.data(), kStylesThen * sizeof styles[0]);
    save(kStyles, styles);
}

void ConvertBendCurveConnectStyles_TmxR9b6(Conversion&) {
    constexpr SSENTCNCTSTYLE kStyles[kBendCurveStyles] = {
        {kNoteTopRight, {8, 0}},   {kEntryTopLeft, {0, 40}},  {kEntryTopLeft, {0, 40}},
        {kEntryTopLeft, {0, 4}},   {kEntryTopLeft, {0, 40}},  {kEntryTopLeft, {0, 40}},
        {kNoteTopRight, {36, 40}}, {kNoteTopRight, {36, 40}},
    };
    save(record(112), std::to_array(kStyles));
}

void ConvertWordExtConnectStyle_TmxR9b22(Conversion&) {
    auto styles = std::to_array(StdWordExtConnectStyles);
    load(record(69), styles);
    styles[7] = {kSyllableEnd, {0, 0}};
    styles[8] = {kEntryRight, {0, 0}};
    save(record(69), styles);
}
