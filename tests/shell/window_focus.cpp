#include "app/shell/documents/window_focus.h"

#include <gmock/gmock.h>

#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/tool.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/page.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/program.h"

namespace {

// Writes down in which documents it is opened and closed.
struct Witness : TamsorTool {
    Witness() : TamsorTool({.id = TTID_Measure}) {}
    bool DoToolInitHandler(TOOL_INIT_MODE) override { return note('+'); }
    bool DoToolExitHandler(TOOL_INIT_MODE) override {
        if (std::exchange(holds_a_change, false)) SetCurrentOrvenaDocumentDirtyFlag(kDocumentChanged);
        return note('-');
    }
    bool note(char sign) {
        heard += sign + std::to_string(CountMeasures());
        return true;
    }
    std::string heard;
    bool holds_a_change = false;
};

auto engine_state() {
    return std::tuple(GetCurrentDocumentWindow(), CurrOrvenaDocClass::CurrentOrvenaDocument,
                      CurrOrvenaDocClass::CurrentOrvenaPart, GetCurrentLayer(), GetCurrentEPagePtr(),
                      GState::CurGState.document_scaling, GState::CurGState.device_left.value);
}

// The documents are told apart by their measures: 1 behind, 32 in front.
class WindowFocus : public testing::Test {
protected:
    WindowFocus() {
        SetCurrentTool(TTID_Measure);
        platform::run_waiting();
        tool->heard.clear();
    }
    static DocumentWindow& open(fileOpenMode mode) {
        return Document::OpenDocument({}, mode)->front_window();
    }

    RegisteredTool<Witness> tool;
    support::Program program;
    DocumentWindow& behind = open(kNewFromDefaults);
    DocumentWindow& front = open(kNewFromDefaultFile);
};

TEST_F(WindowFocus, AWindowBorrowsTheEngineAndGivesAllBack) {
    front.GetMusicView().SetLayer(2);
    ScaleMusicView(200);
    const auto before = engine_state();
    tool->heard.clear();
    try {
        const StWindowFocus focus(behind);
        EXPECT_EQ(CountMeasures(), 1);
        EXPECT_EQ(GetCurrentLayer(), 0);
        EXPECT_EQ(GetViewPercent(), 100);
        throw 0;
    } catch (int) {
    }
    EXPECT_EQ(engine_state(), before);

    NewUpdateMusicView(kUpdateNow | kUpdateAllDocuments);
    program.picture("two-documents");
    EXPECT_EQ(engine_state(), before);
    EXPECT_EQ(tool->heard, "");
}

TEST_F(WindowFocus, PaintingWhileADocumentWithoutAWindowIsReadDisturbsNeither) {
    const int16_t read = NewOrvenaDocument();
    {
        const StWindowFocus focus(front);
        EXPECT_EQ(CountMeasures(), 32);
    }
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaDocument, read);
    CloseOrvenaDocument(read);
}

TEST_F(WindowFocus, TheToolMovesWithThePersonAndTheFocusOutlivesAClosedWindow) {
    behind.Activate();
    EXPECT_EQ(tool->heard, "-32+1");
    {
        const StWindowFocus focus(front);
        behind.document().Close();
    }
    EXPECT_EQ(tool->heard, "-32+1-1+32");
    EXPECT_EQ(GetCurrentDocumentWindow(), &front);

    tool->holds_a_change = true;
    const platform::AlertRecorder person({int(SaveAnswer::kCancel)});
    EXPECT_FALSE(front.AttemptClose());
    EXPECT_EQ(GetOpenedToolID(), TTID_Measure);
}

TEST_F(WindowFocus, AHiddenDocumentIsVisitedButNeverOnTop) {
    const Document* hidden = Document::OpenDocument({}, kNewFromDefaults, {.off_screen = true});
    EXPECT_EQ(GetSelectedDocumentWindow(), &front);
    EXPECT_FALSE(hidden->front_window().window().visible());
    int measures = 0;
    AllWindowsDo([&](DocumentWindow&) { measures += CountMeasures(); });
    EXPECT_EQ(measures, 1 + 32 + 1);
}

TEST_F(WindowFocus, EachWindowKeepsItsPartAndNamesIt) {
    DocumentWindow& second = front.document().NewWindow();
    Edit edit(kUndoNameSystem);
    const auto part = int16_t(KCPartDefinition().InitializeNewPart());
    edit.end();
    SetCurrentOrvenaPart(part, true);
    EXPECT_THAT(second.window().title(), testing::EndsWith(":2 - Part 1"));
    EXPECT_THAT(front.window().title(), testing::EndsWith(":1"));

    front.Activate();
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaPart, 0);
    program.choose(platform::command("DiCP"));
    second.Activate();
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaPart, part);
    {
        const StCurrentPart score(0);
        const StWindowFocus focus(front);
        EXPECT_FALSE(uDOTRANSPOSE);
    }
    EXPECT_TRUE(uDOTRANSPOSE) << "the part isn't shown in concert pitch";
}

}  // namespace
