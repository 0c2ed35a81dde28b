// PostScript listings through the menus of the whole program, the preview, and pages as EPS pictures.
#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/documents/printing/eps_export.h"
#include "app/documents/printing/listing_dialog.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/view/print_look.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/records/tags.h"
#include "engine/score/pages/pages.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

namespace fs = std::filesystem;
using platform::command;
using testing::ElementsAre;
using testing::HasSubstr;

std::string judge(const std::string& command, const fs::path& file) {
    std::string said;
    FILE* pipe = popen((command + " '" + file.string() + "' 2>&1").c_str(), "r");
    for (int c; (c = fgetc(pipe)) != EOF;) said += char(c);
    EXPECT_EQ(pclose(pipe), 0) << said;
    return said;
}

std::string words(const fs::path& file) {
    return judge("gs -q -dNOPAUSE -dBATCH -dSAFER -sDEVICE=txtwrite -o -", file);
}

class Listings : public testing::Test {
protected:
    Listings() {
        gPSListingPaper = {};
        platform::replace_file_dialogs([this](const platform::FileQuestion& question) {
            proposed.push_back(question.name);
            if (when_saving) when_saving();
            if (proposed.size() > most_files) return platform::FileAnswer();
            return platform::FileAnswer{.files = {program.home() / question.name}};
        });
        document = Document::OpenDocument({}, kNewFromDefaults);
        const StUndoOff off;
        const support::Score score(
            "4/4 | | |\ntreble: 1c5 | 1d5 | 1e5 | 1f5\n  verse 1: Grüß dé jä la\nbass: 1c3 | 1d3 | 1e3 | "
            "1f3\n"
            "name 1 \"Flute\" \"Fl.\"\nname 2 \"Cello\" \"Vc.\"",
            document->number());
        PackGlobals();
        SweepDeleteOthers(kPageTag);
        support::space_music();
        recalc(kScoreStaves);
        NewUpdateMusicView(kUpdateNow);
        document->SetModified(false);
    }
    ~Listings() override {
        platform::replace_file_dialogs({});
        platform::refuse_file_step = {};
        gPSListingPaper = {};
    }

    support::Program program;
    Document* document;
    std::vector<std::string> proposed;
    size_t most_files = 9;
    std::function<void()> when_saving;
};

void accept(EDLG dialog) { press(dialog, 1); }

TEST_F(Listings, HoldTheScoreAndChangeNothing) {
    const std::string before = support::all_records();
    const DialogScripts scripts({[](EDLG d) {
        SetDlgFocus(d, 10);
        EXPECT_FALSE(IsRadioButtonChecked(d, 9)) << "Tab only passes by";
        SetDlgItemText(d, 10, "1");
        SendDlgMessage(d, WM_COMMAND, 10, 0);
        EXPECT_TRUE(IsRadioButtonChecked(d, 9));
        press(d, 15);
        press(d, 1);
    }});
    program.choose(command("CmPS"));
    ASSERT_THAT(proposed, ElementsAre(document->GetDescriptor() + ".ps"));
    EXPECT_THAT(words(program.home() / proposed[0]), HasSubstr("Grüß"));
    EXPECT_TRUE(gPSListingPaper.page.lengthwise);
    EXPECT_TRUE(support::all_records() == before);
    EXPECT_FALSE(document->IsModified());
}

// The second one is declined.
TEST_F(Listings, OfPartsGetFilesOfTheirOwn) {
    const DialogScripts scripts({[](EDLG d) { press(d, 6), press(d, 1); }, accept});
    const std::string before = support::all_records();
    most_files = 1;
    program.choose(command("CmPS"));
    ASSERT_EQ(proposed.size(), 2u);
    EXPECT_THAT(proposed[1], HasSubstr(" - Cello.ps"));
    EXPECT_THAT(words(program.home() / proposed[0]), HasSubstr("Grüß"));
    EXPECT_FALSE(fs::exists(program.home() / proposed[1]));
    EXPECT_TRUE(support::all_records() == before);
}

TEST_F(Listings, ACancelOrAFullDiskLeavesTheOldFile) {
    const DialogScripts scripts({accept, accept});
    const fs::path file = program.home() / (document->GetDescriptor() + ".ps");
    std::ofstream(file) << "old";
    constexpr int kReplace = 1;
    const platform::AlertRecorder told({kReplace, kReplace});
    when_saving = [] { platform::post([] { press(EDLG(platform::active_window()), 1); }); };
    program.choose(command("CmPS"));
    EXPECT_EQ(told.alerts.size(), 1u);

    when_saving = [] {
        platform::refuse_file_step = [](platform::FileStep step, const fs::path&) {
            return step == platform::FileStep::kWrite ? make_error_code(std::errc::no_space_on_device)
                                                      : std::error_code();
        };
    };
    program.choose(command("CmPS"));
    platform::refuse_file_step = {};
    ASSERT_EQ(told.alerts.size(), 3u);
    EXPECT_THAT(told.alerts[2].explanation, HasSubstr("disk is full"));
    EXPECT_EQ(fs::file_size(file), 3u);
}

TEST_F(Listings, ThePreviewShowsPaperUntilAKeyEndsIt) {
    std::function<void()> look = [&look] {
        shell::in_print_look() ? platform::robot::press_key(platform::kEscapeKey) : platform::post(look);
    };
    const bool colored = GetUseOrvenaColoring();
    platform::post(look);
    program.choose(command("PSPr"));
    EXPECT_FALSE(shell::in_print_look());
    EXPECT_EQ(GetUseOrvenaColoring(), colored);
}

// Each page is a picture that covers what it claims. Who lacks a font is told first.
TEST_F(Listings, PagesBecomePictures) {
    const StUndoOff off;
    SetOrvenaFontInfo(1, "Lost Font", {});
    const DialogScripts scripts({[](EDLG d) {
        EXPECT_THAT(GetDlgItemText(d, 3), HasSubstr("Lost Font"));
        press(d, 1);
    }});
    const ERECT region{288, 3000, 1200, 2000};
    const EXP_GRAPHIC_SETTINGS settings{
        .folder = program.home(), .name = "Page %d%s.eps", .list = kScoreStaves, .region = region};
    EXPECT_TRUE(ExportEPS(settings, {}).Export());
    const std::string claimed = "%%BoundingBox: 72 500 300 750\n", file = program.home() / "Page 1%s.eps";
    std::ifstream stream(file);
    EXPECT_THAT(std::string(std::istreambuf_iterator<char>(stream), {}), HasSubstr(claimed));

    constexpr double kRounding = 0.01;
    const std::string ink = judge("gs -q -dNOPAUSE -dBATCH -dSAFER -sDEVICE=bbox", file);
    double left, bottom, right, top;
    ASSERT_EQ(std::sscanf(ink.substr(ink.find("%%Hi")).c_str(), "%%%%HiResBoundingBox: %lf %lf %lf %lf",
                          &left, &bottom, &right, &top),
              4)
        << ink;
    EXPECT_NEAR(left, 72, kRounding);  // staff lines go on beyond both sides
    EXPECT_NEAR(right, 300, kRounding);
    EXPECT_GE(bottom, 500);
    EXPECT_LE(top, 750);
}

}  // namespace
