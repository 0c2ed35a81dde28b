#include "engine/score/marks/metatools.h"

#include <gtest/gtest.h>

#include "engine/store/tables/others.h"
#include "support/score_text.h"

TEST(MetaTools, AreFoundKeyByKeyAndDeleted) {
    const support::Score score("4/4\ntreble: 1c5");
    METADYNAM(5, false).SaveMetaToolRecord('1');
    for (const uint16_t key : {'Z', 'B'}) METADYNAM(5, true).SaveMetaToolRecord(key);
    EXPECT_EQ(METADYNAM::SearchForMetaTool(5, true), 'B');
    EXPECT_EQ(METADYNAM::SearchForMetaTool(5, true, 'B'), 'Z');
    EXPECT_TRUE(METADYNAM::DeleteMetaToolRecord('Z'));
    EXPECT_EQ(METADYNAM::SearchForMetaTool(5, true, 'B'), 0);

    TUPLETDEF five;
    five.SetSymbolicNumber(5), five.slope = 7;
    METATUPLET(five).SaveMetaToolRecord('5');
    EXPECT_EQ(METATUPLET::SearchForMetaTool(five), '5');
    DeleteOther(kTupletKeyTag, '5', 2);
    EXPECT_FALSE(METATUPLET().LoadMetaToolRecord('5')) << "cut short";

    const OTHERBLOCK custom_line{{15, 3}}, slur{{1, 3}};
    SaveOther(kSmartShapeKeyTag, 'A', 0, &custom_line), SaveOther(kSmartShapeKeyTag, 'B', 0, &slur);
    EXPECT_EQ(METASHAPE::SearchForMetaTool(TMXTOOLID(219), 4), 0);
    EXPECT_EQ(METASHAPE::SearchForMetaTool(TMXTOOLID(219), 3), 'A');
    EXPECT_EQ(METASHAPE::SearchForMetaTool(TMXTOOLID(217), 4), 'B');
}

TEST(MetaTools, FollowDefinitionsThatChangePlaces) {
    const support::Score score("4/4\ntreble: 1c5");
    METACHORD preset;
    preset.chord.suffix = 4, preset.chord.SetFretGroupInci(1);
    preset.SaveMetaToolRecord('7');
    METACHORD::SwapSuffixCMPERS(3, 4), METACHORD::SwapFretIncis(3, 0, 1);
    ASSERT_TRUE(preset.LoadMetaToolRecord('7'));
    EXPECT_EQ(preset.chord.suffix, 3);
    EXPECT_EQ(preset.chord.GetFretGroupInci(), 0);
}
