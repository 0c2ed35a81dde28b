#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/editing/current_region.h"
#include "app/plugins/internal_plug_ins.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/document_asks.h"
#include "app/shell/documents/document.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/store/undo/undo_info.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "plugins/bundles.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/score_text.h"

using platform::command;

namespace {

class PlugInCommands : public testing::Test {
protected:
    PlugInCommands() {
        program.choose(command("NewD"));
        document = GetCurrentDocument()->number();
        const support::Score score(
            "4/4 | |\n"
            "treble: 4c4 4e4+g4 2r | 4d4 4.e4 8f4 | 1g4.",
            document);
        // As commands find a document that was opened.
        PackGlobals();
        recalc(kScoreStaves);
        program.choose(command("TOSe"));
        SetCurrentRegion(MakeStackRegion(kScoreStaves, 1, 2));
    }

    support::Program program;
    int16_t document = 0;
};

TEST_F(PlugInCommands, AreOneStepAndOnlyIfTheyChangeSomething) {
    constexpr int16_t kCountNotes = 1, kRaiseNotes = 2;
    LoadInternalPlugin(kChordAnalysisPlugIn, build_bundle("Sample.bundle", "sample/sample.c"));
    GetCurrentDocument()->SetModified(false);
    const std::string before = support::records_of_all_parts();
    const std::string steps_before = program.state_of(command("undo"));

    EXPECT_TRUE(InvokePlugin(kChordAnalysisPlugIn, kCountNotes));
    EXPECT_EQ(program.state_of(command("undo")), steps_before);
    EXPECT_FALSE(GetCurrentDocument()->IsModified());
    EXPECT_EQ(support::records_of_all_parts(), before);

    EXPECT_TRUE(InvokePlugin(kChordAnalysisPlugIn, kRaiseNotes));
    EXPECT_THAT(support::Score::text(), testing::HasSubstr("4d4. 4f4+a4. 2r | 4e4. 4.f4. 8g4. | 1g4."));
    EXPECT_EQ(support::lost_by_edits(), "");
    EXPECT_EQ(GetOpenedToolID(), TTID_Selection);
    program.picture("plug-in-raised-notes");

    program.choose(command("undo"));
    EXPECT_EQ(support::records_of_all_parts(), before);

    SetCurrentRegion({{kScoreStaves, 1, 1, kQuarterNote}, {kScoreStaves, 1, 2, 0}});
    EXPECT_TRUE(InvokePlugin(kChordAnalysisPlugIn, kRaiseNotes));
    EXPECT_THAT(support::Score::text(), testing::HasSubstr("4c4 4f4+a4. 2r | 4e4. 4.e4 8f4 | 1g4."));
}

TEST_F(PlugInCommands, LeaveNothingOpenBehind) {
    const std::string before = support::records_of_all_parts();
    const int16_t other = NewOrvenaDocument();
    ActivateOrvenaDocument(document);
    {
        const RunningTest plug_in;
        EXPECT_NE(PX_StartTamsorEdit("Own Name"), 0);
        EDataID id = {};
        id.other.number = 1;
        PXMeasure measure;
        int32_t size = sizeof measure;
        ASSERT_TRUE(PX_LoadEData(PX_MEASURE, &id, &measure, &size, PX_VERSION));
        measure.width += 100;
        ASSERT_TRUE(PX_SaveEData(PX_MEASURE, &id, &measure, size, PX_VERSION));
        EXPECT_TRUE(PXMI_GetLeftTamsorTool());
        ActivateOrvenaDocument(other);
    }
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaDocument, document);
    EXPECT_EQ(GetCurrentUndoID(), 0);
    EXPECT_FALSE(PXMI_GetLeftTamsorTool());
    std::string name;
    GetUndoString(name, false);
    EXPECT_THAT(name, testing::HasSubstr("Own Name"));
    program.choose(command("undo"));
    EXPECT_EQ(support::records_of_all_parts(), before);
    CloseOrvenaDocument(other);
}

