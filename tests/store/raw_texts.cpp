#include "engine/store/tables/raw_texts.h"

#include <gmock/gmock.h>

#include "engine/store/document_store.h"

namespace {

class RawTexts : public testing::Test {
protected:
    RawTexts() { DeleteAllDocumentRecords(); }
    StCurrentDocument document_{1};
};

TEST_F(RawTexts, AreFoundAndNumberedByTheirKind) {
    EXPECT_EQ(CreateRawTextBlock("one", kBlockText), 1);
    EXPECT_TRUE(put_text(kBlockText, 5, "five"));
    EXPECT_EQ(CopyRawTextBlock(kBlockText, 1), 6);
    EXPECT_TRUE(put_text(kVerseText, 0xFFFF, ""));
    EXPECT_EQ(CreateRawTextBlock("a gap", kVerseText), 1);

    std::vector<int> numbers;
    for (uint16_t number = 0; (number = next_text(kBlockText, number));) numbers.push_back(number);
    for (uint16_t number = 7; (number = next_text(kBlockText, number, false));) numbers.push_back(number);
    EXPECT_THAT(numbers, testing::ElementsAre(1, 5, 6, 6, 5, 1));

    EXPECT_TRUE(CompareRawText(kBlockText, 1, 6) && CompareRawText(kBlockText, 0, 0));
    EXPECT_FALSE(CompareRawText(kBlockText, 1, 5) || CompareRawText(kBlockText, 0, 5) ||
                 CompareRawText(kBlockText, 2, 3));
    EXPECT_TRUE(get_text(kVerseText, 0xFFFF).data() && !get_text(kVerseText, 2).data());
    EXPECT_FALSE(put_text(2000, 1, "no kind") || put_text(kBlockText, 0, "no number"));
}

TEST_F(RawTexts, ThatGrowWordByWordTakeRoomInTheHistoryOnce) {
    Edit edit(1);
    std::string text;
    for (int word = 0; word < 1000; ++word) put_text(kVerseText, 1, text += "word ");
    edit.end();
    EXPECT_LT(FindCurrentStore()->history.figures().bytes, 2 * text.size());
}

}  // namespace
