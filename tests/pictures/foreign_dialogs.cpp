// The dialogs before exports and imports that this edition doesn't have.
#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/pictures/foreign/practice_dialogs.h"
#include "app/pictures/foreign/scanned_score_dialogs.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/store/options/option_variables.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "support/program.h"
#include "support/score_text.h"

using testing::ElementsAre;

namespace {

class ForeignDialogs : public testing::Test {
protected:
    support::Program program;
    Document& document = *Document::OpenDocument({}, kNewFromDefaults);
    support::Score score{"4/4\ntreble: 1c5\ntreble: 1c5\nbass: 1c3\nname 1 \"Flute\"",
                         document.front_window().GetDocumentID()};
    const platform::AlertRecorder alerts;
};

TEST_F(ForeignDialogs, APracticeExportRemembersItsChoices) {
    platform::replace_file(
        platform::installed_data_folder() / "components" / "practice-test.txt",
        "[void]\nName=x\n[7]\nName=Flute\nBPXDisp=1\n[8]\nName=Gong\n[12]\nName=Oboe\nBPXDisp=1\n");
    BrightplayExportDialog dialog("practice-test.txt");
    DialogScripts scripts({[](EDLG d) {
                               press(d, 1);                                          // no solo yet
                               SetTamsorPopupByIndex(d, 7, 2), press(d, 1);          // nobody accompanies
                               ListBoxSelItemRange(d, 23, 0, 2, true), press(d, 1);  // the solo does, too
                               EXPECT_EQ(GetTamsorPopupItemCount(d, 9), 2);
                               SetTamsorPopupByIndex(d, 9, 2);
                               ListBoxSelItemRange(d, 23, 0, 0, false), press(d, 1);
                           },
                           [](EDLG d) {
                               EXPECT_EQ(GetTamsorPopupItemString(d, 9, GetTamsorPopupIndex(d, 9)), "Oboe");
                               EXPECT_EQ(GetListBoxSelCount(d, 23), 2);
                               press(d, 10), press(d, 1);
                           }});
    EXPECT_TRUE(dialog.DoModal());
    EXPECT_EQ(alerts.alerts.size(), 3u);
    BPX_OPTIONS options;
    ASSERT_TRUE(options.Load());
    EXPECT_EQ(options.choices.soloStaff, 1);
    EXPECT_EQ(options.choices.soloInstrument, 12);
    EXPECT_THAT(options.staves, ElementsAre(2, 3));
    EXPECT_TRUE(dialog.DoModal());
    ASSERT_TRUE(options.Load());
    EXPECT_THAT(options.staves, ElementsAre(1, 2, 3));
}

TEST_F(ForeignDialogs, ScannedPagesAreSizedAndOrdered) {
    KCImportScoreFileOptions sizes(true);
    std::vector<ORVENAFILE> files(4);
    for (size_t i = 0; i < files.size(); ++i)
        files[i].SetFSSpec(program.home() / std::to_string(i / 2) / (i % 2 ? "back.tif" : "front.tif"));
    KCImportScoreFileOrder order(files);
    const auto select = [](EDLG d, int first, int last) {
        SetListBoxSelection(d, 8, first), ListBoxSelItemRange(d, 8, first, last, true);
    };
    DialogScripts scripts({[](EDLG d) {
                               const OVPU height = GetDlgItemUserLong(d, 9);
                               press(d, 11);
                               EXPECT_EQ(GetDlgItemUserLong(d, 7), height);
                               press(d, 1);
                           },
                           [&](EDLG d) {
                               // 1 front back front back: the second page takes the last two
                               select(d, 3, 4), press(d, 6);
                               EXPECT_EQ(GetListBoxString(d, 8, 3), "---  Page 2  ---");
                               select(d, 5, 5), press(d, 6);
                               select(d, 5, 5), press(d, 10), press(d, 1);  // page 3 has no file now
                               EXPECT_EQ(GetListBoxString(d, 8, 6), "---  Page 3  ---");
                               press(d, 7);
                               select(d, 3, 3), press(d, 9), press(d, 1);
                           }});
    EXPECT_TRUE(sizes.DoModal());
    EXPECT_GT(sizes.pageWidth, sizes.pageHeight);
    EXPECT_EQ(uPageFormat.pageWidth, sizes.pageWidth.value);
    EXPECT_TRUE(order.DoModal());
    EXPECT_EQ(alerts.alerts.size(), 1u);
    std::vector<std::string> pages;
    for (const auto& page : order.pages()) {
        pages.emplace_back();
        for (const ORVENAFILE& file : page.files)
            pages.back() +=
                (file.GetFullPath().parent_path().filename() / file.GetFullPath().filename()).string() + " ";
    }
    EXPECT_THAT(pages, ElementsAre("0/front.tif ", "1/back.tif 1/front.tif 0/back.tif "));
}

}  // namespace
