#include "engine/engraving/ties/tie_curves.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/paths/curves.h"
#include "engine/score/entries/tie_alterations.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int kWholeSpan = 2048;  // as an inset
enum ControlStyle { kShortTie, kMediumTie, kLongTie, kArrivingTie };

// The peak of a curve rises by this much of what its control points rise.
constexpr double kPeakShare = 0.75;

TIE_CTLPT_STYLE between(const TIE_CTLPT_STYLE& lower, const TIE_CTLPT_STYLE& upper, OVPU span) {
    const auto value = [&](int16_t from, int16_t to) {
        const int range = upper.length - lower.length;
        return saturated<int16_t>(from + scaled(to - from, span.value - lower.length, range ? range : 1));
    };
    const auto control = [&](const TIE_CTLPT_INFO& a, const TIE_CTLPT_INFO& b) {
        return TIE_CTLPT_INFO{value(a.fraction, b.fraction), value(a.height, b.height),
                              value(a.inset, b.inset)};
    };
    return {0, control(lower.start, upper.start), control(lower.end, upper.end)};
}

TIE_CTLPT_STYLE style_for(OVPU span, bool arrives) {
    const auto& styles = gTieOptions.controlStyles;
    if (arrives && gTieOptions.hasEndControlStyle) return styles[kArrivingTie];
    if (span <= styles[kShortTie].length) return styles[kShortTie];
    if (span >= styles[kLongTie].length) return styles[kLongTie];
    if (!gTieOptions.interpolates) return styles[kMediumTie];
    const int upper = span <= styles[kMediumTie].length ? kMediumTie : kLongTie;
    return between(styles[upper - 1], styles[upper], span);
}

TIE_CTLPT_INFO control_of(TIESPEC::Control own) { return {own.inset, own.height, own.inset}; }

// How far above the line below it the peak should lie.
double wanted_distance(double distance, OVPU spacing) {
    const int middle = spacing.value / 2, least = gTieOptions.lineDistance;
    if (gTieOptions.lineRule == kTieCentredInSpace || least >= middle) return middle;
    return least < 1 ? distance : std::clamp<double>(distance, least, spacing.value - least);
}

bool is_near_visible_line(double below_top, const STAFFSPEC_BASE& staff) {
    const int positions = int(below_top / (staff.GetLineSpacing().value / 2.0));
    const int line = (positions + (below_top > 0 ? 1 : -1)) / 2;
    return staff.IsStaffLineVisible(saturated<int16_t>(line + staff.GetLineOffsetForTopStaffLine()));
}

FSlur crescent(const TIEREPORT& curve) {
    const double span = std::max((curve.end.x - curve.start.x).value, 1);
    const double slope = curve.end.x == curve.start.x ? 0 : double(curve.end.y - curve.start.y) / span;
    const auto sheared = [&](OVPU x, OVPU y) {
        return DPOINT{double(x), double(y) + slope * double(x - curve.start.x)};
    };
    const DPOINT points[] = {
        sheared(curve.start.x, curve.start.y), sheared(curve.control1.x, curve.control1.y),
        sheared(curve.control2.x, curve.control2.y), sheared(curve.start.x + OVPU(span), curve.start.y)};
    return {FBezier(points), {0, gTieOptions.thicknessLeft}, {0, gTieOptions.thicknessRight}, TieTipWidth};
}

bool runs_through(const FSlur& tie, const ERECT& gap) {
    constexpr int kSteps = 64;
    std::vector<DPOINT> points;
    tie.GetPointList(points, kSteps);
    return std::ranges::any_of(points, [&](DPOINT p) {
        return p.x >= gap.left.value && p.x <= gap.right.value && p.y >= gap.bottom.value &&
               p.y <= gap.top.value;
    });
}

}  // namespace

TieCurve CreateTieCP(EPOINT start, EPOINT end, bool over, const TIESPEC& alteration, bool arrives) {
    const bool own = alteration.controlFlags & kTieControlsOn;
    const TIE_CTLPT_STYLE style =
        own ? TIE_CTLPT_STYLE{0, control_of(alteration.control1), control_of(alteration.control2)}
            : style_for(end.x - start.x, arrives);
    const bool by_fraction =
        own ? !(alteration.controlFlags & kTieInsetsInOvpu) : gTieOptions.insetByFraction;
    const int32_t span = std::abs((end.x - start.x).value);

    TieCurve curve{.points = {}, .controls = {style.start, style.end}};
    for (TIE_CTLPT_INFO& control : curve.controls) {
        if (by_fraction)
            control.inset = saturated<int16_t>(scaled(control.fraction, span, kWholeSpan));
        else
            control.fraction = saturated<int16_t>(scaled(control.inset, kWholeSpan, span));
    }
    const auto& [first, second] = curve.controls;
    const int away = over ? 1 : -1;
    curve.points = {start,
                    {start.x + OVPU(first.inset), start.y + OVPU(away * first.height)},
                    {end.x - OVPU(second.inset), start.y + OVPU(away * second.height)},
                    end};
    return curve;
}

void DoSpecialTiePositioning(TIEREPORT& curve, OVPU top_line, const STAFFSPEC_BASE& staff) {
    const OVPU spacing = staff.GetLineSpacing();
    if (gTieOptions.lineRule == kTieIgnoresLines || spacing <= 0) return;
    const auto bulges_up = [&](OVPU moved) {
        return curve.start.y + curve.end.y < curve.control1.y + curve.control2.y + 2 * moved;
    };
    const int outwards = bulges_up(0) ? 1 : -1;
    const double thickness = (gTieOptions.thicknessLeft + gTieOptions.thicknessRight) / 2.0;
    const double peak = double(curve.start.y - top_line) +
                        kPeakShare * (double(curve.control1.y - curve.start.y) - outwards * thickness / 2);
    if (gTieOptions.onlyVisibleLines && !is_near_visible_line(-peak, staff)) return;

    const double distance = peak - std::floor(peak / spacing.value) * spacing.value;
    const double off = wanted_distance(distance, spacing) - distance;
    OVPU move(off / kPeakShare);
    if (bulges_up(move) != bulges_up(0)) move = OVPU(int32_t((off + outwards * spacing.value) / kPeakShare));
    curve.control1.y += move, curve.control2.y += move;
}

EBOUNDRECT DrawTie(const TIEREPORT& curve, const std::optional<ERECT>& gap) {
    const FSlur tie = crescent(curve);
    EOBJDATA object;
    object.StartOrvenaObject(kObjectTie);
    if (gap && runs_through(tie, *gap)) {
        constexpr OVPU kFar = 4 * kOvpuPerInch;
        const OVPU top = curve.start.y + kFar, bottom = curve.start.y - kFar;
        for (const ERECT& piece : {ERECT{curve.start.x - kFar, top, gap->left, bottom},
                                   ERECT{gap->right, top, curve.end.x + kFar, bottom}}) {
            const ClipScope clip(piece);
            tie.DrawSlur();
        }
    } else {
        tie.DrawSlur();
    }
    object.EndOrvenaObject();
    return object.GetBoundRect();
}
