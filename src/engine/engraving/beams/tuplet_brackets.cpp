#include "engine/engraving/beams/tuplet_brackets.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/far_limits.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/numbers.h"

namespace {

constexpr OVPU kFarAway = 1'000'000;  // further than any scroll view reaches

DPOINT to_point(EPOINT p) { return {double(p.x), double(p.y)}; }

void draw_lines(std::initializer_list<EPOINT> points) {
    POLYCURVE curve;
    for (const EPOINT* p = points.begin(); p != points.end(); ++p)
        p == points.begin() ? curve.AddMoveTo(to_point(*p)) : curve.AddLineTo(to_point(*p));
    GetGraphicsContext().EGC_PolyCurve(curve, false);
}

void draw_slur(EPOINT start, EPOINT control1, EPOINT control2, EPOINT end) {
    const auto x = [](EPOINT from, EPOINT to) { return to.x - from.x; };
    const auto y = [](EPOINT from, EPOINT to) { return to.y - from.y; };
    EGraphicsPath path;
    path.Append_st_startobject(0, 0);
    path.Append_st_slur(x(start, control1), y(start, control1), x(control1, control2), y(control1, control2),
                        x(control2, end), y(control2, end));
    path.Append_st_fillsolid();
    path.Append_End();
    path.ProcessPath(start.x, start.y, true);
}

}  // namespace

OVPU TupBracketPos::height(OVPU x) const {
    return within_limits(slopevert(right.x - left.x, right.y - left.y, left.x, left.y, x));
}

void TupBracketPos::ProcessMaxSlope(bool above) {
    const OVPU run = right.x - left.x, rise = right.y - left.y;
    if (run <= 0) return;
    constexpr double kSteepest = 89;  // degrees
    const OVPU most = run * std::tan(std::clamp(TupMaxSlope / 10.0, 0.0, kSteepest) * std::numbers::pi / 180);
    if (OVPU(std::abs(rise.value)) <= most) return;
    const bool rising = rise > 0;
    const OVPU allowed = rising ? most : -most;
    if (rising == above)
        right.y = left.y + allowed;
    else
        left.y = right.y - allowed;
}

void TupBracketPos::set_hooks(OVPU left_length, OVPU right_length) {
    leftHook = {left.x, left.y + left_length};
    rightHook = {right.x, right.y + right_length};
}

void TupBracketPos::leave_band(OVPU top, OVPU bottom, bool above) {
    const auto inside = [&](EPOINT a, EPOINT b) {
        return !(a.y >= top && b.y >= top) && !(a.y <= bottom && b.y <= bottom);
    };
    const auto move = [&](EPOINT& end, EPOINT& hook, bool up) {
        const OVPU by = up ? top - std::min(end.y, hook.y) : bottom - std::max(end.y, hook.y);
        end.y += by, hook.y += by;
    };
    const bool right_inside = inside(right, rightHook);
    if (inside(left, leftHook)) move(left, leftHook, right_inside ? above : right.y >= top);
    if (right_inside) move(right, rightHook, left.y >= top);
}

void TupBracketPos::leave_gap(OVPU from, OVPU to) {
    const auto on_line = [&](OVPU x) {
        x = std::max(std::min(x, right.x), left.x);
        return EPOINT{x, height(x)};
    };
    gapLeft = on_line(from), gapRight = on_line(to);
}

void TupBracketPos::draw(TupletBracket shape, bool has_gap, OVPU notehead_width) const {
    if (shape == kTupletStraight) {
        const SAVEPEN pen;
        GetGraphicsContext().CreateOrvenaPen(kPenWithFont, EFLOAT(DefTuplineWidth));
        if (has_gap) {
            draw_lines({leftHook, left, gapLeft});
            draw_lines({gapRight, right, rightHook});
        } else {
            draw_lines({leftHook, left, right, rightHook});
        }
    } else if (shape == kTupletCurve) {
        // The middle of the curve touches the line of a straight bracket, so that numbers stand right.
        const auto control = [&](EPOINT end, EPOINT hook, OVPU by) {
            return EPOINT{end.x + by, end.y + (end.y - hook.y) / 3};
        };
        const OVPU inset = notehead_width / 4;
        const auto curve = [&] {
            draw_slur({leftHook.x + inset, leftHook.y}, control(left, leftHook, 2 * inset),
                      control(right, rightHook, -2 * inset), {rightHook.x - inset, rightHook.y});
        };
        if (!has_gap) return curve();
        {
            const ClipScope clip({-kFarAway, kFarAway, gapLeft.x, -kFarAway});
            curve();
        }
        const ClipScope clip({gapRight.x, kFarAway, kFarAway, -kFarAway});
        curve();
    }
}

void draw_tuplet_slur(EPOINT number, OVPU width, OVPU space, OVPU notehead_width) {
    const EPOINT start{number.x - notehead_width, number.y + space};
    const EPOINT control{number.x, start.y + space / 2};
    const EPOINT other{control.x + width, control.y};
    draw_slur(start, control, other, {other.x + notehead_width, start.y});
}