TEST_F(PlugInCommands, LeaveTheScoreAsItWasWhenTheyFail) {
    LoadInternalPlugin(kChordAnalysisPlugIn,
                       build_bundle("Odd.bundle", "odd.c", "-D_POSIX_C_SOURCE=200809L -DFAILS_HALFWAY"));
    GetCurrentDocument()->SetModified(false);
    const std::string before = support::records_of_all_parts();
    EXPECT_FALSE(InvokePlugin(kChordAnalysisPlugIn, 1));
    EXPECT_EQ(support::records_of_all_parts(), before);
    program.choose(command("MEcA"));  // within a step of the program
    EXPECT_EQ(support::records_of_all_parts(), before);
    EXPECT_FALSE(GetCurrentDocument()->IsModified());
}

TEST_F(PlugInCommands, RunCommandsOfTheProgramThatCanBeChosen) {
    const RunningTest plug_in;
    EXPECT_FALSE(PX_ExecuteMenuItem(0));
    EXPECT_FALSE(PX_ExecuteMenuItem(PX_TAG('n', 'o', 'n', 'e')));
    EXPECT_FALSE(PX_ExecuteMenuItem(PX_TAG('r', 'e', 'd', 'o')));
    EXPECT_TRUE(PX_ExecuteMenuItem(PX_TAG('T', 'O', 'M', 's')));
    EXPECT_TRUE(PX_ExecuteMenuItem(PX_TAG('T', 'O', 'E', 'd')));
    EXPECT_EQ(GetOpenedToolID(), TTID_Selection);
    EXPECT_TRUE(PX_InsertMeasures(1, 2, 0, PX_VERSION));
    EXPECT_TRUE(PX_ExecuteMenuItem(PX_TAG('u', 'n', 'd', 'o')));
    EXPECT_EQ(CountMeasures(), 3);
}

TEST_F(PlugInCommands, SelectScrollAndAsk) {
    const RunningTest plug_in;
    EREGION region = {{kScoreStaves, 1, 2, 0}, {kScoreStaves, 9, 900, 0}}, selected, score;
    EXPECT_TRUE(PX_SetCurERegionMac(&region));
    EXPECT_TRUE(PX_GetCurERegions(nullptr, &selected, &score));
    EXPECT_EQ(selected.start.measure, 2);
    EXPECT_EQ(selected.end.slot, 1);
    EXPECT_EQ(selected.end.measure, 3);
    EXPECT_EQ(score.start.measure, 1);
    region.start.measure = 4;
    EXPECT_FALSE(PX_SetCurERegionMac(&region));
    ClearCurrentRegion();
    EXPECT_FALSE(PX_GetCurERegions(nullptr, &selected, &score));
    EXPECT_TRUE(PX_ScrollTo(3, 1));
    EXPECT_TRUE(PX_ScrollTo(1, 0));
    EXPECT_FALSE(PX_ScrollTo(4, 1));
    EXPECT_TRUE(PX_RedrawMusic());

    platform::AlertRecorder recorder;
    PX_AlertMessage(nullptr, 0, 0, "Three notes", PX_VERSION);
    EXPECT_EQ(recorder.alerts.size(), 1);
    EXPECT_EQ(PX_AlertMessage(nullptr, 1, 200 << 16 | 1, nullptr, PX_VERSION), 0);
    EXPECT_EQ(recorder.alerts.size(), 1);

    DialogScripts scripts({});  // all are cancelled
    PXFont font = {0, 24, 0};
    uint16_t character = 'a';
    int16_t number = 0, changed = 1;
    EXPECT_FALSE(PX_FontDialog(nullptr, &font, "Sample", 0, 0));
    EXPECT_FALSE(PX_SymbolDialog(nullptr, &character, &font));
    for (const int16_t kind : {1, 2, 3, 4, 6})
        EXPECT_FALSE(PX_SelectionDialog(nullptr, kind, &number, &changed));
    EXPECT_EQ(scripts.opened.size(), 6);
    EXPECT_EQ(font.size, 24);
    EXPECT_EQ(changed, 0);
}

