#include "engine/graphics/paths/curves.h"

#include <gmock/gmock.h>

#include <array>
#include <cmath>
#include <functional>

#include "engine/graphics/contexts/scaling.h"

namespace {

using testing::DoubleNear;

constexpr DPOINT kArch[] = {{10, 20}, {30, 60}, {80, 60}, {110, 30}};

std::array<DPOINT, 4> points_of(const FBezier& curve) {
    std::array<DPOINT, 4> p;
    curve.GetControlPoints(p.data());
    return p;
}

double length_of(const LBezier& curve) {
    std::vector<DPOINT> points;
    FlattenCurve(curve.points, points, 128);
    double length = 0;
    for (size_t i = 1; i < points.size(); ++i)
        length += std::hypot(points[i].x - points[i - 1].x, points[i].y - points[i - 1].y);
    return length;
}

}  // namespace

TEST(Curves, stretch_so_that_one_end_only_rises) {
    const struct {
        const char* name;
        std::function<void(FBezier&)> change;
        DPOINT start, end;
    } cases[] = {
        {"end up", [](FBezier& c) { c.ScaleLiftEnd(15); }, {10, 20}, {110, 45}},
        {"end down", [](FBezier& c) { c.ScaleLiftEnd(-40); }, {10, 20}, {110, -10}},
        {"start up", [](FBezier& c) { c.ScaleLiftStart(15); }, {10, 35}, {110, 30}},
        {"start down", [](FBezier& c) { c.ScaleLiftStart(-40); }, {10, -20}, {110, 30}},
        {"turned",
         [](FBezier& c) { c.ScaleRotateAroundStart(EROTATION(std::atan2(10, 100)), kRotateBack); },
         {10, 20},
         {110, 20}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        FBezier curve(kArch);
        c.change(curve);
        EXPECT_NEAR(curve.start().x, c.start.x, 0.01);
        EXPECT_NEAR(curve.start().y, c.start.y, 0.01);
        EXPECT_NEAR(curve.end().x, c.end.x, 0.01);
        EXPECT_NEAR(curve.end().y, c.end.y, 0.01);
    }

    const DPOINT loop[] = {{5, 5}, {10, 40}, {-10, 40}, {5, 5}};
    FBezier curve(loop);
    curve.ScaleLiftEnd(10);
    curve.ScaleLiftStart(10);
    EXPECT_THAT(points_of(curve), testing::ElementsAreArray(loop));
}

TEST(Curves, relative_ones_become_absolute) {
    const DPOINT steps[] = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};
    FBezier curve(steps, FBezier::kRelative);
    curve.ChangeCPType(FBezier::kAbsolute);
    curve.ChangeCPType(FBezier::kAbsolute);
    EXPECT_THAT(points_of(curve),
                testing::ElementsAre(DPOINT{0, 0}, DPOINT{10, 0}, DPOINT{20, 10}, DPOINT{20, 20}));
}

TEST(Curves, are_cut_at_a_length) {
    LBezier rest{FBezier(kArch)};
    const double whole = length_of(rest);
    double left = 30;
    LBezier first;
    rest.TSplit(first, rest.TAtLength(left, 0.01));
    EXPECT_NEAR(length_of(first), 30, 0.05);
    EXPECT_NEAR(length_of(rest), whole - 30, 0.05);
    EXPECT_NEAR(left, 0, 0.05);

    left = whole + 7;
    EXPECT_EQ(LBezier{FBezier(kArch)}.TAtLength(left, 0.01), 1);
    EXPECT_NEAR(left, 7, 0.05);
}

// Slurs are thin at the tips and thick in the middle, whichever way they bow, and the same when measured.
TEST(Curves, slurs_taper) {
    const MeasureScope measure;
    for (int side : {1, -1}) {
        for (double slope : {0.0, 0.7}) {
            SCOPED_TRACE(side * (1 + slope));
            const double height = 30 * side;
            const DPOINT arch[] = {
                {0, 0}, {30, height + 30 * slope}, {70, height + 70 * slope}, {100, 100 * slope}};
            const FSlur slur(FBezier(arch), {0, 8}, {0, 8}, 1.5);
            DPOINT inner[4];
            slur.GetInnerPoints(inner);
            std::vector<DPOINT> outline;
            slur.CreatePointList(outline);
            ASSERT_EQ(outline.size(), 66);
            const auto thickness = [&](int i) {
                const DPOINT a = outline[i], b = outline[65 - i];
                return std::hypot(a.x - b.x, a.y - b.y);
            };
            EXPECT_NEAR(thickness(0), 1.5, 0.01);
            EXPECT_NEAR(thickness(32), 1.5, 0.01);
            EXPECT_GT(thickness(16), 5);
            for (int i = 1; i <= 16; ++i) EXPECT_GT(thickness(i), thickness(i - 1)) << i;
            // The body lies on the inner side.
            const DPOINT outside = outline[16], inside = outline[49];
            EXPECT_GT((outside.y - outside.x * slope) * side, (inside.y - inside.x * slope) * side);
        }
    }
}
