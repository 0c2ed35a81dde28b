#include "engine/files/conversion/options/tie_options.h"

#include "engine/files/conversion/options/option_steps.h"
#include "engine/files/conversion/options/option_words.h"
#include "engine/records/rounding.h"
#include "engine/store/options/option_variables.h"

using namespace option_places;
using namespace conversion;

namespace {

struct ControlPoint {
    int inset, height;
};
struct ControlPoints {
    ControlPoint start, end;
};

constexpr int kQuarterOfTie = 512;  // in 1/2048
constexpr int kShortTies = 0, kSystemStartTies = 3;

ControlPoints controls_by_length(const TIE_GLOBALS_37& old, int style) {
    const int height = style == kShortTies ? old.height / 2 : old.height;
    return {{kQuarterOfTie, height}, {kQuarterOfTie, height}};
}

ControlPoints controls_by_distance(const TIE_GLOBALS_37& old, int style) {
    const int start = old.height + old.startHeight, end = old.height + old.endHeight;
    if (style == kSystemStartTies)
        return {{old.systemStartInset - old.startHorz, start}, {old.endHorz + old.systemStartInset, end}};
    const int part = style == kShortTies ? 2 : 1;
    return {{old.startInset - old.startHorz, start / part}, {old.endHorz - old.endInset, end / part}};
}

TIE_CTLPT_INFO control_info(const ControlPoint& by_length, const ControlPoint& by_distance) {
    const bool follows = gTieConversionType == kTiesFollowLength;
    return {saturated<int16_t>(by_length.inset),
            saturated<int16_t>(follows ? by_length.height : by_distance.height),
            saturated<int16_t>(by_distance.inset)};
}

ETOFFSET offset(int x, int y) { return {saturated<int16_t>(x), saturated<int16_t>(y)}; }

}  // namespace

TIE_GLOBALS_37 ExtractTieGlobals37() {
    TIE_GLOBALS_37 old;
    const auto take = [](int16_t& value, int16_t tag, int16_t place) {
        value = int16_t(take_option(word(tag, place)));
    };
    take(old.height, 36, 4);
    take(old.horzOffset, 36, 5);
    take(old.vertOffset, 31, 4);
    take(old.thickness, 29, 5);
    take(old.reserved2, 49, 5);
    int16_t place = 0;
    for (int16_t* value :
         {&old.startHorz, &old.startVert, &old.endHorz, &old.endVert, &old.startInset, &old.endInset})
        take(*value, 64, place++);
    place = 0;
    for (int16_t* value : {&old.startHeight, &old.leftThickness, &old.endHeight, &old.rightThickness,
                           &old.reserved, &old.systemStartInset})
        take(*value, 65, place++);
    delete_options({64, 65});
    return old;
}

void Convert380_TieGlobals(const TIE_GLOBALS_37& old) {
    constexpr int16_t kLongestShortTie = 48, kBreakOffset = 12, kSystemEdge = 14;
    const bool follows = gTieConversionType == kTiesFollowLength;
    TIE_GLOBALS& options = gTieOptions;
    options = TIE_GLOBALS();
    for (int style = 0; style < kTieControlStyles; ++style) {
        const ControlPoints by_length = controls_by_length(old, style),
                            by_distance = controls_by_distance(old, style);
        options.controlStyles[style] = {style == kSystemStartTies ? int16_t{0} : kLongestShortTie,
                                        control_info(by_length.start, by_distance.start),
                                        control_info(by_length.end, by_distance.end)};
    }

    options.insetByFraction = follows;
    options.sysBreakLeftAdjust = 0;
    options.sysBreakRightAdjust =
        saturated<int16_t>(follows ? kSystemEdge - old.horzOffset : old.endHorz + kSystemEdge);
    options.thicknessLeft = follows ? old.thickness : saturated<int16_t>(-old.leftThickness);
    options.thicknessRight = follows ? old.thickness : saturated<int16_t>(-old.rightThickness);

    ETOFFSET* styles = options.connectStyles;
    const int start = follows ? old.horzOffset : old.startHorz, end = follows ? -old.horzOffset : old.endHorz;
    const int start_rise = old.vertOffset + (follows ? 0 : old.startVert),
              end_rise = old.vertOffset + (follows ? 0 : old.endVert);
    styles[0] = offset(start, start_rise);
    styles[1] = offset(end, end_rise);
    styles[2] = offset(start, -start_rise);
    styles[3] = offset(end, -end_rise);
    constexpr int kAtStems = 8;
    for (int i = 0; i < 4; ++i) styles[kAtStems + i].x = styles[i].x;

    options.lineRule = kTieIgnoresLines;
    options.lineDistance = 8;
    options.breakForTimeSigs = options.breakForKeySigs = false;
    options.timeSigLeftOffset = options.timeSigRightOffset = options.keySigLeftOffset =
        options.keySigRightOffset = kBreakOffset;
    options.chordRule = kTiesSplitByNotes;
    options.opposingSeconds = false;
    options.mixedStemRule = kTieAgainstStem;
    options.afterSingleDot = options.afterMultipleDots = true;
    options.beforeAccidental = false;
    options.useOuterPlacement = false;
    options.secondsPlacement = 0;
    options.hasEndControlStyle = true;
}

void ConvertTieOptions_TmxR38(Conversion& document) {
    document.old_tie_options = ExtractTieGlobals37();
    Convert380_TieGlobals(document.old_tie_options);
    save(record(98), first_bytes<kTieOptionBytes>(gTieOptions));
    save(record(99), gTieOptions.connectStyles);
    save(record(100), gTieOptions.controlStyles);
}
