#include "engine/store/tables/graphics.h"

#include <gmock/gmock.h>

#include "engine/store/document_store.h"
#include "engine/store/undo/undo_steps.h"

namespace {

TEST(Graphics, KeepTheirFilesAsLongAsAStepCanBringThemBack) {
    const StCurrentDocument document(1);
    DeleteAllDocumentRecords();
    ORVENAFILE source, copy;
    source.CreateOrvenaTempFile();
    const uint16_t graphic = CreateGraphic(source);
    ASSERT_TRUE(LoadGraphic(copy, graphic));
    source.DeleteOrvenaFile();
    EXPECT_EQ(CreateGraphic(source), 0) << "there is nothing to copy";

    UndoOrvenaEdit();
    EXPECT_TRUE(!LoadGraphic(graphic) && copy.OrvenaFileExists());
    RedoOrvenaEdit();
    EXPECT_TRUE(LoadGraphic(graphic));
    DeleteAllUndoRecords();
    EXPECT_TRUE(copy.OrvenaFileExists());
    DeleteAllDocumentRecords();
    EXPECT_FALSE(copy.OrvenaFileExists());
}

}  // namespace
