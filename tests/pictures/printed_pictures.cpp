// What paper gets of pictures, judged by other programs.
#include "app/documents/printing/print_settings.h"
#include "pictures/open_pictures.h"
#include "platform/child_process.h"
#include "platform/windows/alerts.h"
#include "support/support.h"

using namespace platform;
using testing::ContainsRegex;
using testing::HasSubstr;

namespace {

constexpr Color kOrange{255, 128, 0};

class PrintedPictures : public OpenPictures {
protected:
    PrintedPictures() {
        job_answerer = [this](const PrintQuestion&, PrintJob& job) { return job.file = pdf, true; };
        gPrintSettings = {};
    }
    ~PrintedPictures() override { job_answerer = {}; }

    void add_eps(const std::string& program) {
        Edit edit(kUndoNameQuiet);
        support::place_picture(MakeGraphicID(kPageGraphicTag, 1, -2, -1),
                               support::write_eps(home_file("art.eps"), program),
                               {.x = 1000, .y = -20, .width = 240, .height = 160});
        edit.end();
    }
    FilePath home_file(const char* name) const { return program.home() / name; }
    static std::vector<std::byte> output(std::vector<std::string> command) {
        return run_child({.command = std::move(command), .input = {}}).value_or(std::vector<std::byte>());
    }
    Image page() const {
        const Image image = Image::decode(output({"pdftoppm", "-r", "72", pdf})).value_or(Image());
        image.save(support::picture_path("pictures-printed"));
        return image;
    }

    const FilePath pdf = program.home() / "out.pdf";
    const AlertRecorder person;
};

TEST_F(PrintedPictures, KeepAllTheirDotsAndEpsIsDrawnByItsProgram) {
    support::write_tiff(home_file("page.tif"), kRed, 1200, 800);
    add_eps("1 0.5 0 setrgbcolor 0 0 60 40 rectfill");
    program.choose(command("prnt"));
    const std::vector<std::byte> list = output({"pdfimages", "-list", pdf});
    EXPECT_THAT(std::string(reinterpret_cast<const char*>(list.data()), list.size()),
                testing::AllOf(ContainsRegex(" 1200 +800 "), ContainsRegex(" 500 +33[34] ")));
    for (const Color color : {kRed, kGreen, kBlue, kOrange}) EXPECT_GT(support::dots_of(page(), color), 50);
    EXPECT_TRUE(person.alerts.empty());
}

TEST_F(PrintedPictures, AnEpsThatFailsIsAFrameAndTold) {
    add_eps("this is no program");
    program.choose(command("prnt"));
    EXPECT_EQ(support::dots_of(page(), kOrange), 0);
    EXPECT_GT(support::dots_of(page(), kRed), 50);
    ASSERT_EQ(person.alerts.size(), 1u);
    EXPECT_THAT(person.alerts[0].text + person.alerts[0].explanation, HasSubstr("art.eps"));
}

}  // namespace
