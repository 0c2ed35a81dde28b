// Printing through the menus of the whole program. Poppler's tools judge the files.
#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/items/user_units.h"
#include "app/documents/printing/job_dialog.h"
#include "app/documents/printing/page_format_dialog.h"
#include "app/documents/printing/print_run.h"
#include "app/documents/printing/sheets.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/open_requests.h"
#include "app/shell/view/print_look.h"
#include "engine/engraving/expressions/tempo_marks.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/layout/pages/printed_pages.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/tags.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/text/page_texts.h"
#include "engine/text/staff_names.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

namespace fs = std::filesystem;
using platform::AlertRecorder;
using platform::command;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

std::string judge(const std::string& tool, const fs::path& file, const std::string& behind = {}) {
    std::string said;
    FILE* pipe = popen((tool + " '" + file.string() + "' " + behind).c_str(), "r");
    for (int c; (c = fgetc(pipe)) != EOF;) said += char(c);
    EXPECT_EQ(pclose(pipe), 0) << tool << ' ' << file;
    return said;
}

std::string repeated(const std::string& text, int times) {
    std::string all;
    while (times--) all += text;
    return all;
}

// Four staves on several pages; the last one rests but for its first measure.
std::string quartet() {
    const std::string tune = repeated("4c5 4d5 2e5 | ", 47) + "1c5\n";
    return "4/4" + repeated(" |", 47) + "\ntreble: " + tune + "  verse 1: Grüß dé jä\ntreble: " + tune +
           "treble: " + tune + "bass: 1c3\ntitle \"Sérénade\"\nname 1 \"Flute\" \"Fl.\"\n" +
           "name 2 \"../Violin\" \"Vl.\"\nname 3 \"../Violin\" \"Vl.\"\nname 4 \"Cello\" \"Vc.\"\n";
}

class Printing : public testing::Test {
protected:
    Printing() {
        gPrintSettings = {};
        platform::job_answerer = [this](const platform::PrintQuestion& question, platform::PrintJob& job) {
            ++dialogs;
            proposed = question.proposed_file;
            job.file = pdf;
            if (in_dialog) in_dialog(*question.options);
            return true;
        };
        document = Document::OpenDocument({}, kNewFromDefaults);
        const StUndoOff off;
        const support::Score score(quartet(), document->number());
        uPageFormat.pageWidth = 2381, uPageFormat.pageHeight = 3368;  // A4
        PackGlobals();
        SweepDeleteOthers(kPageTag);
        support::space_music();
        recalc(kScoreStaves);
        NewUpdateMusicView(kUpdateNow);
        document->SetModified(false);
    }
    ~Printing() override {
        platform::job_answerer = {};
        platform::paper_answerer = {};
        platform::refuse_file_step = {};
        gPrintSettings = {};
    }

    std::vector<std::string> pdfs() const {
        std::vector<std::string> names;
        for (const auto& entry : fs::recursive_directory_iterator(program.home()))
            if (entry.path().extension() == ".pdf")
                names.push_back(entry.path().lexically_relative(program.home()));
        std::ranges::sort(names);
        return names;
    }

    // Presses buttons of the status window, one each time that it looks for events.
    void press_in_status(std::vector<int16_t> buttons) {
        in_dialog = [this, buttons](platform::Form&) { press_next(buttons); };
    }
    void press_next(std::vector<int16_t> buttons) {
        if (buttons.empty()) return;
        platform::post([this, buttons] {
            press(EDLG(platform::active_window()), buttons.front());
            press_next({buttons.begin() + 1, buttons.end()});
        });
    }

    support::Program program;
    Document* document;
    fs::path pdf = program.home() / "Out.pdf", proposed;
    std::function<void(platform::Form&)> in_dialog;
    int dialogs = 0;
};

TEST_F(Printing, WritesThePagesAsTextAtTheirSizeAndChangesNothing) {
    const std::string before = support::all_records();
    ASSERT_GT(CountPages(), 1);
    program.choose(command("prnt"));
    EXPECT_EQ(proposed.filename(), document->GetDescriptor() + ".pdf");
    EXPECT_THAT(judge("pdfinfo", pdf),
                testing::AllOf(HasSubstr("595 x 842"),
                               testing::ContainsRegex("Pages: +" + std::to_string(CountPages()))));
    EXPECT_THAT(judge("pdftotext", pdf, "-"),
                testing::AllOf(HasSubstr("Sérénade"), HasSubstr("Grüß"), HasSubstr("jä")));
    EXPECT_EQ(support::all_records(), before);
    EXPECT_FALSE(document->IsModified());
}

