#include "engine/graphics/picture.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/current_document.h"
#include "support/drawing.h"
#include "support/pictures.h"

namespace {

std::string text_of(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string tiff(int width, int height, double across, double down,
                 platform::Color color = platform::kBlack) {
    platform::Image image(width, height);
    image.fill(color);
    image.set_dots_per_inch(across, down);
    return text_of(image.encode("tif"));
}

std::string eps(const std::string& box, const std::string& program = "") {
    return "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: " + box + "\n%%EndComments\n" + program + "\n%%EOF\n";
}

std::string with_preview(const std::string& program, const std::string& preview, uint32_t length,
                         uint16_t checksum = 0xFFFF) {
    constexpr uint32_t kHead = 30;
    const uint32_t head[] = {
        0xC6D3D0C5, kHead, uint32_t(program.size()), 0, 0, kHead + uint32_t(program.size()), length};
    return std::string(reinterpret_cast<const char*>(head), sizeof head) +
           std::string(reinterpret_cast<const char*>(&checksum), 2) + program + preview;
}

platform::FilePath written(const std::string& file) {
    const platform::FilePath path = platform::temporary_folder() / "picture";
    platform::replace_file(path, file);
    return path;
}

const std::string kProgram = eps("10 20 110 70");

TEST(Pictures, KnowTheirSizeAndWhatShows) {
    const std::string fax = tiff(204, 98, 204, 98), tag_of_unit("\x28\x01\x03\x00", 4);
    std::string without_unit = fax;
    if (const size_t at = fax.find(tag_of_unit); at != fax.npos) without_unit[at + 8] = 1;
    const struct {
        std::string what, file;
        EFILE_TYPE kind;
        EPOINT size;  // 0: unreadable
        bool shows = false;
        std::string program = {};
    } cases[] = {
        {"300 dpi", tiff(600, 300, 300, 300), kTiffFile, {576, 288}, true},
        {"a fax", fax, kTiffFile, {288, 288}, true},
        {"no resolution", without_unit, kTiffFile, {816, 392}, true},
        {"tiny", tiff(10, 40, 72, 72), kTiffFile, {18, 72}, true},
        {"cut", tiff(600, 300, 300, 300).substr(0, 60), kTiffFile, {0, 0}},
        {"PICT", support::pict(100, 50, "200 0 0"), kPictFile, {400, 200}, true},
        {"black PICT", support::pict(100, 50, "0 0 0"), kPictFile, {0, 0}},
        {"no PICT", std::string(600, 'x'), kPictFile, {0, 0}},
        {"EPS", kProgram, kEpsFile, {400, 200}, false, kProgram},
        {"cut off", eps("0.9 0.9 100.9 50.9"), kEpsFile, {400, 200}, false, eps("0.9 0.9 100.9 50.9")},
        {"at the end",
         eps("(atend)", "%%BoundingBox: 10 20 110 70"),
         kEpsFile,
         {400, 200},
         false,
         eps("(atend)", "%%BoundingBox: 10 20 110 70")},
        {"never", eps("(atend)"), kEpsFile, {0, 0}},
        {"three numbers", eps("0 0 100"), kEpsFile, {0, 0}},
        {"huge", eps("0 0 2000000000 -5"), kEpsFile, {32767, 1}, false, eps("0 0 2000000000 -5")},
        {"preview", with_preview(kProgram, fax, uint32_t(fax.size())), kEpsFile, {400, 200}, true, kProgram},
        {"lying head", with_preview(kProgram, fax, 0xFFFFFFFF), kEpsFile, {400, 200}, false, kProgram},
        {"any other", text_of(platform::Image(9, 9).encode("png")), kUnknownFile, {0, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Picture picture(written(c.file), c.kind);
        EXPECT_EQ(picture.size(), c.size);
        EXPECT_EQ(!picture.image().empty(), c.shows);
        EXPECT_EQ(text_of(picture.eps().program), c.program);
    }
}

TEST(Pictures, OnlyPaperRunsAProgram) {
    const StCurrentDocument document(1);
    const std::string red = "1 0 0 setrgbcolor 10 20 100 50 rectfill showpage";
    Picture picture(written(eps("10 20 110 70", red)), kEpsFile);
    const support::Drawing drawing(400, 200);
    EXPECT_FALSE(picture.draw(ERECT{0, 200, 400, 0}));
    GState::CurGState.output_state = kOutputPrinting;
    EXPECT_TRUE(picture.prepare_for_paper());
    EXPECT_TRUE(picture.draw(ERECT{0, 200, 400, 0}));
    EXPECT_EQ(drawing.dot(200, 100), (platform::Color{255, 0, 0}));

    const std::string hostile[] = {
        "(/etc/passwd) (r) file 100 string readstring pop print quit",
        "(/tmp/quillet-was-here) (w) file closefile showpage",
        "(%pipe%touch /tmp/quillet-was-here) (w) file closefile showpage",
    };
    for (const std::string& program : hostile)
        EXPECT_FALSE(Picture(written(eps("0 0 10 10", program)), kEpsFile).prepare_for_paper()) << program;
    EXPECT_FALSE(std::filesystem::exists("/tmp/quillet-was-here"));
}

TEST(Pictures, TheScreenNeedsTheWholeOnlyForANewSize) {
    const StCurrentDocument document(1);
    const platform::FilePath path = written(tiff(4000, 2000, 1200, 1200, {0, 200, 0}));
    Picture picture(path, kTiffFile);
    const support::Drawing drawing(400, 200);
    GState::CurGState.output_state = kOutputScreen;
    const auto draw = [&](OVPU width) { return picture.draw(ERECT{0, 200, width, 0}); };
    EXPECT_TRUE(draw(400));
    const int64_t whole = picture.memory();
    picture.drop_whole();
    EXPECT_LT(picture.memory(), whole / 10);
    std::filesystem::rename(path, path.string() + "-gone");
    EXPECT_TRUE(draw(400) && draw(300));
    EXPECT_EQ(drawing.dot(10, 100), (platform::Color{0, 200, 0}));
    std::filesystem::rename(path.string() + "-gone", path);
    EXPECT_TRUE(draw(8000));
    EXPECT_GE(picture.memory(), whole);
}

TEST(Pictures, HaveAFrameWithTheirNameInstead) {
    const StCurrentDocument document(1);
    SetupTamsorFonts();
    const support::Drawing drawing(400, 400, 400);
    DrawPicturePlaceholder("Titelblatt.eps", ERECT{50, 350, 350, 50});
    EXPECT_NE(drawing.dot(54, 300), platform::kWhite);
    EXPECT_EQ(drawing.dot(100, 300), platform::kWhite);
    drawing.save("picture-frame");
}

}  // namespace
