#include "engine/utility/rotation.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

constexpr double kDegree = std::numbers::pi / 180;

TEST(Rotation, ReadsBothStoredForms) {
    EROTATION quarter;
    quarter.SetDegrees(90);
    EXPECT_EQ(quarter.stored(), 0x20000000 + 157079);
    struct {
        uint32_t stored;
        double degrees;
    } const cases[] = {
        {0, 0},
        {0x20000000, 0},
        {512, 30},
        {1024 + 0x80000000, 90},
        {512 + 0x80000000, 150},
        {512 + 0xC0000000, 210},
        {512 + 0x40000000, 330},
        {5000, 90},
        {0x20000000 + 314160, 180},
    };
    for (const auto& c : cases) {
        const EROTATION rotation(static_cast<int32_t>(c.stored));
        EXPECT_NEAR(rotation.GetDegrees(), c.degrees, 0.001) << c.stored;
        EXPECT_NEAR(rotation.GetDegreesSigned(), c.degrees >= 180 ? c.degrees - 360 : c.degrees, 0.001)
            << c.stored;
        EXPECT_NEAR(rotation.GetSinTheta(kRotateBack), -std::sin(c.degrees * kDegree), 0.001) << c.stored;
        EXPECT_NEAR(rotation.GetCosTheta(kRotate), std::cos(c.degrees * kDegree), 0.001) << c.stored;
    }
}

TEST(Rotation, TakesTheDirectionOfAVector) {
    for (int degrees = -360; degrees < 720; degrees += 15) {
        const double y = 700 * std::sin(degrees * kDegree), x = 700 * std::cos(degrees * kDegree);
        const double expected = (degrees + 360) % 360;
        const double got = EROTATION(y, x).GetDegrees();
        EXPECT_NEAR(std::remainder(got - expected, 360), 0, 0.001) << degrees;
        EXPECT_LT(got, 360);
        EROTATION turned = EROTATION(degrees * kDegree);
        EXPECT_NEAR(std::remainder(turned.GetDegrees() - expected, 360), 0, 0.001) << degrees;
        turned.ConvertRotationToOld();
        EXPECT_NEAR(std::remainder(turned.GetDegrees() - expected, 360), 0, 2.6) << degrees;
    }
    EXPECT_TRUE(EROTATION(0, 5).IsNullRotation());
    EXPECT_TRUE(EROTATION(0, 0).IsNullRotation());
    EXPECT_TRUE(EROTATION(6.28318530717958).IsNullRotation());
    EXPECT_EQ(EROTATION(0, -5).stored(), 0x20000000 + 314159);
    EXPECT_NEAR((EROTATION(512) - EROTATION(1024)).GetDegreesSigned(), -60, 0.001);
}

TEST(Rotation, TurnsPointsAndBack) {
    EROTATION quarter;
    quarter.SetDegrees(90);
    EPOINT point{110, 50};
    EXPECT_TRUE(quarter.RotateShapePoint(point, {100, 50}, kRotate));
    EXPECT_EQ(point, (EPOINT{100, 60}));
    EXPECT_TRUE(quarter.RotateShapePoint(point, {100, 50}, kRotateBack));
    EXPECT_EQ(point, (EPOINT{110, 50}));
    EXPECT_FALSE(quarter.RotateShapePoint(point, point, kRotate));
    EXPECT_FALSE(EROTATION().RotateShapePoint(point, {0, 0}, kRotate));
    EXPECT_EQ(quarter.CalcXYComponentsOFIX(640), (OFIXPOINT{0, 640}));

    std::array<DPOINT, 4> corners;
    ASSERT_TRUE(quarter.RotateShapeRect({0, 20, 40.5, 0}, corners, {0, 0}, kRotate));
    EXPECT_EQ(CalcBoundRectForRotatedRect(corners), (ERECT{-19, 40, 0, 0}));
}

}  // namespace