TEST_F(Printing, WhatIsHiddenLeavesNoInkOnPaperNorInThePreview) {
    const auto ink = [this] {
        fs::remove(pdf);
        program.choose(command("prnt"));
        return judge("pdftoppm -gray -r 72", pdf);
    };
    const auto preview = [this] {
        const shell::StPrintLook look(false);
        program.picture("preview");
        std::ifstream picture(support::picture_path("preview"), std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(picture), {});
    };
    const auto write = [this](const std::string& music, const std::string& more = {}) {
        const support::Score score(music + "\n" + more, document->number());
        recalc(kScoreStaves);
    };
    const StUndoOff off;
    write("4/4\ntreble: 1c5");
    const std::string plain = ink(), plain_preview = preview();
    write("4/4\ntreble: 1c5", "ossia 1 1 250 60 1 1\npage-ossia 300 -1200 70 1 1 1 1");
    EXPECT_TRUE(ink() != plain);
    write("4/4 \"Allegro\"\ntreble: 1c5>[Em7]\"dolce\"",
          "  layer 2: 2f4 2g4\n  shapes: slur 1.1-1.2\ntitle \"^efx(hidden)Unseen\"");
    EXPECT_TRUE(ink() != plain);
    EXPECT_TRUE(preview() != plain_preview);

    SMARTSHAPE slur(1);
    slur.properties |= kShapeHidden;
    slur.Save();
    for (const int32_t number : {2, 3}) {
        HENTRY entry(number);
        entry.flags |= kIgnoredEntry;
        entry.SaveEntry();
    }
    ArticAssign accent(1, 0);
    accent.assignFlags |= kArticulationHidden;
    accent.SaveArticAssign(1, 0);
    ChordAssign chord;
    ASSERT_TRUE(chord.LoadChordAssign(1, 0));
    chord.SetHidden(true);
    chord.SaveChordAssign(1, 0);
    NoteExprAssign dolce;
    ASSERT_TRUE(dolce.LoadExprAssign(1, 0));
    dolce.noteAssignFlags |= kNoteExpressionIsHidden;
    dolce.SaveExprAssign(1, 0);
    MeasExprAssign allegro(1, 0);
    allegro.assignFlags |= kExpressionIsHidden;
    allegro.SaveExprAssign(1, 0);
    EXPECT_TRUE(ink() == plain);
    EXPECT_TRUE(preview() == plain_preview);
}

TEST_F(Printing, TheOptionsTabChoosesPagesAndMarks) {
    in_dialog = [](platform::Form& tab) {
        for (const int16_t item : {3, 5, 12}) tab.on_act(*tab.item(item), platform::Act::pressed);
        EXPECT_FALSE(tab.item(9)->enabled());
        tab.item(16)->set_text("2-1");
    };
    program.choose(command("prnt"));
    EXPECT_THAT(judge("pdfinfo", pdf),
                testing::AllOf(testing::ContainsRegex("Pages: +1\n"), HasSubstr("842 x 595")));
    EXPECT_THAT(judge("pdftotext -layout", pdf, "-"), testing::ContainsRegex("page 2.*page 1"));
    EXPECT_TRUE(gPrintSettings.pageLabels);
    EXPECT_THAT(gPrintSettings.pageRanges, IsEmpty());
    EXPECT_EQ(gPrintSettings.parity, kAllPages);
}

TEST_F(Printing, PageSetupIsKeptInTheDocumentAndDamageIsIgnored) {
    platform::paper_answerer = [](platform::Paper& paper) { return paper = {648, 864}, true; };
    program.choose(command("page"));
    EXPECT_TRUE(document->IsModified());
    gPrintSettings.pagesPerSheet = 2;  // which doesn't turn it
    program.choose(command("prnt"));
    EXPECT_THAT(judge("pdfinfo", pdf), HasSubstr("648 x 864"));

    const OTHERBLOCK too_long{{0xFFFF, 0xFFFF}};
    SaveOther(kPageSetupTag, 0, 0, &too_long);
    EXPECT_NE(GetPrintPageFormat(*document).paper.width, 648);
}

