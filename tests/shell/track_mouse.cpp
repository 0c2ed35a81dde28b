#include "app/shell/track_mouse.h"

#include <gtest/gtest.h>

#include "app/shell/life/program_options.h"
#include "app/shell/tool_messages.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/view.h"
#include "platform/windows/windows.h"
#include "support/program.h"

using namespace platform;

namespace {

struct Pad : View {
    void mouse(const Event& event) override {
        if (event.kind == EventKind::mouse_down) pressed(ToEHPOINT(event.point));
    }
    std::function<void(EHPOINT)> pressed;
};

class Tracking : public testing::Test {
protected:
    Tracking() { window.show(); }

    // Drags in four even steps, and answers whether one was accepted.
    bool drag(Point by, uint16_t modifiers, TConstrainCode constraint, bool accept = true) {
        bool moved = false;
        steps.clear();
        auto& pad = static_cast<Pad&>(window.content());
        pad.pressed = [&](EHPOINT start) {
            moved = TrackMouse(start, constraint,
                               [&](const DragState& drag) { return steps.push_back(drag), accept; });
        };
        robot::drag(pad, {50, 50}, {50 + by.x, 50 + by.y}, modifiers);
        run_waiting();
        return moved;
    }

    support::Program program;
    Window window{kFirstModeless, std::make_unique<Pad>()};
    std::vector<DragState> steps;
};

}  // namespace

TEST_F(Tracking, KeepsToOneAxisWhenAsked) {
    const struct {
        TConstrainCode constraint;
        uint16_t modifiers;
        bool automatic;
        Point by, goes;
    } cases[] = {
        {kNeverConstrain, kShift, false, {20, 8}, {20, 8}},
        {kAlwaysConstrain, 0, false, {8, -20}, {0, -20}},
        {kAlwaysConstrain, 0, false, {-12, 12}, {-12, 0}},
        {kAlwaysConstrain, 0, false, {2, 1}, {0, 0}},
        {kConstrainByShift, 0, false, {20, 8}, {20, 8}},
        {kConstrainByShift, kShift, false, {3, 1}, {3, 0}},
        {kConstrainByShift, kShift, true, {20, 8}, {20, 8}},
        {kConstrainByShift, 0, true, {20, 8}, {20, 0}},
    };
    for (const auto& c : cases) {
        gAutoConstrain = c.automatic;
        const bool moved = drag(c.by, c.modifiers, c.constraint);
        EXPECT_EQ(moved ? ToViewPoint(steps.back().total.dots) : Point(), c.goes) << &c - cases;
        EXPECT_EQ(moved, c.goes != Point());
    }
}

TEST_F(Tracking, StepsAddUpToTheWholeAndRefusedOnesComeAgain) {
    const ESCALING scaling(730);  // a dot is less than half an OVPU
    drag({4, 4}, 0, kNeverConstrain);
    OVPU x, y;
    for (const DragState& drag : steps) x += drag.step.ovpu.x, y += drag.step.ovpu.y;
    EXPECT_EQ(x, GState::CurGState.HUNITtoOVPU_X(4));
    EXPECT_EQ(y, -x);
    EXPECT_GT(x, 0);

    EXPECT_FALSE(drag({40, 0}, 0, kNeverConstrain, false));
    EXPECT_EQ(steps.back().step.dots.h, 40);
}
