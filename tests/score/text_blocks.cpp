#include "engine/score/marks/text_blocks.h"

#include <gtest/gtest.h>

#include "engine/store/document_store.h"
#include "engine/store/tables/raw_texts.h"

TEST(TextBlocks, AreCopiedComparedAndDeletedWithTheirText) {
    const StCurrentDocument document(1);
    DeleteAllDocumentRecords();
    NEWTEXTBLOCK block;
    block.rawText = CreateRawTextBlock("Allegro", kExpressionText);
    block.SetTextTag(30832);  // as old files name that kind
    block.set_frame_inset(-70000);
    const uint16_t id = block.SaveNEWTEXTBLOCK(0), copy = CopyTextBlock(id);
    ASSERT_TRUE(id && copy && id != copy);
    NEWTEXTBLOCK copied(copy);
    EXPECT_EQ(copied.GetTextTag(), kExpressionText);
    EXPECT_EQ(copied.frame_inset(), -70000);
    EXPECT_NE(copied.rawText, block.rawText);
    EXPECT_FALSE(block.DeepDiff(copied));
    put_text(kExpressionText, copied.rawText, "Adagio");
    EXPECT_TRUE(block.DeepDiff(copied));
    EXPECT_EQ(NEWTEXTBLOCK::Sweep(0), id);
    EXPECT_EQ(NEWTEXTBLOCK::Sweep(id), copy);
    EXPECT_EQ(NEWTEXTBLOCK::Sweep(copy), 0);

    copied.width = 100;
    EXPECT_TRUE(block.IsFrameDifferent(copied));
    block.shape = copied.shape = 3;  // that gives the frame its size
    EXPECT_FALSE(block.IsFrameDifferent(copied));

    EXPECT_TRUE(DeleteTextBlock(id));
    EXPECT_FALSE(ExistTextBlock(id));
    EXPECT_FALSE(block.DoesRawTextBlockExist());
    EXPECT_TRUE(copied.DoesRawTextBlockExist());
    EXPECT_EQ(CopyTextBlock(id), 0);
}
