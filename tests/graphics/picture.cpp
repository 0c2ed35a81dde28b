#include "engine/graphics/picture.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/current_document.h"
#include "support/drawing.h"

namespace {

std::string text_of(const std::vector<std::byte>& bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string black_image(const char* format) {
    platform::Image image(36, 18);
    image.fill(platform::kBlack);
    image.set_dots_per_inch(144);
    return text_of(image.encode(format));
}

std::string eps_with(const std::string& program, const std::string& preview, uint32_t preview_length) {
    constexpr uint32_t kHead = 28;
    const uint32_t head[] = {
        0xC6D3D0C5, kHead, uint32_t(program.size()), 0, 0, kHead + uint32_t(program.size()), preview_length};
    return std::string(reinterpret_cast<const char*>(head), kHead) + program + preview;
}

TEST(Pictures, ShowTheirDotsOrAFrameAndKeepTheirPostScript) {
    const StCurrentDocument document(1);
    SetupTamsorFonts();
    const std::string program = "%!PS-Adobe-3.0 EPSF-3.0\n", tiff = black_image("tif");
    const struct {
        std::string file;
        bool shows;
        std::string postscript;
    } cases[] = {
        {black_image("png"), true, ""},
        {black_image("png").substr(0, 40), false, ""},
        {program, false, program},
        {eps_with(program, tiff, uint32_t(tiff.size())), true, program},
        {eps_with(program, tiff, 0xFFFFFFFF), false, program},
        {"\xC5\xD0\xD3\xC6", false, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const Picture picture(std::as_bytes(std::span(c.file)), "Titelblatt.eps");
        EXPECT_EQ(text_of(picture.postscript()), c.postscript);
        EXPECT_EQ(picture.size(), (c.shows ? EPOINT{72, 36} : EPOINT{288, 288}));

        const support::Drawing drawing(400, 400, 400);
        picture.draw(ERECT{50, 350, 350, 50});
        EXPECT_EQ(drawing.dot(100, 300) == platform::kWhite, !c.shows);
        EXPECT_NE(drawing.dot(50, 300), platform::kWhite);
        drawing.save("picture");
    }
}

}  // namespace