TEST_F(Printing, ACancelOrAFailureLeavesTheOldFile) {
    constexpr int16_t kResume = 1, kPause = 2, kCancel = 3;
    constexpr int kReplace = 1;
    std::ofstream(pdf) << "old";
    AlertRecorder told(std::vector(6, kReplace));
    press_in_status({kPause, kCancel});
    program.choose(command("prnt"));
    EXPECT_EQ(told.alerts.size(), 1u);

    in_dialog = [](platform::Form& tab) { tab.item(16)->set_text("99"); };
    program.choose(command("prnt"));
    ASSERT_EQ(told.alerts.size(), 3u);

    in_dialog = {};
    platform::refuse_file_step = [](platform::FileStep step, const fs::path&) {
        return step == platform::FileStep::kWrite ? make_error_code(std::errc::no_space_on_device)
                                                  : std::error_code();
    };
    program.choose(command("prnt"));
    platform::refuse_file_step = {};
    ASSERT_EQ(told.alerts.size(), 5u);
    EXPECT_THAT(told.alerts.back().explanation, HasSubstr("disk is full"));
    EXPECT_EQ(fs::file_size(pdf), 3u);

    press_in_status({kPause, kResume});
    program.choose(command("prnt"));
    EXPECT_GT(fs::file_size(pdf), 3u);
}

TEST_F(Printing, PartsGetFilesOfTheirOwnAndLeaveNoTrace) {
    program.choose(command("DiCP"));
    program.choose(command("undo"));
    SetPageScrollVal(CountPages(), kScrollAndRedraw);
    const std::string before = support::all_records();
    const bool modified = document->IsModified();
    std::ofstream(pdf) << "the score";

    press_in_status({3});
    program.choose(command("PrPt"));
    EXPECT_THAT(pdfs(), ElementsAre("Out.pdf"));
    EXPECT_EQ(support::all_records(), before);

    in_dialog = {};
    program.choose(command("PrPt"));
    EXPECT_THAT(pdfs(), ElementsAre("Out - ..-Violin 2.pdf", "Out - ..-Violin.pdf", "Out - Cello.pdf",
                                    "Out - Flute.pdf", "Out.pdf"));
    EXPECT_THAT(judge("pdftotext", program.home() / "Out - Cello.pdf", "-"), Not(HasSubstr("Grüß")));
    EXPECT_EQ(support::all_records(), before);
    EXPECT_EQ(document->IsModified(), modified);
    EXPECT_EQ(program.state_of(command("redo")), "enabled");
    EXPECT_EQ(GetPageScrollVal(), CountPages());

    constexpr int kReplace = 1, kCancel = 2;
    const AlertRecorder told({kCancel, kReplace});
    fs::remove(program.home() / "Out - Cello.pdf");
    program.choose(command("PrPt"));
    EXPECT_EQ(told.alerts.size(), 1u);
    platform::refuse_file_step = [left = 3](platform::FileStep step, const fs::path&) mutable {
        return step == platform::FileStep::kRename && left-- == 0
                   ? make_error_code(std::errc::no_space_on_device)
                   : std::error_code();
    };
    program.choose(command("PrPt"));
    ASSERT_EQ(told.alerts.size(), 3u);
    EXPECT_THAT(told.alerts.back().explanation, HasSubstr("3 files are written"));
    EXPECT_EQ(pdfs().size(), 4u);
}

TEST_F(Printing, StavesOfOneInstrumentAreOnePart) {
    const support::Score score(R"(4/4 |
treble: 1c5
treble: 1c5
bass: 1c3
treble: 1c5
bass: 1c3
bass: 1c2
treble: 1c5
name 1 "Alto" "A."
name 7 "Celesta" "Cel."
distances 250 300 250 310 320 250
brace 2-3 "Piano" "Pno."
brace 4-5 "Organ" "Org."
bracket 4-6 "Organ with Pedal" "Org."
bracket 2-7 "Keyboards" "Keyb.")",
                               2);
    const std::vector<PrintedPart> parts = PartsToPrint(kScoreStaves);
    EXPECT_THAT(parts, ElementsAre(PrintedPart{1}, PrintedPart{2, 3}, PrintedPart{4, 5, 6}, PrintedPart{7}));
    std::vector<std::string> names;
    for (const PrintedPart& part : parts) names.push_back(NameOfPart(kScoreStaves, part));
    EXPECT_THAT(names, ElementsAre("Alto", "Piano", "Organ", "Celesta"));

    const StPrintedPart organ(parts[2]);
    const IULIST staves(kPrintedStaves);
    ASSERT_EQ(staves.count(), 3);
    EXPECT_EQ(staves[0].separation - staves[1].separation, OVPU(310));
    EXPECT_EQ(staves[1].separation - staves[2].separation, OVPU(320));
}

