#include "engine/graphics/contexts/gstate.h"

#include <gmock/gmock.h>

#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/scaling.h"

namespace {

class State : public testing::Test {
protected:
    void SetUp() override { state.ResetGState(100); }
    void TearDown() override { state = before_; }
    GState& state = GState::CurGState;

private:
    GState before_ = state;
};

}  // namespace

TEST_F(State, turns_document_units_into_dots_and_back) {
    EXPECT_EQ(state.OVPUtoHUNIT_X(10), 3);  // 2.5, away from zero
    EXPECT_EQ(state.OVPUtoHUNIT_X(-10), -3);
    EXPECT_EQ(state.HUNITtoOVPU_X(1), 4);
    EXPECT_EQ(state.OFIXtoHUNIT_Y(640), 3);

    // A page at (30, 20) in the window, 800 dots high.
    state.SetDeviceUpperLeft(30, 20);
    state.SetPageTop(800);
    EXPECT_EQ(state.OVPUtoDUNIT_Y(3200), 20);
    EXPECT_EQ(state.EPOINTtoEHPOINT({400, 0}), (EHPOINT{820, 130}));
    EXPECT_EQ(state.EHPOINTtoEPOINT({820, 130}), (EPOINT{400, 0}));

    // The end of a long scroll view at 1000 % is far beyond 16 bits.
    state.SetOrvenaScaling(100000, false);
    EXPECT_EQ(state.OVPUtoDUNIT_X(300 * 1000), 750030);
    // A negative scaling draws in document units.
    state.SetOrvenaScaling_Float(-1, -1, false);
    EXPECT_EQ(state.OVPUtoHUNIT_X(77), 77);
}

TEST_F(State, skips_only_what_lies_outside_the_clip_band) {
    state.clip_band = {0, 200, 100, 100, false};
    EXPECT_EQ(state.IsInVertClip(OVPU(0), OVPU(50)), GState::kInBand);  // the band is off
    state.clip_band.on = true;
    EXPECT_EQ(state.IsInVertClip(OVPU(50), OVPU(0)), GState::kBelow);
    EXPECT_EQ(state.IsInVertClip(OVPU(201), OVPU(300)), GState::kAbove);
    EXPECT_EQ(state.IsInVertClip(OVPU(100), OVPU(50)), GState::kInBand);
    EXPECT_EQ(state.IsInHorzClip(OVPU(101), OVPU(200)), GState::kRightOf);
    state.SetOrvenaScaling(5000, false);
    EXPECT_EQ(state.IsInHorzClip(OVPU(101), OVPU(200)), GState::kInBand);
}

TEST_F(State, scopes_put_scaling_and_font_size_back) {
    setfont(1, 12, 0);
    {
        const ESCALING half(50);
        EXPECT_EQ(state.document_scaling, 50);
        EXPECT_EQ(GetGraphicsContext().font.GetRequestedScaledFont().points, 6);
        EXPECT_EQ(state.OVPUtoHUNIT_X(80), 10);
    }
    EXPECT_EQ(state.OVPUtoHUNIT_X(80), 20);
    EXPECT_EQ(GetGraphicsContext().font.GetRequestedScaledFont().points, 12);
}

TEST_F(State, kinds_of_output_choose_the_context) {
    EXPECT_EQ(&state.SetOutputState(kOutputPrinting), &HardContext());
    EXPECT_EQ(&state.SetOutputState(kOutputPostScriptFile), &PScontext());
    EXPECT_EQ(state.context, &PScontext());
    EXPECT_EQ(&state.SetOutputState(kOutputLayout), &HardContext());
}
