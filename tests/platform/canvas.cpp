#include "platform/drawing/canvas.h"

#include <gtest/gtest.h>

#include "platform/drawing/fonts.h"
#include "platform/drawing/images.h"
#include "platform/drawing/path.h"
#include "support/support.h"

using namespace platform;

TEST(Canvas, fills_strokes_clips_and_puts_its_state_back) {
    Image image(100, 100);
    image.fill(kWhite);
    {
        Canvas canvas(image);
        {
            Canvas::Scope scope(canvas);
            canvas.clip({0, 0, 50, 100});
            canvas.translate(10, 10);
            canvas.scale(2, 2);
            canvas.fill(Path().add_rectangle({0, 0, 40, 10}).add_rectangle({5, 2, 10, 8}), kBlack,
                        FillRule::even_odd);
            EXPECT_EQ(canvas.clip_bounds(), (Rect{-5, -5, 20, 45}));
        }
        EXPECT_EQ(canvas.transform(), Transform());
        canvas.line({0, 90}, {100, 90}, {.color = {255, 0, 0}, .width = 2});
    }
    EXPECT_EQ(image.dot(12, 12), kBlack);
    EXPECT_EQ(image.dot(25, 20), kWhite);  // the hole
    EXPECT_EQ(image.dot(55, 12), kWhite);  // clipped away
    EXPECT_EQ(image.dot(99, 89), (Color{255, 0, 0}));
    EXPECT_EQ(image.dot(99, 90), (Color{255, 0, 0}));
    EXPECT_EQ(image.dot(99, 91), kWhite);
}

TEST(Canvas, glyphs_cover_the_same_dots_as_their_outlines) {
    const Font font(kMusicFamily, 24);
    const uint32_t clef = font.glyph(kMusicPage + '&');
    const auto draw = [&](const Transform& placed, Point at, bool as_outline) {
        Image image(90, 90);
        image.fill(kWhite);
        Canvas canvas(image);
        canvas.transform(placed);
        if (as_outline)
            canvas.fill(Path().add(font.outline(clef), {1, 0, 0, 1, at.x, at.y}), kBlack);
        else
            canvas.glyph(font, clef, at);
        return image;
    };
    for (const Transform& placed : {Transform{}, Transform{1, 0, 0, 1, 3.4, -2.3},
                                    Transform{1.6, 0, 0, 1.6, 0.3, 0}, Transform{0, 1, -1, 0, 80, 0}}) {
        for (const Point at : {Point{20, 30}, Point{20.4, 30.9}, Point{-5.1, 30.3}}) {
            const Image glyph = draw(placed, at, false), outline = draw(placed, at, true);
            int most = 0;
            for (int y = 0; y < 90; ++y)
                for (int x = 0; x < 90; ++x)
                    most = std::max(most, std::abs(glyph.dot(x, y).red - outline.dot(x, y).red));
            EXPECT_LT(most, 60) << placed.dx << ' ' << at.x;
        }
    }
}

TEST(Fonts, bold_shows_where_a_family_has_no_bold_face) {
    const Font plain(kMusicFamily, 100), bold(kMusicFamily, 100, kBold);
    const uint32_t clef = plain.glyph(kMusicPage + '&');
    EXPECT_GT(bold.box(clef).width(), plain.box(clef).width() + 3);
    EXPECT_EQ(bold.advance(clef), plain.advance(clef));
}

TEST(Fonts, text_keeps_its_proportions_at_every_size) {
    const Font small(kSerifFamily, 0.5), large(kSerifFamily, 5000);
    ASSERT_FALSE(small.replaced());
    EXPECT_NEAR(small.width(u"Variations") * 10000, large.width(u"Variations"), 1e-6 * large.size());
    EXPECT_LT(large.kerning('A', 'V'), 0);
    EXPECT_EQ(large.kerning('f', 'i'), 0);  // a ligature isn't kerning
    EXPECT_EQ(platform::Font(platform::kSerifFamily, 100, platform::kItalic).kerning('f', 'o'),
              0);  // nor overhang
}