TEST_F(PlugInCommands, ThatAreKnownSayWhatTheyNeed) {
    LoadInternalPlugin(kTextSearchPlugIn, build_bundle("Odd.bundle", "odd.c", "-D_POSIX_C_SOURCE=200809L"));
    TmxPlugIn& plug_in = *GetInternalPlugin(kTextSearchPlugIn);
    plug_in.items = {{.number = 1, .needs_selection = true}, {.number = 2, .runs_without_document = true}};
    platform::AlertRecorder recorder;
    EXPECT_TRUE(plug_in.Invoke(1));
    EXPECT_TRUE(recorder.alerts.empty());
    ClearCurrentRegion();
    EXPECT_TRUE(plug_in.Invoke(1));
    EXPECT_EQ(recorder.alerts.size(), 1);
    Document::CloseAll();
    EXPECT_FALSE(plug_in.Invoke(1));
    EXPECT_TRUE(plug_in.Invoke(2));
    EXPECT_FALSE(plug_in.Invoke(-1));
}

TEST_F(PlugInCommands, ImportFilesIntoNewDocuments) {
    LoadInternalPlugin(kMusicXmlPlugIn, build_bundle("Odd.bundle", "odd.c", "-D_POSIX_C_SOURCE=200809L"));
    const ORVENAFILE good(program.home() / "good.xml"), bad(program.home() / "bad.xml");
    platform::AlertRecorder recorder;
    EXPECT_FALSE(InvokePlugin(kMusicXmlPlugIn, -2, &good));
    EXPECT_EQ(Document::all().size(), 1);
    EXPECT_TRUE(InvokePlugin(kMusicXmlPlugIn, kImportFile, &good));
    EXPECT_EQ(Document::all().size(), 2);
    EXPECT_TRUE(recorder.alerts.empty());
    EXPECT_FALSE(InvokePlugin(kMusicXmlPlugIn, kImportFile, &bad));
    EXPECT_EQ(Document::all().size(), 2);
    EXPECT_EQ(recorder.alerts.size(), 1);
}

TEST_F(PlugInCommands, SaveWhatTheyHaveChanged) {
    GetCurrentDocument()->SetModified(false);
    ORVENAFILE file(program.home() / "saved.tqs");
    {
        const RunningTest plug_in;
        EDataID id = {};
        id.other.number = 4;
        ASSERT_TRUE(PX_CreateEData(PX_MEASURE, &id, nullptr, 0, PX_VERSION));
        SaveTamsorFile(file, false);
        EXPECT_TRUE(PX_ExecuteMenuItem(PX_TAG('s', 'a', 'v', 'e')));
    }
    EXPECT_FALSE(GetCurrentDocument()->IsModified());
    program.choose(command("undo"));
    EXPECT_TRUE(GetCurrentDocument()->IsModified());
}

TEST(PlugInCalls, FailWithoutADocumentOrAPlugIn) {
    const auto all_fail = [] {
        EDataID id = {};
        id.other.number = 1;
        int32_t size = 0;
        return !PX_LoadEData(PX_MEASURE, &id, nullptr, &size, PX_VERSION) &&
               !PX_SaveEData(PX_MEASURE, &id, nullptr, 0, PX_VERSION) &&
               !PX_CreateEData(PX_MEASURE, &id, nullptr, 0, PX_VERSION) &&
               !PX_DeleteEData(PX_MEASURE, &id, PX_VERSION) &&
               !PX_NextEData(PX_MEASURE, &id, nullptr, 0, PX_VERSION) &&
               !PX_PreviousEData(PX_MEASURE, &id, nullptr, 0, PX_VERSION) && !PX_StartTamsorEdit("name") &&
               !PX_EndTamsorEdit() && !PX_CancelTamsorEdit();
    };
    {
        const support::Score score("4/4 |\ntreble: 1c4");
        EXPECT_TRUE(all_fail());
    }
    const StCurrentDocument none(0);
    const RunningTest plug_in;
    EXPECT_TRUE(all_fail());
}

}  // namespace