TEST_F(Printing, APartIsAsHighAsItsOwnStaffAndGathersItsRests) {
    const OVPU of_score = SSPEC(2).GetSystemHeight(false);
    const StPrintedPart cello({4});
    const StPartLook look;
    EXPECT_GT(SSPEC(1).GetSystemHeight(false), of_score);  // negative
    EXPECT_EQ(MULTIMEASREST(2).endMeasure, 49);
    EXPECT_EQ(CountPages(), 1);
    EXPECT_FALSE(SavePageFormatRecords());
}

TEST_F(Printing, APartHasTheMeasuresThatTheScoreLeavesOut) {
    const support::Score score(
        "4/4 | | | | |\ntreble:\ntreble: | 8c5 8d5 8e5 8f5 8e5 8d5 8c5 8b4\nbass:\n"
        "hidden 2 1-3\nhidden 3 1-5",
        2);
    const auto is_hidden = [](int16_t staff, int16_t measure) {
        return STAFFSPEC(staff, measure, 0).has(kStaffIsHidden);
    };
    SpaceMeasure(2, DefaultLayoutOptions);
    const int16_t without_notes = MSPEC(2).width;
    const StPrintedPart both({2, 3});
    EXPECT_FALSE(is_hidden(2, 1) || is_hidden(3, 1));
    EXPECT_TRUE(is_hidden(3, 5)) << "there the other one shows";
    EXPECT_GT(MSPEC(2).width, without_notes);
}

TEST_F(Printing, APartHasNineLinesOnAPageAndItsNameOnlyOnTheFirst) {
    document = Document::OpenDocument({}, kNewFromDefaultFile);
    const StUndoOff off;
    const support::Score score("4/4" + repeated(" |", 199) +
                                   "\ntreble: " + repeated("4c5 4d5 4e5 4f5 | ", 199) +
                                   "1c5\ntreble: 1c5\nname 1 \"Flute\" \"Fl.\"",
                               document->number());
    support::space_music();
    recalc(kScoreStaves);
    const StPrintedPart flute({1});
    EXPECT_EQ(SystemsOfPage(2).size(), 9u);
    EXPECT_EQ(GetStaffName(1, 0, kStaffTrack), "Flute");
    EXPECT_EQ(GetStaffName(1, 0, kStaffTrack, {.full = false, .or_default = false}), "");
}

TEST_F(Printing, APartHasRoomForAllItsVerses) {
    const auto line_height = [this](const std::string& words) {
        const StUndoOff off;
        const support::Score score("4/4 | |\ntreble: 1c5 | 1c5\n" + words + "bass: 1c3 | 1c3\nbreak 2",
                                   document->number());
        recalc(kScoreStaves);
        const StPrintedPart voice({1});
        const StPartLook look;
        return SSPEC(2).GetSystemHeight(true);
    };
    const OVPU without = line_height("");
    EXPECT_EQ(line_height("  verse 1: la\n"), without);
    EXPECT_LT(line_height("  verse 7: la\n"), without - 4 * kStaffSpace);
}

TEST_F(Printing, TempoAndEndingsClearTheMusicOfEachPart) {
    const support::Score score(": 4/4 | 1. : | 2.\ntreble: 1c5 | 1c5 | 1c5\ntreble: 1c5 | 1c5 | 1e7",
                               document->number());
    recalc(kScoreStaves);
    SetTempoMark(3, 0, "", kQuarterNote, 112);
    const auto heights = [](int16_t staff) {
        const StPrintedPart part({staff});
        EXPECT_EQ(MeasExprAssign(3, 0).vertOffset > 2 * kStaffSpace, staff == 2);
        return std::pair(RepeatEndingStart(2).openVert, RepeatEndingStart(3).openVert);
    };
    EXPECT_EQ(heights(1), std::pair(int16_t(0), int16_t(0)));
    const auto [first, second] = heights(2);
    EXPECT_GT(second, 2 * kStaffSpace);
    EXPECT_EQ(first, second);  // they stand side by side
    EXPECT_EQ(RepeatEndingStart(3).openVert, 0);
}

