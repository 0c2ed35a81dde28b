#include <gmock/gmock.h>

#include "engine/store/document_store.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"

namespace {

class Records : public testing::Test {
protected:
    Records() { DeleteAllDocumentRecords(); }
    StCurrentDocument document_{1};
};

OTHERBLOCK other(uint16_t word) { return {{word}}; }

TEST_F(Records, SweepsGoThroughNumbersAndIncisBothWays) {
    const OTHERBLOCK record;
    for (const uint16_t cmper : {5, 2, 2}) CreateOther(300, cmper, &record);
    std::vector<std::pair<int, int>> seen;
    for (eOtherKey key; key.SweepOthers(300);) seen.emplace_back(key.cmper, key.inci);
    EXPECT_THAT(seen, testing::ElementsAre(std::pair(2, 0), std::pair(2, 1), std::pair(5, 0)));
    seen.clear();
    for (eOtherKey key{300, 0xFFFF, kAfterLastInci}; key.SweepOthers(300, 0, false);)
        seen.emplace_back(key.cmper, key.inci);
    EXPECT_THAT(seen, testing::ElementsAre(std::pair(5, 0), std::pair(2, 1), std::pair(2, 0)));

    // Entry 5 and entry 65541 share their low half.
    const DETAILBLOCK detail;
    for (const int entry : {5, 65541, 7}) CreateEntryDetail(1009, entry, &detail);
    std::vector<int> entries;
    for (eDetailKey key; key.SweepEntryDetails(1009, 5);) entries.push_back(key.GetEntryNumber());
    for (eDetailKey key; key.SweepDetails(1009, 0, 5);) entries.push_back(key.GetEntryNumber());
    EXPECT_THAT(entries, testing::ElementsAre(5, 5, 65541));
}

TEST_F(Records, AnEditThatIsNotEndedLeavesTheDocumentAsItWas) {
    const OTHERBLOCK before = other(1), after = other(2);
    SaveOther(300, 1, 0, &before);
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    {
        Edit edit(1);
        SaveOther(300, 1, 3, &after);
        SaveOther(300, 1, 0, &after);
        EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentChanged);
    }
    OTHERBLOCK now;
    int16_t count;
    EXPECT_TRUE(LoadOther(300, 1, 0, &now, &count));
    EXPECT_EQ(now.words[0], 1);
    EXPECT_EQ(count, 1);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
}

}  // namespace
