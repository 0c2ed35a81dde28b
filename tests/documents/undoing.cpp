// What a person sees of undo and redo in a score of many pages.
#include <gmock/gmock.h>

#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "engine/reports/find_cells.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/text/page_texts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "texts/2200-region-edits.h"

using platform::command;

TEST(Undoing, ShowsWhatChangesUnlessSomeOfItIsInSight) {
    support::Program program;
    MusicView& view = Document::OpenDocument({}, kNewFromDefaults)->front_window().GetMusicView();
    {
        const StUndoOff off;
        std::string measures, notes;
        for (int measure = 1; measure < 100; ++measure) measures += " |", notes += "4c5 4d5 4e5 4f5 | ";
        const support::Score score("4/4 C" + measures + "\ntreble: " + notes + "\nbass:\ntitle \"Waltz\"",
                                   view.window().GetDocumentID());
        support::space_music();
    }
    NewUpdateMusicView(kUpdateNow);
    const auto shows = [&](int16_t measure) {
        view.page_cache();
        return IsImtInSight(find_imt(1, measure, nullptr));
    };
    for (const auto kind : {command("VwPg"), command("VwSc")}) {
        program.choose(kind);
        const std::string tool = GetMessage();
        for (const int16_t measure : {90, 60}) support::shorten_a_note(measure, kUndoTranspose);
        MoveToMeasure(1, 1);
        EXPECT_FALSE(shows(60));
        program.choose(command("undo"));
        EXPECT_TRUE(shows(60));
        EXPECT_THAT(GetMessage(), testing::StartsWith("Undone"));
        program.choose(command("undo"));
        EXPECT_TRUE(shows(90));
        program.choose(command("redo"));
        EXPECT_TRUE(shows(90));
        program.choose(command("V100"));
        EXPECT_EQ(GetMessage(), tool);
    }

    program.choose(command("VwPg"));
    PageTextAssign title;
    uint16_t page = 0;
    int16_t index = -1;
    ASSERT_TRUE(title.SweepPageTextAssign(page, index));
    Edit edit(kUndoTranspose);
    put_text(kBlockText, NEWTEXTBLOCK(title.textBlock).rawText, "Polka");
    edit.end();
    MoveToMeasure(1, 99);
    EXPECT_GT(view.GetCurrentPage(), 1);
    program.choose(command("undo"));
    EXPECT_EQ(view.GetCurrentPage(), 1);

    Edit only_text(kUndoTranspose);
    title.firstPage = title.lastPage = 2;
    title.SavePageTextAssign(2, 0);
    only_text.end();
    program.choose(command("undo"));
    EXPECT_EQ(view.GetCurrentPage(), 2);
}
