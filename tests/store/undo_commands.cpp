#include "engine/store/undo/undo_commands.h"

#include <gmock/gmock.h>

#include <fstream>

#include "engine/store/document_store.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/undo_log_file.h"
#include "engine/store/undo/undo_steps.h"
#include "platform/files/files.h"

namespace {

class UndoCommands : public testing::Test {
protected:
    UndoCommands() { DeleteAllDocumentRecords(); }

    static void set(uint16_t value) {
        const OTHERBLOCK record{{value}};
        SaveOther(300, 1, 0, &record);
    }
    static int value() {
        OTHERBLOCK record;
        LoadOther(300, 1, 0, &record);
        return record.words[0];
    }
    static void edit(const char* name, uint16_t to) {
        StartTamsorEdit(0, false, kNoTool, nullptr, 0, name);
        set(to);
        EndTamsorEdit();
    }
    // What the menu shows.
    static std::string items() {
        std::string undo, redo;
        GetUndoString(undo);
        GetRedoString(redo);
        return undo + ", " + redo;
    }

    StCurrentDocument document_{1};
};

TEST_F(UndoCommands, GoToAnyStepAndNameTheNext) {
    EXPECT_FALSE(TamsorUndo() || TamsorRedo());
    EXPECT_EQ(items(), "Undo, Redo");
    edit("Insert", 1);
    set(2);  // outside of an edit: no menu shows it
    edit("Delete", 3);
    const uint32_t first = GetPrevTransactionID(GetLastTransactionID(), false);

    EXPECT_EQ(items(), "Undo Delete, Redo");
    EXPECT_TRUE(TamsorUndo());
    EXPECT_EQ(value(), 2);
    EXPECT_EQ(items(), "Undo Insert, Redo Delete");
    EXPECT_TRUE(TamsorUndo(first));
    EXPECT_EQ(value(), 0);
    EXPECT_EQ(items(), "Undo, Redo Insert");
    EXPECT_TRUE(TamsorRedo());
    EXPECT_EQ(value(), 1);
    EXPECT_TRUE(TamsorRedo());
    EXPECT_EQ(value(), 3);
    EXPECT_TRUE(TamsorRedo(first)) << "backwards too";
    EXPECT_EQ(value(), 0);

    std::string text;
    EXPECT_FALSE(GetRedoString(text, true));
    EXPECT_EQ(text, "Redo");
    StartTamsorEdit(1);
    EXPECT_FALSE(TamsorRedo());
    CancelTamsorEdit();
}

TEST_F(UndoCommands, LeaveAPartThatIsGone) {
    KCPartDefinition().SavePartDefinition(0);
    StartTamsorEdit(1);
    for (const uint16_t part : {1, 4}) KCPartDefinition().SavePartDefinition(part);
    EndTamsorEdit();
    EXPECT_EQ(KCPartDefinition::CountParts(), 2);
    std::vector<int> parts;
    for (int16_t part = -1; KCPartDefinition::Sweep(part);) parts.push_back(part);
    EXPECT_THAT(parts, testing::ElementsAre(0, 1, 4));

    SetCurrentOrvenaPart(4, false);
    uDOTRANSPOSE = false;
    EXPECT_TRUE(TamsorUndo());
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaPart, 0);
    EXPECT_TRUE(uDOTRANSPOSE) << "options of the part";
}

TEST_F(UndoCommands, AreWrittenToALogWhenOneIsKept) {
    SetKeepUndoLog(true);
    edit("100% louder", 1);
    TamsorUndo();
    SetKeepUndoLog(false);
    std::ifstream log(platform::log_folder() / "tmxundo.log");
    const std::string text{std::istreambuf_iterator(log), {}};
    EXPECT_THAT(text,
                testing::MatchesRegex("\nSession Log .*\n\n:    100% louder\n:    Undone: 100% louder\n"));
}

}  // namespace
