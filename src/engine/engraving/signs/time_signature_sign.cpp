#include <algorithm>
#include <string>
#include <vector>

#include "engine/engraving/signs/signs.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/composite_metre.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr EFONTIDX kFontMetrePlus = EFONTIDX(26), kFontMetrePlusInParts = EFONTIDX(44);
constexpr OVPU kAroundPlus = 3;

// What a linked part shows in its own way.
struct MetreStyle {
    EFONTIDX font;
    OVPU upperLift, lowerLift, symbolLift;
    uint16_t common, cut;
    OVPU before, after;
    EFONTIDX plusFont;
    MusicSymbol plus;

    static MetreStyle now() {
        const MusicSeparations& s = DefMusSepar;
        if (CurrOrvenaDocClass::CurrentOrvenaPart)
            return {kFontTimeSignaturesInParts, uTimeUpperLiftParts,         uTimeLowerLiftParts,
                    uTimeAbrvLiftParts,         gTimeSigAbrvCommonCharParts, gTimeSigAbrvCutCharParts,
                    OVPU(s.beforeMetreInParts), OVPU(s.afterMetreInParts),   kFontMetrePlusInParts,
                    kSymbolMetrePlusInParts};
        return {kFontTimeSignatures,    uTimeUpperLift,      uTimeLowerLift,      uTimeAbrvLift,
                gTimeSigAbrvCommonChar, gTimeSigAbrvCutChar, OVPU(s.beforeMetre), OVPU(s.afterMetre),
                kFontMetrePlus,         kSymbolMetrePlus};
    }
};

// Numbers over each other. A composite metre has several, with plus signs between them.
struct Fraction {
    std::vector<std::string> over, under;  // each a sum
};

// "3", or "2.5"
std::string beats_text(const BeatElement& beats, int units) {
    const int numerator = beats.fraction >> 8, denominator = beats.fraction & 0xFF;
    const int hundredths =
        units * 100 * beats.whole + (denominator ? scaled(units * 100, numerator, denominator) : 0);
    std::string text = std::to_string(hundredths / 100);
    if (hundredths % 100) text += '.' + std::to_string(hundredths % 100 / 10);
    if (hundredths % 10) text += std::to_string(hundredths % 10);
    return text;
}

// A dotted beat is written as three of the next shorter value.
struct WrittenBeat {
    int16_t units = 1, denominator = 4;
    explicit WrittenBeat(uint16_t duration) {
        TIMESIG::of(1, ODU(duration)).GetNormalTimeSigValues(units, denominator);
    }
};

// A side that is no list counts as one with a single element.
COMPTIMESIG lists_of(const TIMESIG& metre) {
    COMPTIMESIG lists;
    if (!(metre.flags & kMetreCompositeBeats) || !lists.LoadUpper(metre.beats))
        lists.AddUpper(0, 0, {metre.beats});
    if (!(metre.flags & kMetreCompositeDurations) || !lists.LoadLower(metre.beatDur))
        lists.AddLower(0, 0, {metre.beatDur});
    return lists;
}

Fraction fraction_of(const COMPTIMESIG& lists, int16_t group) {
    const int16_t upper = std::min<int16_t>(group, lists.CountUpperGroups() - 1);
    const int16_t lower = std::min<int16_t>(group, lists.CountLowerGroups() - 1);
    Fraction fraction;
    int units = 1;
    DurationElement duration;
    for (int16_t i = 0; lists.GetLower(lower, i, duration); ++i) {
        const WrittenBeat beat(duration.duration);
        units = beat.units;
        fraction.under.push_back(std::to_string(beat.denominator));
    }
    BeatElement beats;
    for (int16_t i = 0; lists.GetUpper(upper, i, beats); ++i)
        fraction.over.push_back(beats_text(beats, units));
    return fraction;
}

std::vector<Fraction> fractions_of(const TIMESIG& metre) {
    int16_t numerator = 4, denominator = 4;
    if (!metre.MakesSense() || metre.GetNormalTimeSigValues(numerator, denominator))
        return {{{std::to_string(numerator)}, {std::to_string(denominator)}}};

    const COMPTIMESIG lists = lists_of(metre);
    std::vector<Fraction> fractions;
    for (int16_t group = 0; group < std::max(lists.CountUpperGroups(), lists.CountLowerGroups()); ++group)
        fractions.push_back(fraction_of(lists, group));
    if (!std::ranges::all_of(fractions, [&](const Fraction& f) { return f.under == fractions[0].under; }))
        return fractions;
    Fraction one{{}, fractions[0].under};
    for (const Fraction& fraction : fractions)
        one.over.insert(one.over.end(), fraction.over.begin(), fraction.over.end());
    return {one};
}

// Each answers where it ends.

OVPU put_plus(const MetreStyle& style, OVPU x, OVPU y, SignMode mode) {
    setfont(style.plusFont);
    return GetGraphicsContext().EGC_CharOVPU(MusicSymbols[style.plus], x + kAroundPlus, y,
                                             mode == kMeasureSign) +
           kAroundPlus;
}

OVPU put_sum(const std::vector<std::string>& numbers, const MetreStyle& style, OVPU x, OVPU y,
             SignMode mode) {
    for (const std::string& number : numbers) {
        if (&number != &numbers.front()) x = put_plus(style, x, y, mode);
        setfont(style.font);
        x = GetGraphicsContext().EGC_StringOVPU(number, x, y, mode == kMeasureSign);
    }
    return x;
}

OVPU put_fraction(const Fraction& fraction, const MetreStyle& style, OVPU x, OVPU middle, OVPU space,
                  SignMode mode) {
    const OVPU upper = put_sum(fraction.over, style, 0, 0, kMeasureSign);
    const OVPU lower = put_sum(fraction.under, style, 0, 0, kMeasureSign);
    const OVPU width = std::max(upper, lower);
    if (mode == kDrawSign) {
        put_sum(fraction.over, style, x + (width - upper) / 2, middle + space + style.upperLift, mode);
        put_sum(fraction.under, style, x + (width - lower) / 2, middle - space + style.lowerLift, mode);
    }
    return x + width;
}

}  // namespace

OVPU DrawTimeSig(const TIMESIG& metre, OVPU x, OVPU y, const STAFFSPEC& definition, SignMode mode,
                 ERECT* drawn) {
    if (definition.has(kStaffHidesMetres)) return x;
    const MetreStyle style = MetreStyle::now();
    const SAVEFONT font;
    const OVPU space = definition.GetLineSpacing();
    const OVPU middle = (definition.GetStaffTopOVPU(y) + definition.GetStaffBottomOVPU(y)) / 2;
    const OVPU start = x + style.before;

    OVPU end = start;
    if (metre.flags & kMetreAbbreviated) {
        setfont(style.font);
        end = GetGraphicsContext().EGC_CharOVPU(metre.beats == 2 ? style.cut : style.common, start,
                                                middle + style.symbolLift, mode == kMeasureSign);
    } else {
        for (const Fraction& fraction : fractions_of(metre)) {
            if (end != start) end = put_plus(style, end, middle, mode);
            end = put_fraction(fraction, style, end, middle, space, mode);
        }
    }
    if (drawn) *drawn = {start, middle + 2 * space, end, middle - 2 * space};
    return end + style.after;
}
