#include "engine/store/tables/arrays.h"

#include <gmock/gmock.h>

#include "engine/store/document_store.h"
#include "engine/store/tables/others.h"

namespace {

TEST(Arrays, TextsOfAnyLengthAreReadBackWhateverStoodThereBefore) {
    const StCurrentDocument document(1);
    DeleteAllDocumentRecords();
    const std::string alphabet = "abcdefghijklmnopqrstuvwxyz";
    for (const size_t length : {26, 25, 24, 0, 1, 12, 20})
        for (const int16_t first : {0, 2}) {
            const std::string text = alphabet.substr(0, length);
            SaveStringToOthers(300, 7, first, text);
            EXPECT_EQ(LoadStringFromOthers(300, 7, first), text);
            SaveStringToDetails(1019, 7, 8, first, text);
            EXPECT_EQ(LoadStringFromDetails(1019, 7, 8, first), text);
        }

    SaveStringToOthers(300, 1, 0, alphabet);
    char buffer[40];
    EXPECT_EQ(LoadArrayFromOthers(300, 1, 1, buffer, 14), 14);
    EXPECT_EQ(std::string(buffer, 14), alphabet.substr(12));
    EXPECT_EQ(LoadArrayFromOthers(300, 1, 0, buffer, 40), 36);
    EXPECT_EQ(buffer[39], 0);

    const int16_t numbers[] = {5, 7, 9, 11, 13, 15, 17, 0, 19};
    SaveArrayToOthers(300, 2, 0, numbers, sizeof numbers);
    EXPECT_THAT(LoadTwobyteArrayFromOthers(300, 2, 0, 100), testing::ElementsAre(5, 7, 9, 11, 13, 15, 17, 0));
    EXPECT_THAT(LoadTwobyteArrayFromOthers(300, 2, 0, 2), testing::ElementsAre(5, 7));
}

}  // namespace
