// Plug-ins work with whole documents, their windows and parts.
#include <gmock/gmock.h>

#include "app/shell/current_tool.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "engine/store/open_documents.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "plugins/bundles.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/score_text.h"

using platform::command;
using testing::EndsWith;
using testing::HasSubstr;

namespace {

class DocumentsOfPlugIns : public testing::Test {
protected:
    DocumentsOfPlugIns() {
        program.choose(command("NewD"));
        first = int16_t(GetCurrentDocument()->number());
        GetCurrentDocument()->SetModified(false);
    }
    std::string path(const char* name) const { return (program.home() / name).string(); }
    // In the current document.
    static void change_measure(int16_t number) {
        EDataID id = {};
        id.other.number = uint16_t(number);
        PXMeasure measure;
        int32_t size = sizeof measure;
        ASSERT_TRUE(PX_LoadEData(PX_MEASURE, &id, &measure, &size, PX_VERSION));
        measure.width += 100;
        ASSERT_TRUE(PX_SaveEData(PX_MEASURE, &id, &measure, size, PX_VERSION));
    }

    support::Program program;
    int16_t first = 0;
};

TEST_F(DocumentsOfPlugIns, AreOpenedSavedAndClosed) {
    platform::AlertRecorder recorder;
    char name[PX_PATH_SIZE];
    int32_t copy, seen;
    {
        const RunningTest plug_in;
        ASSERT_TRUE(PX_GetDocumentPath(first, name));
        EXPECT_STREQ(name, GetCurrentDocument()->GetDescriptor().c_str());
        change_measure(1);
        EXPECT_TRUE(PX_IsOrvenaDocumentDirty(first));
        ASSERT_TRUE(PX_SaveDocument(path("first.tqs").c_str(), first, 0));
        EXPECT_FALSE(PX_IsOrvenaDocumentDirty(first));
        ASSERT_TRUE(PX_GetDocumentPathMac(first, name));
        EXPECT_EQ(name, path("first.tqs"));
        EXPECT_TRUE(PX_SaveDocument(path("first.mid").c_str(), first, 1));
        EXPECT_FALSE(PX_SaveDocument(nullptr, first, 1));
        EXPECT_FALSE(PX_SaveDocument("first.tqs", first, 0));

        // Without a window, and its changes are steps of its own.
        copy = PX_OpenDocument(path("first.tqs").c_str(), 0, 1, 0, 0, 0);
        ASSERT_GT(copy, first);
        EXPECT_EQ(PX_GetCurrentOrvenaDocument(), copy);
        EXPECT_EQ(PX_GetWindowCount(), 1);
        EXPECT_FALSE(PX_PrintCurrentDocument(nullptr));
        change_measure(2);
        EXPECT_EQ(PX_SetCurrentOrvenaDocument(first), copy);
        change_measure(3);
        EXPECT_EQ(PX_SetCurrentOrvenaDocument(int16_t(copy + 1)), -1);
        EXPECT_TRUE(PX_SaveDocument(path("copy.tqs").c_str(), int16_t(copy), 0));
        EXPECT_EQ(PX_GetCurrentOrvenaDocument(), first);

        seen = PX_OpenDocument(path("copy.tqs").c_str(), 0, 2, 0, 0, 1);
        ASSERT_GT(seen, copy);
        EXPECT_EQ(PX_GetCurrentOrvenaDocument(), seen);
        EXPECT_EQ(PX_GetWindowCount(), 2);
        EXPECT_EQ(PX_OpenDocument(path("none.tqs").c_str(), 0, 0, 0, 0, 0), 0);
        EXPECT_EQ(PX_GetCurrentOrvenaDocument(), seen);
        EXPECT_EQ(recorder.alerts.size(), 1);

        EXPECT_EQ(PX_GetNextOrvenaDocument(0), first);
        EXPECT_EQ(PX_GetNextOrvenaDocument(first), copy);
        EXPECT_TRUE(PX_CloseOrvenaDocument(int16_t(copy)));
        EXPECT_FALSE(PX_CloseOrvenaDocument(int16_t(copy)));
        EXPECT_FALSE(PX_IsOrvenaDocumentDirty(int16_t(copy)));
        EXPECT_EQ(PX_GetNextOrvenaDocument(int16_t(seen)), 0);
        EXPECT_EQ(PX_GetNextOrvenaDocument(-5), 0);
    }
    EXPECT_EQ(GetCurrentDocument()->number(), seen);
    EXPECT_EQ(GetCurrentDocument()->GetDescriptor(), "copy.tqs");
    Document::GetDocument(first)->front_window().Activate();
    EXPECT_TRUE(GetCurrentDocument()->IsModified());
    program.choose(command("undo"));
    EXPECT_FALSE(GetCurrentDocument()->IsModified());
}

TEST_F(DocumentsOfPlugIns, CanBeMadeOfNothing) {
    const RunningTest plug_in;
    const auto made = int16_t(PX_NewOrvenaDocument());
    ASSERT_GT(made, first);
    EDataID id = {};
    id.other.number = 3;
    EXPECT_TRUE(PX_CreateEData(PX_MEASURE, &id, nullptr, 0, PX_VERSION));
    EXPECT_EQ(PX_CountParts(), 0);
    ASSERT_TRUE(PX_SaveDocument(path("made.tqs").c_str(), made, 0));
    EXPECT_TRUE(PX_CloseOrvenaDocument(made));
    const int32_t read = PX_OpenDocument(path("made.tqs").c_str(), 0, 0, 0, 0, 1);
    EXPECT_GT(read, made);
    int32_t size = 0;
    EXPECT_TRUE(PX_LoadEData(PX_MEASURE, &id, nullptr, &size, PX_VERSION));
}

TEST_F(DocumentsOfPlugIns, ShowInWindows) {
    program.choose(command("NewD"));
    program.choose(command("TOSe"));
    const int16_t second = GetCurrentDocument()->number();
    const RunningTest plug_in;
    EXDocWindow windows[3] = {};
    EXPECT_EQ(PX_GetWindowInfoList(windows, 0), 0);
    EXPECT_FALSE(+windows[0].window);
    PX_GetWindowInfoList(windows, 3);
    EXPECT_EQ(windows[0].document, second);
    EXPECT_EQ(windows[1].document, first);
    EXPECT_TRUE(windows[0].is_active && !windows[1].is_active && windows[1].is_page_view);
    EXPECT_EQ(windows[1].page, 1);
    EXPECT_FALSE(+windows[2].window);

    change_measure(1);
    EXPECT_FALSE(PX_SetCurrentWindow(&windows));
    EXPECT_TRUE(PX_SetCurrentWindow(windows[1].window));
    EXPECT_EQ(PX_GetCurrentWindow(), +windows[1].window);
    EXPECT_EQ(PX_GetCurrentOrvenaDocument(), first);
    EXPECT_EQ(GetOpenedToolID(), TTID_Selection);
    PX_CloseCurrentDocumentWindow();
    EXDocWindow left;
    EXPECT_TRUE(PX_GetCurrentWindowInfo(&left));
    EXPECT_EQ(left.document, second);
    EXPECT_TRUE(PX_CloseOrvenaDocument(second));
    EXPECT_FALSE(PX_GetCurrentWindowInfo(&left));
    EXPECT_EQ(PX_GetCurrentOrvenaDocument(), 0);
}

TEST_F(DocumentsOfPlugIns, HaveSettingsPartsAndFolders) {
    const RunningTest plug_in;
    TmxPrintSettings settings;
    ASSERT_TRUE(PX_GetPrintSettings(&settings));
    EXPECT_EQ(+settings.first_page, 1);
    // No printer is set up where tests run: the person is told.
    platform::AlertRecorder recorder;
    const int16_t documents[] = {first, int16_t(first + 1)};
    EXPECT_FALSE(PX_PrintDocuments(documents, 2, &settings));
    EXPECT_TRUE(PX_PrintDocuments(nullptr, 0, &settings));

    EXPECT_EQ(PX_GetNextPartID(-1), 0);
    EXPECT_EQ(PX_GetNextPartID(0), -1);
    EXPECT_FALSE(PX_SetCurrentPartID(1));
    EXPECT_TRUE(PX_SetCurrentPartID(0));

    char path[PX_PATH_SIZE];
    for (int16_t kind = 1; kind <= 14; ++kind) {
        EXPECT_TRUE(PX_GetTamsorPathMac(kind, path)) << kind;
        EXPECT_TRUE(std::filesystem::path(path).is_absolute()) << kind << path;
    }
    EXPECT_FALSE(PX_GetTamsorPathMac(15, path));
    EXPECT_FALSE(PX_GetTamsorPathMac(0, path));
}

}  // namespace
