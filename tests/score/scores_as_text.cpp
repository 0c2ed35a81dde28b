#include <gmock/gmock.h>

#include "support/records.h"
#include "support/score_text.h"

namespace {

TEST(ScoresAsText, AreWrittenAsTheyWereRead) {
    const std::string text =
        "4/4 D \"Allegro assai\" |: 3/4 Bm | 1.2. : | 3. |\n"
        "treble: 4d5.> 8e5+g5[F#m7/A] 8r\"solo\" 2f#5~ | 2~f#5^ | bass 3:2/8(8b3 8c#4 8d4) treble \"mf\" "
        "4e5U | "
        "2.e5[bb]\"p\"\"dolce\"\n"
        "  layer 2: 1a4-\n"
        "  verse 1: Hal- le- _ jah! A- men\n"
        "  chorus 2: _ _ la\n"
        "bass: \"ff\" 1d3 | \"cresc.\" | 8e3 4f#3 alto 4.g3\n"
        "  verse 1: No el";
    const support::Score score(text);
    EXPECT_EQ(score.text(), text);
    EXPECT_EQ(support::lost_records(), "");
}

}  // namespace