TEST_F(Printing, LongTitlesAreBrokenOnTheNarrowPaperOfParts) {
    const support::Score score(
        "4/4 |\ntreble: 1c5\nbass: 1c3\ntitle \"Concerto for Flute and Orchestra\"\ncomposer \"Bach\"\ntop "
        "330",
        2);
    recalc(kScoreStaves);
    const auto height_of_composer = [] {
        PageTextAssign text;
        uint16_t page = 0;
        int16_t index = -1;
        while (text.SweepPageTextAssign(page, index) && text.GetAlignHorzLeft() != kAlignRight) {
        }
        return text.y;
    };
    const int16_t music = SSPEC(1).topMargin, composer = height_of_composer();
    for (const auto& [inches, lines_more] : {std::pair(8, 0), {4, 1}, {3, 2}}) {
        ExtractPartsInfo.pageFormat.pageWidth = inches * kOvpuPerInch.value;
        const StPrintedPart flute({1});
        EXPECT_NEAR(height_of_composer(), composer - lines_more * 110, lines_more * 10) << inches;
        EXPECT_LE(SSPEC(1).topMargin, music - lines_more * 100) << inches;
    }
    EXPECT_EQ(height_of_composer(), composer);
}

TEST_F(Printing, ARequestAsksOnceAndLeavesItsFilesClosed) {
    const fs::path first = program.home() / "One.tqs", second = program.home() / "Two.tqs";
    for (const fs::path& path : {first, second})
        fs::copy_file(platform::program_folder() / "data/components/default.ttm", path);
    RequestOpening({kPrintRequest, first, second});
    platform::run_waiting();
    EXPECT_EQ(dialogs, 1);
    EXPECT_THAT(pdfs(), ElementsAre("One.pdf", "Two.pdf"));
    EXPECT_THAT(Document::all(), ElementsAre(document));
    EXPECT_EQ(GetCurrentDocument(), document);
}

TEST_F(Printing, ARequestPrintsTheChosenPagesOfEachFileThatHasThem) {
    const fs::path first = program.home() / "One.tqs", brief = program.home() / "Short.tqs",
                   second = program.home() / "Two.tqs";
    const int pages = CountPages();
    ASSERT_GT(pages, 1);
    for (const fs::path& path : {first, second}) ASSERT_TRUE(document->SaveAsFile(ORVENAFILE(path)));
    fs::copy_file(platform::program_folder() / "data/components/default.ttm", brief);
    in_dialog = [](platform::Form& tab) { tab.on_act(*tab.item(3), platform::Act::pressed); };  // even ones
    const AlertRecorder told;
    RequestOpening({kPrintRequest, first, brief, second});
    platform::run_waiting();
    EXPECT_THAT(told.alerts, IsEmpty());
    EXPECT_THAT(pdfs(), ElementsAre("One.pdf", "Two.pdf"));
    EXPECT_THAT(judge("pdfinfo", program.home() / "Two.pdf"),
                testing::ContainsRegex("Pages: +" + std::to_string(pages / 2) + "\n"));
    RequestOpening({kPrintRequest, brief});
    platform::run_waiting();
    EXPECT_EQ(told.alerts.size(), 1u);
}

TEST_F(Printing, TheConcertPitchNoticeCanCancelAndBeSwitchedOff) {
    program.choose(command("DiCP"));
    const DialogScripts scripts({[](EDLG d) { press(d, 2); }, [](EDLG d) { press(d, 3), press(d, 1); }});
    for (int i = 0; i < 3; ++i) program.choose(command("prnt"));
    EXPECT_EQ(scripts.opened.size(), 2u);
    EXPECT_EQ(dialogs, 2);
}

void keep_picture(EDLG dialog, const std::string& name) {
    dialog.form()->picture().save(support::picture_path(name));
}

