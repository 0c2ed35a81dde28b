#include "engine/graphics/contexts/context.h"

#include <gmock/gmock.h>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/curves.h"
#include "engine/graphics/paths/polycurves.h"
#include "support/drawing.h"

namespace {

// A bar of music with one of everything that the context draws.
void draw_all() {
    EGraphicsContext& context = GetGraphicsContext();
    context.ResetGraphicsContext();
    {
        const AntialiasScope crisp(false);
        for (int line = 0; line < 5; ++line)
            context.EGC_Line(OVPU(20), OVPU(100 + 24 * line), OVPU(460), OVPU(100 + 24 * line));
        context.EGC_VerticalLine(OVPU(460), OVPU(100), OVPU(196));
    }
    setfont(kFontClefs);
    context.EGC_Char('&', OVPU(30), OVPU(124));
    setfont(kFontNoteheads);
    context.CreateOrvenaPen(kPenWithDocument, OFIX(224));
    for (int note = 0; note < 4; ++note) {
        const OVPU x = OVPU(140 + 50 * note), y = OVPU(112 + 12 * note);
        const float right = context.EGC_Char(0xCF, x, y);
        context.EGC_Stem(right, y, OVPU(200 + 6 * note), kPenLeftOf);
    }
    const float first = 140 + context.GetStroke();
    context.EGC_Beam(first, OVPU(200), first + 150, OVPU(218), OVPU(12), kPenLeftOf, kPenCentred);

    const DPOINT arch[] = {{150, 90}, {200, 60}, {260, 60}, {300, 100}};
    FSlur(FBezier(arch), {0, 10}, {0, 10}, 1).DrawSlur();
    setfont(1, 12, kFontItalic);
    context.EGC_String("Allegro AVA, pi\x9F forte", OVPU(30), OVPU(250));
    setfont(1, 10, kFontUnderline);
    context.EGC_RotatedStringWide(u"rotated", {380, 210}, EROTATION(0.5));
    context.CreateOrvenaPen(kPenWithDocument, OVPU(4), 12, 6);
    context.EGC_Line(OVPU(20), OVPU(30), OVPU(200), OVPU(30));
    context.EGC_Rectangle(OVPU(230), OVPU(15), OVPU(60), OVPU(30), OVPU(3), true, 70);
    context.EGC_Ellipse(OVPU(340), OVPU(30), OVPU(60), OVPU(30), OVPU(3), false);
    context.EGC_Polygon(OVPU(420), OVPU(30), OVPU(40), OVPU(40), 5, OVPU(2), false);
}

// How much two pictures of one size differ, from 0 to 255 for each dot.
double difference(const platform::Image& a, const platform::Image& b) {
    double sum = 0;
    for (int y = 0; y < a.height(); ++y)
        for (int x = 0; x < a.width(); ++x) sum += std::abs(a.dot(x, y).red - b.dot(x, y).red);
    return sum / (double(a.width()) * a.height());
}

// The box around all that isn't white, in OVPU.
EFRECT ink(const support::Drawing& drawing, double dots) {
    const platform::Image& image = drawing.image();
    int left = image.width(), top = image.height(), right = 0, bottom = 0;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (image.dot(x, y).red > 200) continue;
            left = std::min(left, x), right = std::max(right, x + 1);
            top = std::min(top, y), bottom = std::max(bottom, y + 1);
        }
    }
    const auto y = [&](int v) { return float((image.height() - v) / dots); };
    return EFRECT(float(left / dots), y(top), float(right / dots), y(bottom));
}

}  // namespace

TEST(Context, draws_the_same_at_each_scaling) {
    std::vector<platform::Image> pictures;
    for (int percent : {100, 200, 400, 1000}) {
        const support::Drawing drawing(480, 290, float(percent));
        draw_all();
        drawing.save("graphics_" + std::to_string(percent));
        pictures.push_back(drawing.image());
    }
    // At smaller scalings lines are a whole dot wide, and so too dark to be compared.
    const platform::Image& picture = pictures[2];
    EXPECT_LT(difference(picture, pictures[3].scaled(picture.width(), picture.height())), 2.5);
}

TEST(Context, measuring_finds_what_painting_covers_and_paints_nothing) {
    struct Case {
        const char* name;
        void (*draw)(EGraphicsContext&);
        float slack = 1.5f;  // between bounds and ink, in OVPU
    };
    const Case cases[] = {
        {"line", [](EGraphicsContext& c) { c.EGC_Line(OVPU(50), OVPU(50), OVPU(90), OVPU(50)); }, 3},
        {"stem", [](EGraphicsContext& c) { c.EGC_Stem(OVPU(50), OVPU(50), OVPU(90)); }, 3},
        {"beam",
         [](EGraphicsContext& c) {
             c.EGC_Beam(OVPU(40), OVPU(60), OVPU(90), OVPU(70), OVPU(12), kPenCentred, kPenCentred);
         }},
        {"rectangle",
         [](EGraphicsContext& c) {
             c.EGC_Rectangle(OVPU(40), OVPU(50), OVPU(30), OVPU(20), OFIX(256), true);
         }},
        {"ellipse",
         [](EGraphicsContext& c) { c.EGC_Ellipse(OVPU(60), OVPU(60), OVPU(30), OVPU(20), OVPU(4), false); }},
        {"polycurve",
         [](EGraphicsContext& c) {
             POLYCURVE curve;
             curve.AddMoveTo({40, 40});
             curve.AddCurveTo({40, 100}, {90, 100}, {90, 40});
             c.EGC_PolyCurve(curve, true);
         },
         3},
        {"notehead",
         [](EGraphicsContext& c) {
             c.font.SetFont(kFontNoteheads);
             c.EGC_Char(0xCF, OVPU(50), OVPU(50));
         }},
        {"turned clef",
         [](EGraphicsContext& c) {
             c.font.SetFont(kFontClefs);
             c.EGC_RotatedChar('&', {220, 60}, EROTATION(1.5707963));
         }},
        {"text",
         [](EGraphicsContext& c) {
             c.font.SetFont(1, 10, 0);
             c.EGC_String("Hg", OVPU(40), OVPU(60));
         },
         16},  // a text covers its whole place in the line
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        support::Drawing drawing(300, 200, 400);
        const platform::Image empty = drawing.image();
        EOBJDATA measured, painted;
        {
            const MeasureScope measure;
            measured.StartOrvenaObject(kObjectAny);
            c.draw(GetGraphicsContext());
            measured.EndOrvenaObject();
        }
        EXPECT_EQ(difference(drawing.image(), empty), 0);

        painted.StartOrvenaObject(kObjectAny);
        c.draw(GetGraphicsContext());
        painted.EndOrvenaObject();
        EXPECT_EQ(painted.GetFloatBoundRect(), measured.GetFloatBoundRect());

        // Bounds are on the page: the 400 % are counted in.
        const eFloatBoundRect bounds = measured.GetFloatBoundRect();
        const EFRECT covered = ink(drawing, 1);
        EXPECT_NEAR(covered.left, bounds.left / 4, c.slack);
        EXPECT_NEAR(covered.right, bounds.right / 4, c.slack);
        EXPECT_NEAR(covered.top, bounds.top / 4, c.slack);
        EXPECT_NEAR(covered.bottom, bounds.bottom / 4, c.slack);
    }
}
