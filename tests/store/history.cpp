#include <gmock/gmock.h>

#include "engine/store/document_store.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/undo_memory.h"

bool RollBackOpenEdits();

namespace {

constexpr int32_t kSomeEdit = 1;

void set(uint16_t value) {
    const OTHERBLOCK record{{value}};
    SaveOther(kStaffTag, 1, 0, &record);
}
int value() {
    OTHERBLOCK record;
    LoadOther(kStaffTag, 1, 0, &record);
    return record.words[0];
}
void edit(int32_t name, uint16_t to) {
    Edit edit(name);
    set(to);
    edit.end();
}

class History : public testing::Test {
protected:
    History() {
        for (const int16_t document : {2, 1}) {
            CurrOrvenaDocClass::CurrentOrvenaDocument = document;
            DeleteAllDocumentRecords();
            set(1);
            save();
        }
    }
    ~History() override { SetMaxUndoLevels(0); }

    static void save() {
        NoteDocumentSaved();
        SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    }
    static bool is_clean() { return GetCurrentOrvenaDocumentDirtyFlag() == kDocumentClean; }

    StCurrentDocument document_{1};
};

TEST_F(History, KnowsWhenTheDocumentIsAsItWasSaved) {
    edit(kUndoNameLayout, 2);
    EXPECT_TRUE(is_clean()) << "layout alone asks for no saving";
    edit(kSomeEdit, 3);
    EXPECT_FALSE(is_clean());
    UndoOrvenaEdit();
    EXPECT_EQ(value(), 2);
    EXPECT_TRUE(is_clean());
    edit(kUndoNameLayout, 9);
    EXPECT_TRUE(RedoOrvenaEdit()) << "layout after an undo leaves the redo";
    EXPECT_EQ(value(), 3);
    save();
    UndoOrvenaEdit();
    EXPECT_FALSE(is_clean()) << "undone past what was saved";

    SetMaxUndoLevels(2);
    save();
    for (const uint16_t to : {4, 5, 6}) edit(kSomeEdit, to);
    while (UndoOrvenaEdit()) continue;
    EXPECT_EQ(value(), 4);
    EXPECT_FALSE(is_clean()) << "the step after what was saved is gone";
}

TEST_F(History, KeepsAllStepsThatFitAndTheLastOnesHoweverMuchTheyTake) {
    for (uint16_t to = 2; to <= 500; ++to) edit(kSomeEdit, to);
    while (UndoOrvenaEdit()) continue;
    EXPECT_EQ(value(), 0);
    const size_t bytes = SetMaxUndoBytes(0);
    for (uint16_t to = 2; to <= 20; ++to) edit(kSomeEdit, to);
    SetMaxUndoBytes(bytes);
    while (UndoOrvenaEdit()) continue;
    EXPECT_EQ(value(), 15);
}

TEST_F(History, WhatIsChangedWhileUndoIsOffIsNeitherTakenBackNorTakenForSaved) {
    {
        const Edit cancelled(kSomeEdit);
        const StUndoOff off;
        set(2);
    }
    EXPECT_EQ(value(), 2);
    {
        const StUndoOff off;
        set(3);
    }
    edit(kSomeEdit, 4);
    UndoOrvenaEdit();
    EXPECT_EQ(value(), 3);
    EXPECT_FALSE(is_clean());
}

TEST_F(History, EachDocumentHasItsOwnOpenEdit) {
    StartTamsorEdit(kSomeEdit);
    set(2);
    {
        const StCurrentDocument other(2);
        edit(kSomeEdit, 7);
        EXPECT_TRUE(GetLastTransactionID());
        StartTamsorEdit(kSomeEdit);
        set(8);
    }
    EXPECT_TRUE(GetCurrentUndoID());
    UndoSettings::undoEnabled = UndoSettings::kOff;
    StartTamsorEdit(kSomeEdit, true);

    RollBackOpenEdits();
    EXPECT_EQ(UndoSettings::undoEnabled, UndoSettings::kOn);
    EXPECT_FALSE(GetCurrentUndoID());
    EXPECT_EQ(value(), 1);
    const StCurrentDocument other(2);
    EXPECT_EQ(value(), 7);
}

TEST_F(History, AForcedEditCanBeTakenBackButLeavesNoStep) {
    const StUndoOff off;
    const uint32_t last = GetLastTransactionID();
    for (const bool keep : {false, true}) {
        StartTamsorEdit(kSomeEdit, true);
        set(5);
        keep ? void(EndTamsorEdit()) : CancelTamsorEdit();
        EXPECT_EQ(value(), keep ? 5 : 1);
        EXPECT_EQ(GetLastTransactionID(), last);
        EXPECT_EQ(UndoSettings::undoEnabled, UndoSettings::kOff);
    }
}

}  // namespace
