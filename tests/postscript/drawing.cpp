// What single drawings become in PostScript.
#include <gmock/gmock.h>

#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/picture.h"
#include "engine/layout/pages/print_state.h"
#include "engine/postscript/context.h"
#include "engine/postscript/page.h"
#include "engine/text/formatted_text.h"
#include "engine/text/text_objects.h"
#include "engine/utility/scoped_value.h"
#include "platform/drawing/images.h"
#include "support/score_text.h"

namespace {

using testing::HasSubstr;
using testing::IsEmpty;

// At a quarter of a dot for each OVPU.
std::string drawn(const std::function<void()>& draw, uint16_t output = kOutputPostScriptFile) {
    const support::Score score("4/4\ntreble: 1c5");
    const TmxOrvenaPrintState state(output, 72, false);
    GState::CurGState.ResetGState(100);
    PSFonts fonts(true);
    PSPage page(fonts);
    PostScriptContext().SetPage(&page);
    draw();
    PostScriptContext().SetPage(nullptr);
    return page.drawing.str();
}

size_t count(const std::string& text, const std::string& piece) {
    size_t found = 0;
    for (size_t at = 0; (at = text.find(piece, at)) != text.npos; ++at) ++found;
    return found;
}

TEST(PostScriptDrawing, WritesPenFontAndColourOnlyWhenTheyMayHaveChanged) {
    EGraphicsContext& context = PScontext();
    const auto draw = [&context] {
        context.EGC_Line(4.f, 8.f, 12.f, 16.f);
        context.EGC_String("a(b", 40.f, 0);
    };
    const std::string text = drawn([&] {
        context.CreateOrvenaPen(kPenWithDocument, 8.f);
        setfont(1, 12, 0);
        draw(), draw();
        { const ClipScope clip({0, 4, 4, 0}); }
        draw();
    });
    EXPECT_EQ(count(text, "1 2 elw m 3 4 elw L S\n"), 3u);
    EXPECT_EQ(count(text, "10 0 elw m (a\\(b) t\n"), 3u);
    for (const char* once : {"\n2 w\n", "0 setgray\n", " ff 12 scf stf\n"})
        EXPECT_EQ(count(text, once), 2u) << once;
}

// What one page ended with says nothing of the next.
TEST(PostScriptDrawing, ColoursAreTheCurrentOnes) {
    const auto line = [] { GetGraphicsContext().EGC_Line(4.f, 8.f, 12.f, 16.f); };
    EXPECT_THAT(drawn([&] { SetTrueOrvenaColor(ECOLOR_RED), line(); }), HasSubstr("1 0 0 setrgbcolor"));
    EXPECT_THAT(drawn(line), HasSubstr("0 setgray"));
}

TEST(PostScriptDrawing, PicturesKeepTheirProgramOrTheirDots) {
    const auto place = [](const std::string& file, EFILE_TYPE kind) {
        const platform::FilePath path = platform::temporary_folder() / "picture";
        platform::replace_file(path, file);
        return drawn([&] { Picture(path, kind).draw(EFRECT(0, 40.f, 80.f, 0)); });
    };
    const std::string eps = "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 10 10 20 30\n0 0 moveto\n";
    EXPECT_EQ(place(eps, kEpsFile),
              "10 10 20 30 0 2 0.5 0 0 epsBegin\n%%BeginDocument: EPS\n" + eps + "\n%%EndDocument\nepsEnd\n");
    EXPECT_THAT(place("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 10 10 10 30\n", kEpsFile), IsEmpty());

    platform::Image image(2, 1);
    image.fill({255, 0, 0});
    const std::vector<std::byte> tiff = image.encode("tif");
    EXPECT_THAT(place({reinterpret_cast<const char*>(tiff.data()), tiff.size()}, kTiffFile),
                HasSubstr("2 1 8 [ 2 0 0 -1 0 1 ]\n{currentfile picstr readhexstring pop} false 3 "
                          "colorimage\nff0000ff0000\n"));
}

// Other programs then edit it as a text.
TEST(PostScriptDrawing, ATextCanBeOneObject) {
    const auto draw = [](bool as_object) {
        const StValue options(gIllustratorOpts, ILLUSTRATOR_OPTS{as_object});
        return drawn(
            [] {
                FORMATTED_TEXT_BLOCK text;
                text.LoadFormattedTextBlock("Hm", {1, 12, 0}, ECOLOR_BLACK);
                text.m_Offset = {40, 400};
                text.Draw();
            },
            kOutputPostScript);
    };
    EXPECT_THAT(draw(true),
                testing::MatchesRegex("0 To\n1 0 -0 1 10 [0-9.]+ 0 Tp\nTP\n(.*\n)*.*\\(Hm\\) t\nTO\n"));
    EXPECT_EQ(count(draw(false), "To"), 0u);
}

}  // namespace
