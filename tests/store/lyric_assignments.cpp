#include "engine/store/tables/lyric_assignments.h"

#include <gmock/gmock.h>

#include "engine/records/tags.h"
#include "engine/store/document_store.h"
#include "engine/store/tables/entry_details.h"

namespace {

TEST(LyricAssignments, AreFoundAcrossTheKindsOfLyrics) {
    const StCurrentDocument document(1);
    DeleteAllDocumentRecords();
    constexpr int32_t kEntry = 70'000;
    EXPECT_FALSE(LYRICS::ExistLyricAssignment(kEntry));
    for (const auto& [tag, lyric] : {std::pair(kVerseTag, 1), {kVerseTag, 2}, {kChorusTag, 1}}) {
        const LyricData syllable{.numberWord = uint16_t(lyric)};
        CreateEntryDetail(tag, kEntry, &syllable);
    }
    EXPECT_TRUE(LYRICS::ExistLyricAssignment(kEntry));

    const struct {
        int16_t index, lyric, only_tag;
        int16_t tag, inci;
    } cases[] = {
        {0, 0, 0, kChorusTag, 0}, {1, 0, 0, kVerseTag, 0},         {2, 0, 0, kVerseTag, 1},
        {3, 0, 0, 0, 0},          {1, 0, kVerseTag, kVerseTag, 1}, {2, 0, kVerseTag, 0, 0},
        {0, 2, 0, 0, 0},          {0, 2, kVerseTag, kVerseTag, 1},
    };
    for (const auto& expected : cases) {
        LYRICS lyric;
        EXPECT_EQ(lyric.GetLyricAssignment(kEntry, expected.index, expected.lyric, expected.only_tag),
                  expected.tag != 0);
        EXPECT_EQ(lyric.tag, expected.tag);
        EXPECT_EQ(lyric.inci, expected.inci);
    }
}

}  // namespace
