#include <gtest/gtest.h>

#include "engine/engraving/signs/brackets.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/layout/passes/barlines.h"
#include "engine/layout/passes/repeat_bars.h"
#include "engine/layout/passes/staff_preview.h"
#include "engine/score/pitch/key.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "support/drawing.h"
#include "support/score_text.h"

namespace {

template <class Draw>
ERECT covered_by(Draw draw) {
    EOBJDATA drawn;
    drawn.StartOrvenaObject(kObjectAny);
    draw();
    drawn.EndOrvenaObject();
    return drawn.GetERECT();
}

TEST(Signs, BracketsInShapesCoverWhatDrawnOnesCover) {
    const support::Drawing drawing(600, 400);
    for (const BracketType kind : {kThickLine, kStraightBracket, kPianoBrace, kGroupBracket, kThinBracket}) {
        const OVPU x(60 * kind);
        EGraphicsPath path;
        path.SetPathFloat(true);
        path.Append_End();
        AddBracketToPath(path, 0, kind, 350, 50, x);
        const ERECT drawn = covered_by([&] { DoDrawBracket(kind, 50, 350, x, kDrawSign); });
        const ERECT shape = covered_by([&] { path.ProcessPath(0, 0, false); });
        EXPECT_NEAR(drawn.left.value, (x - DoDrawBracket(kind, 0, 0, x, kMeasureSign)).value, 1) << kind;
        EXPECT_NEAR(shape.right.value, drawn.right.value, 1) << kind;
        EXPECT_NEAR(shape.top.value, drawn.top.value, 1) << kind;
        EXPECT_NEAR(shape.bottom.value, drawn.bottom.value, 1) << kind;
    }
}

TEST(Signs, StaffOfADialogStaysInItsRectangle) {
    const support::Score score("4/4");
    const support::Drawing drawing(1000, 300, 400);
    const EKeySig key(linear_key(kMajor, -4));
    const TIMESIG metre(kMetre7_8As2And2And3);
    DrawStaffFrame({0, 20, 300, 600}, kWholeStaffFrame, 0, &key, &metre, 400);
    const int16_t wings = std::exchange(uRepeatWingStyle, 1);
    DrawRepeatBar({.backward = 1, .forward = 2}, 700, OVPU(198), OVPU(102), kDrawSign);
    uRepeatWingStyle = wings;
    drawing.save("staff-frame");

    const platform::Color paper = drawing.dot(2, 2);
    EXPECT_NE(drawing.dot(590, 150), paper);  // the middle line
    EXPECT_EQ(drawing.dot(610, 150), paper);
    EXPECT_EQ(drawing.dot(10, 150), paper);
}

}  // namespace
