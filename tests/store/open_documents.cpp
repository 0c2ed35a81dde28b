#include "engine/store/open_documents.h"

#include <gmock/gmock.h>

#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/graphics.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "support/records.h"

namespace {

class OpenDocuments : public testing::Test {
protected:
    // They are closed, and the numbers go on.
    ~OpenDocuments() override {
        while (const int16_t document = GetNextOrvenaDocument(0)) CloseOrvenaDocument(document);
    }
    StCurrentDocument none_{0};
};

// One step that changes all kinds of contents.
void edit(const std::string& word) {
    Edit edit(1);
    const OTHERBLOCK record{{uint16_t(word.size())}};
    CreateOther(300, 1, &record);
    CreateEntry();
    CreateRawTextBlock(word, kVerseText);
    ORVENAFILE file;
    file.CreateOrvenaTempFile();
    CreateGraphic(file);
    file.DeleteOrvenaFile();
    edit.end();
}

TEST_F(OpenDocuments, AreEditedAndUndoneInTurnWithoutTouchingEachOther) {
    const int16_t documents[] = {NewOrvenaDocument(), NewOrvenaDocument()};
    std::vector<std::string> states[2];
    const auto in_turn = [&](auto act) {
        for (int i : {0, 1, 1, 0}) {
            ActivateOrvenaDocument(documents[i]);
            act(i);
        }
    };
    for (int i : {0, 1}) {
        ActivateOrvenaDocument(documents[i]);
        states[i].push_back(support::all_records());
    }
    in_turn([&](int i) {
        edit("word " + std::to_string(i));
        states[i].push_back(support::all_records());
    });
    EXPECT_NE(states[0], states[1]);
    EXPECT_EQ(CountDirtyDocuments(), 2);
    {
        // An edit that is open in one document stays open while the other one is edited.
        ActivateOrvenaDocument(documents[0]);
        Edit open(1);
        CreateEntry();
        ActivateOrvenaDocument(documents[1]);
        UndoOrvenaEdit();
        EXPECT_EQ(support::all_records(), states[1][1]);
        RedoOrvenaEdit();
    }
    in_turn([&](int i) {
        EXPECT_EQ(support::all_records(), states[i].back());
        states[i].pop_back();
        UndoOrvenaEdit();
        EXPECT_EQ(support::all_records(), states[i].back());
    });
    EXPECT_EQ(CountDirtyDocuments(), 0);
}

// The window of another one paints meanwhile.
TEST_F(OpenDocuments, StayAsTheirFilesHadThemWhileTheyAreRead) {
    const int16_t other = NewOrvenaDocument();
    uDEFCLEF = 3;
    const int16_t document = NewOrvenaDocument();
    uDEFCLEF = 2;
    const OTHERBLOCK old{{7, 7, 7}};
    CreateOther(27, kOptionsCmper, &old);
    const std::string before = support::all_records();
    const StReadingDocument reading;
    ActivateOrvenaDocument(other);
    EXPECT_EQ(uDEFCLEF, 3);
    ActivateOrvenaDocument(document);
    EXPECT_EQ(uDEFCLEF, 2);
    EXPECT_EQ(support::all_records(), before);
}

TEST_F(OpenDocuments, KeepTheirOptionsAndPartWhileAnotherOneIsCurrent) {
    const int16_t first = NewOrvenaDocument();
    const OVPU factory = uDOTOFFSET;
    KCPartDefinition().SavePartDefinition(3);
    SetCurrentOrvenaPart(3, false);
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    uDOTOFFSET = OVPU(99);
    const int16_t second = NewOrvenaDocument();
    EXPECT_EQ(uDOTOFFSET, factory);
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaPart, 0);
    EXPECT_EQ(ActivateOrvenaDocument(first), second);
    EXPECT_EQ(uDOTOFFSET, OVPU(99));
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaPart, 3);
    EXPECT_EQ(CountDirtyDocuments(), 0);
}

TEST_F(OpenDocuments, KeepTheirOptionsWhenAnEditOfAnotherOneIsTakenBack) {
    const int16_t first = NewOrvenaDocument();
    uDOTOFFSET = OVPU(11);
    PackGlobals();
    {
        const Edit never_ended(1);
        uDOTOFFSET = OVPU(12);
        PackGlobals();
        NewOrvenaDocument();
        uDOTOFFSET = OVPU(21);
    }
    EXPECT_EQ(uDOTOFFSET, OVPU(21));
    ActivateOrvenaDocument(first);
    EXPECT_EQ(uDOTOFFSET, OVPU(11));
}

TEST_F(OpenDocuments, CanBeUndoneAfterAnEditInWhichAnotherWasLeftOpen) {
    NewOrvenaDocument();
    Edit outer(1);
    StartTamsorEdit(2);
    CreateEntry();
    EXPECT_TRUE(outer.end());
    EXPECT_NE(UndoOrvenaEdit(), 0u);
}

TEST_F(OpenDocuments, HaveNumbersThatAreNeverUsedAgain) {
    const int16_t first = NewOrvenaDocument(), second = NewOrvenaDocument();
    ORVENA_DOCUMENT record(second);
    record.file.SetFSSpec("/music/Song.qlt");
    record.SaveOrvenaDocumentRecord(second);
    EXPECT_EQ(GetCurrentOrvenaDocumentName(), "Song.qlt");
    EXPECT_EQ(FindOrvenaDocument(record.file), second);

    CloseOrvenaDocument(first);
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaDocument, second);
    EXPECT_EQ(GetNextOrvenaDocument(0), second);
    EXPECT_EQ(NewOrvenaDocument(), second + 1);
    EXPECT_LT(ActivateOrvenaDocument(first), 0);
    EXPECT_EQ(CurrOrvenaDocClass::CurrentOrvenaDocument, 0);
    CloseOrvenaDocument(second);
    EXPECT_EQ(FindOrvenaDocument(record.file), 0);
}

}  // namespace