TEST_F(Printing, DialogsForPartsChangeOnlyWhatWasTyped) {
    const EXTRACTPARTSINFO before = ExtractPartsInfo;
    const DialogScripts scripts({
        [](EDLG d) {
            press(d, 11);
            SetDlgItemText(d, 14, "72e");
            SendDlgMessage(d, WM_COMMAND, 14, 0);
            EXPECT_EQ(GetDlgItemText(d, 19), "75 %");
            EXPECT_EQ(GetTamsorPopupIndex(d, 5), 1);
            EXPECT_FALSE(d.form()->item(54)->enabled());
            SetTamsorPopupByIndex(d, 65, kUnitCentimeters);
            SendDlgMessage(d, WM_COMMAND, 65, 0);
            keep_picture(d, "page-format");
            press(d, 1);
        },
        [](EDLG d) { SetDlgItemText(d, 10, "1"), keep_picture(d, "format-parts"), press(d, 2); },
        [](EDLG d) { press(d, 6), keep_picture(d, "copies"), press(d, 1); },
    });
    EXPECT_TRUE(KCPageFormatForParts().DoModal());
    EXPECT_FALSE(FormatPartsDialog(nullptr, ExtractPartsInfo));
    EXTRACTPARTSINFO wanted = before;
    std::swap(wanted.pageFormat.pageWidth, wanted.pageFormat.pageHeight);
    wanted.pageFormat.staffHeight = 72 * 16;
    EXPECT_EQ(ExtractPartsInfo, wanted);
    program.choose(command("undo"));
    EXPECT_EQ(ExtractPartsInfo, before);

    EXPECT_TRUE(DoScorePartsCopiesDialog());
    EXPECT_FALSE(gPrintSettings.printScore);
}

TEST(PrintedPages, AreChosenByRangeParityAndOrder) {
    const struct {
        int32_t first, last;
        PageParity parity;
        bool reverse;
        const char* ranges;
        std::vector<int16_t> pages;
    } cases[] = {
        {6, -1, kAllPages, false, "", {6, 7, 8}},         {9, 9999, kAllPages, false, "", {}},
        {1, 9999, kOddPages, true, "", {7, 5, 3, 1}},     {3, 6, kEvenPages, false, "", {4, 6}},
        {1, -1, kOddPages, true, "7-5, 2", {7, 6, 5, 2}}, {1, -1, kAllPages, false, "3 12 4", {3}},
        {1, -1, kAllPages, false, "7-", {7, 8}},          {1, -1, kAllPages, false, "all", {}},
        {1, -1, kAllPages, false, "3–4, 6", {3, 4, 6}},   {1, -1, kAllPages, false, "8, -2", {8, 1, 2}},
    };
    for (const auto& c : cases) {
        TPrintSettings options;
        options.firstPage = c.first, options.lastPage = c.last, options.parity = c.parity;
        options.reverse = c.reverse, options.pageRanges = c.ranges;
        EXPECT_EQ(SelectedPages(options, 8), c.pages) << c.first << ' ' << c.ranges;
    }
}

TEST(Sheets, HoldEveryPageWithItsMarks) {
    constexpr double kMarksReach = 162 / 4.;
    const platform::Paper papers[] = {{612, 792}, {595, 842}, {842, 595}};
    for (const platform::Paper& paper : papers)
        for (const platform::Paper& page : papers)
            for (const int32_t per_sheet : {1, 2, 4}) {
                TPrintSettings options;
                options.pagesPerSheet = per_sheet, options.registrationMarks = true;
                int32_t tile = 0, slot = 0;
                for (int i = 0; i < per_sheet; ++i) {
                    const PageImage at =
                        SetupSpecialEffects(options, page.width, page.height, paper, tile, slot);
                    const double scale = at.percent / 100.;
                    EXPECT_GE(std::min(at.left, at.top), kMarksReach * scale);
                    EXPECT_LE(at.left + (page.width + kMarksReach) * scale, paper.width);
                    EXPECT_LE(at.top + (page.height + kMarksReach) * scale, paper.height);
                }
                EXPECT_EQ(slot, 0);
            }
}

TEST(Sheets, TilesCoverThePageWhateverTheOverlap) {
    const struct {
        int32_t overlap, tiles;
        double last_left;
    } cases[] = {{0, 4, -595}, {144, 9, -1118}, {1'000'000, 9, -595}};
    for (const auto& c : cases) {
        TPrintSettings options;
        options.tilePages = true, options.tileOverlap = OVPU(c.overlap);
        int32_t tile = 0, slot = 0, count = 0;
        PageImage last;
        do last = SetupSpecialEffects(options, 1191, 1684, {595, 842}, tile, slot), ++count;
        while (tile);
        EXPECT_EQ(count, c.tiles);
        EXPECT_EQ(last.left, c.last_left);
        EXPECT_EQ(last.percent, 100);
    }
}

}  // namespace
