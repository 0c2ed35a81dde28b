#include "engine/engraving/shapes/style_pairs.h"

#include <gtest/gtest.h>

#include <span>

#include "engine/score/marks/expression_assignments.h"
#include "support/score_text.h"

TEST(StylePairs, NameRowsThatTheirTablesHave) {
    using Pairs = std::span<const STYLE_PAIR>;
    for (const Pairs pairs : std::initializer_list<Pairs>{StylePairsSlur, StylePairsTabSlide,
                                                          StylePairsGlissando, StylePairsBendCurve})
        for (const STYLE_PAIR& pair : pairs)
            EXPECT_TRUE(pair.ValidConnectStyle(pair.start) && pair.ValidConnectStyle(pair.end));
}

TEST(StylePairs, AnOldLineFindsItsAnchorByNumberAndKind) {
    const support::Score score("4/4\ntreble: 1c5");
    MeasExprAssign anchor;
    anchor.exprID = 7;
    for (const uint16_t flags : {0x2000, 0xC000, 0xA000})
        anchor.assignFlags = flags, anchor.SaveExprAssign(1, -1);
    int16_t index;
    EXPECT_TRUE(FetchSmartDY300(1, 7, 269, &index, &anchor));
    EXPECT_EQ(index, 2);
    EXPECT_FALSE(FetchSmartDY300(1, 7, 273, &index, &anchor));
    EXPECT_EQ(index, 3);
}
