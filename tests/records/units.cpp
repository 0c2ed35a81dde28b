#include "engine/records/units.h"

#include <gmock/gmock.h>

#include <cmath>

// Rounding decides where lines fall and texts wrap, so it must be the same on both sides of 0, and
// nothing may wrap around.
TEST(Units, RoundHalfAwayFromZeroAndSaturate) {
    EXPECT_EQ(rounded(2.5), 3);
    EXPECT_EQ(rounded(-2.5), -3);
    EXPECT_EQ(rounded(2.4f), 2);
    EXPECT_EQ(rounded(1e300), INT32_MAX);
    EXPECT_EQ(rounded(std::nan("")), 0);
    EXPECT_EQ(to_ovpu(OFIX(-95)), -1);
    EXPECT_EQ(to_ovpu(OFIX(-96)), -2);
    EXPECT_EQ(to_ovpu(OFIX::max()), 1 << 25);
    EXPECT_EQ(scaled(OVPU::max(), 3, 4), 1610612735);
    EXPECT_EQ(scaled(OVPU(-5), 1, -2), 3);
    EXPECT_EQ(OVPU(7) * 0.5, 4);
    EXPECT_EQ(OVPU(-7) / 2, -3);
    EXPECT_EQ(OVPU(int64_t(1) << 40), OVPU::max());
    EXPECT_EQ(OFIX(OVPU::max()), OFIX::max());
}

// What must not compile: units that mix, and variables without a unit.
template <class A, class B>
concept Adds = requires(A a, B b) {
    a + b;
};
static_assert(Adds<OFIX, OVPU> && Adds<OVPU, OVPU>);
static_assert(!Adds<ODU, OVPU> && !Adds<OVPU, DUNIT> && !std::is_convertible_v<OFIX, OVPU>);
