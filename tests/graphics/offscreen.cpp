#include "engine/graphics/contexts/offscreen.h"

#include <gmock/gmock.h>

#include <set>

#include "engine/graphics/fonts/interface_text.h"
#include "engine/graphics/fonts/text_outlines.h"
#include "platform/drawing/path.h"
#include "support/drawing.h"
#include "support/support.h"

namespace {

// The box around all dots that aren't white.
EHRECT ink(const platform::Image& image) {
    EHRECT r{DUNIT::max(), DUNIT::max(), DUNIT::min(), DUNIT::min()};
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (image.dot(x, y) == platform::kWhite) continue;
            r = {std::min(r.top, DUNIT(y)), std::min(r.left, DUNIT(x)), std::max(r.bottom, DUNIT(y + 1)),
                 std::max(r.right, DUNIT(x + 1))};
        }
    }
    return r;
}

platform::Image white(int width, int height) {
    platform::Image image(width, height);
    image.fill(platform::kWhite);
    return image;
}

}  // namespace

TEST(Offscreen, shows_what_was_drawn_where_both_rectangles_reach) {
    EOFFSCREEN offscreen({10, 10, 50, 90});
    {
        const EOFFSCREEN::Drawing drawing(offscreen, 100);
        HardContext().canvas().fill_rectangle({0, 0, 200, 200}, platform::kBlack);
    }
    struct Case {
        EHRECT place;
        EHPOINT from;
        EHRECT shown;
    };
    const Case cases[] = {
        {{0, 0, 100, 100}, {0, 0}, {10, 10, 50, 90}},
        {{20, 20, 30, 40}, {20, 20}, {20, 20, 30, 40}},
        {{0, 0, 20, 40}, {15, 80}, {0, 0, 20, 10}},  // ten dots before its right edge
    };
    for (const Case& c : cases) {
        platform::Image image = white(100, 100);
        {
            platform::Canvas canvas(image);
            offscreen.CopyImage(canvas, {60, 0, 90, 100});  // outside
            offscreen.CopyImage(canvas, c.place, c.from);
        }
        EXPECT_EQ(ink(image), c.shown);
    }
}

TEST(Paint, a_canvas_without_soft_edges_gets_none) {
    platform::Image image = white(100, 100);
    platform::Canvas canvas(image);
    canvas.set_smooth(false);
    const PaintScope paint(canvas, 100);
    const GrafGlobals at_origin;
    GState::CurGState.SetPageTop(100);
    EGraphicsContext& context = GetGraphicsContext();
    context.EGC_Line(OVPU(10), OVPU(10), OVPU(300), OVPU(170));
    context.EGC_Ellipse(OVPU(200), OVPU(200), OVPU(90), OVPU(70), OVPU(4), true);
    setfont(kFontClefs);
    context.EGC_Char('&', OVPU(40), OVPU(200));
    image.save(support::picture_path("without_soft_edges"));
    std::set<int> reds;
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 100; ++x) reds.insert(image.dot(x, y).red);
    EXPECT_THAT(reds, testing::ElementsAre(0, 255));
}

TEST(TextOutlines, fill_what_drawing_the_text_covers) {
    for (const double angle : {0., 0.7}) {
        const EROTATION rotation(angle);
        const support::Drawing filled(300, 300, 200);
        FPOINT end;
        setfont(1, 24, kFontItalic);
        const platform::Path path = Text2Paths(u"Adagio", {40, 60}, rotation, &end);
        HardContext().canvas().fill(path, platform::kBlack);
        const EHRECT outlines = ink(filled.image());
        FPOINT after;
        {
            const support::Drawing text(300, 300, 200);
            setfont(1, 24, kFontItalic);
            after = GetGraphicsContext().EGC_RotatedStringWide(u"Adagio", {40, 60}, rotation);
            const EHRECT letters = ink(text.image());
            EXPECT_NEAR(letters.left.value, outlines.left.value, 1);
            EXPECT_NEAR(letters.top.value, outlines.top.value, 1);
            EXPECT_NEAR(letters.right.value, outlines.right.value, 1);
            EXPECT_NEAR(letters.bottom.value, outlines.bottom.value, 1);
        }
        EXPECT_EQ(end, after);
    }
}

TEST(InterfaceText, is_aligned_in_its_rectangle_and_cut_to_it) {
    TSL_SIZE size;
    EXPECT_FALSE(TSL_GetTextExtentPoint("\xC3", size));
    EXPECT_EQ(size.width, 0);
    ASSERT_TRUE(TSL_GetTextExtentPoint("HHHH", size));

    const platform::Rect rect{50, 20, 50 + 3 * size.width, 20 + 3 * size.height};
    const auto draw = [&rect](std::string_view text, TSL_DT_XALIGN x, TSL_DT_YALIGN y, TSL_DT_TRUNCATE cut) {
        platform::Image image = white(800, 100);
        platform::Canvas canvas(image);
        TSL_DrawText(canvas, text, rect, x, y, cut);
        return ink(image);
    };
    const EHRECT left = draw("HHHH", kTextLeft, kTextBelowTop, kTextWhole);
    const EHRECT middle = draw("HHHH", kTextMiddle, kTextHalfway, kTextWhole);
    const EHRECT right = draw("HHHH", kTextRight, kTextOnBaseline, kTextWhole);
    EXPECT_NEAR((middle.left - left.left).value, size.width, 1);
    EXPECT_NEAR((right.left - left.left).value, 2 * size.width, 1);
    EXPECT_NEAR((middle.top - left.top).value, size.height, 1);
    EXPECT_NEAR(right.bottom.value, rect.top, 1);

    const std::string wide(40, 'H');
    EXPECT_GT(draw(wide, kTextLeft, kTextBelowTop, kTextWhole).right.value, rect.right);
    for (const TSL_DT_TRUNCATE cut : {kTextCutAtEnd, kTextCutInMiddle}) {
        const DUNIT end = draw(wide, kTextLeft, kTextBelowTop, cut).right;
        EXPECT_LE(end.value, rect.right + 1);
        EXPECT_GT(end.value, rect.right - size.width);
    }
}
