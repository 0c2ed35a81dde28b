// A document with a picture on its page, one in a measure and one in a shape, in the running program.
#include "app/documents/printing/print_commands.h"
#include "app/editing/measures/measures.h"
#include "pictures/open_pictures.h"
#include "platform/windows/alerts.h"
#include "support/support.h"

using namespace platform;

namespace {

class PicturesOnPages : public OpenPictures {
protected:
    using Seen = std::vector<bool>;  // red, green and blue
    Seen seen(const std::string& name) {
        run_waiting();
        program.picture(name);
        const auto shown = Image::load(support::picture_path(name));
        Seen colors;
        for (const Color color : {kRed, kGreen, kBlue})
            colors.push_back(support::dots_of(*shown, color) > 20);
        return colors;
    }
};

TEST_F(PicturesOnPages, ShowAtAnyZoomAndStayThroughEdits) {
    for (const int16_t percent : {50, 100, 200}) {
        ScaleMusicView(percent);
        const std::string name = "pictures-" + std::to_string(percent);
        EXPECT_EQ(seen(name), (Seen{true, true, true})) << percent;
    }
    ScaleMusicView(75);
    SetTmxView(kScrollingView);
    EXPECT_EQ(seen("pictures-scroll"), (Seen{false, true, true}));
    SetTmxView(kPageView);

    // The measure's goes along when measures come before it.
    const auto place = [] {
        TGRAPHIC record;
        int16_t staff = 0, measure = 0, index = -1;
        return SweepMeasGraphicAssign(staff, measure, index) ? measure : int16_t(0);
    };
    AddMeasure(2, 1);
    EXPECT_EQ(place(), 4);
    EXPECT_EQ(seen("pictures-inserted"), (Seen{true, true, true}));
    program.choose(command("undo"));
    EXPECT_EQ(place(), 2);
    EXPECT_EQ(seen("pictures-undone"), (Seen{true, true, true}));
}

TEST_F(PicturesOnPages, AMissingOneIsAFrameUntilThePageIsDrawnAnew) {
    std::filesystem::rename(program.home() / "page.tif", program.home() / "gone.tif");
    NewUpdateMusicView(0);
    EXPECT_EQ(seen("pictures-missing"), (Seen{false, true, true}));
    std::filesystem::rename(program.home() / "gone.tif", program.home() / "page.tif");
    EXPECT_EQ(seen("pictures-missing"), (Seen{false, true, true}));
    NewUpdateMusicView(0);
    EXPECT_EQ(seen("pictures-found"), (Seen{true, true, true}));
}

TEST_F(PicturesOnPages, WhatAnotherProgramReadsComesALittleLater) {
    std::filesystem::remove(program.home() / "page.tif");
    const FilePath file = program.home() / "page.pict";
    replace_file(file, support::pict(60, 40, "255 0 0"));
    Edit edit(kUndoNameQuiet);
    support::place_picture(MakeGraphicID(kPageGraphicTag, 1, -2, -1), file,
                           {.x = 100, .y = -20, .width = 240, .height = 160});
    edit.end();
    NewUpdateMusicView(0);
    Timer looks([] {});
    looks.repeat(100);
    run_until([&]() -> bool { return seen("pictures-pict")[0]; });
    EXPECT_EQ(seen("pictures-pict"), (Seen{true, true, true}));
}

}  // namespace
