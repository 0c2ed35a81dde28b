#include <gmock/gmock.h>

#include "app/editing/measures/measures.h"
#include "app/editing/measures/rebar.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "engine/files/document_saving.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/texts/texts.h"
#include "files/full_score.h"
#include "files/written_documents.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/performance.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "texts/4600-edits.h"

// It is played, shown in both views, changed and brought back, saved, and its part is looked at.
TEST(DocumentInProgram, WithALittleOfEverythingCanBeWorkedOn) {
    support::Program program;
    const platform::AlertRecorder alerts;
    ORVENAFILE file(program.home() / "full.tqs"), copy(program.home() / "copy.tqs");
    SaveFullScore(file);
    Document* const document = Document::OpenDocument(file, kOpenFile);
    ASSERT_TRUE(document);
    platform::run_waiting();
    const std::string before = contents();
    EXPECT_FALSE(support::performed({.start = {2, 0}, .clicks = {.clicking = true}}).empty());
    program.choose(platform::command("VwSc"));
    {
        Edit edit(kUndoRenameInstrument);
        support::space_music();
        const TMXREGION all = MakeStackRegion(kScoreStaves, 1, CountMeasures());
        ASSERT_TRUE(MMReBarMusic(all, {}) && MMInsertMeasures(1, 2, true));
        edit.end();
    }
    program.choose(platform::command("VwPg"));
    EXPECT_FALSE(contents() == before);
    program.choose(platform::command("undo"));
    EXPECT_TRUE(contents() == before);
    EXPECT_EQ(SaveMusicFileCopy(copy), 0);
    for (const int16_t part : {int16_t(1), int16_t(0)}) {
        document->front_window().GetMusicView().SetCurrentOrvenaPart(part);
        platform::run_waiting();
    }
    document->Close();
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());
}
