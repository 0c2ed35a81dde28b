#include <gmock/gmock.h>

#include "engine/containers/list.h"
#include "engine/records/tags.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/performance/bank_presets.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/time/regions.h"
#include "engine/store/tables/others.h"
#include "support/score_text.h"

using testing::ElementsAre;

namespace {

void insert_tempo(int16_t measure, int position, int32_t ratio = 1) {
    TempoDef tempo;
    tempo.position = ODU(position), tempo.ratio = ratio;
    tempo.InsertTempoDef(measure);
}

std::string all_tempos() {
    std::string text;
    for (int16_t measure = 0, inci = -1; TempoDef::Sweep(measure, inci);) {
        const TempoDef tempo(measure, inci);
        text += testing::PrintToString(measure) + "@" + std::to_string(tempo.position.value) + "=" +
                std::to_string(tempo.ratio) + " ";
    }
    return text;
}

TEST(TempoChanges, StayInOrderAndGoWithARegion) {
    const support::Score score("4/4 | | |\ntreble: 1c5 | 1c5 | 1c5 | 1c5");
    for (const int position : {3072, 1024, 2048, 0}) insert_tempo(1, position);
    insert_tempo(1, 1024, 7);
    insert_tempo(2, 512);
    insert_tempo(3, 0), insert_tempo(3, 2049);
    EXPECT_EQ(all_tempos(), "1@0=1 1@1024=7 1@2048=1 1@3072=1 2@512=1 3@0=1 3@2049=1 ");
    EXPECT_TRUE(TempoDef::Delete(MakeRegion(0, 1, 1, 2048, 1, 3, 2048)));
    EXPECT_EQ(all_tempos(), "1@0=1 1@1024=7 3@2049=1 ");
}

TEST(BankPresets, AreAsLongAsTheyLike) {
    const support::Score score("4/4 |\ntreble: 1c5");
    const std::string preset(399'996, 'x');
    SaveBankPreset(2, preset);
    EXPECT_EQ(LoadBankPreset(2), preset);
    EXPECT_EQ(CountOtherIncis(kBankPresetTag, 11000), (400'000 - 393'204 + 11) / 12);
    SaveBankPreset(2, "short");
    EXPECT_EQ(LoadBankPreset(2), "short");
    EXPECT_FALSE(ExistOther(kBankPresetTag, 11000));
    SaveBankPreset(2, "");
    EXPECT_FALSE(ExistOther(kBankPresetTag, 2));

    // The length says more than there is.
    OTHERBLOCK record;
    record.words[0] = 9;
    SaveOther(kBankPresetTag, 1, 0, &record);
    EXPECT_EQ(LoadBankPreset(1), "");
}

TEST(ExecutableShapes, CloseTheirGapWithSamplesAndUsers) {
    const support::Score score("4/4\ntreble: 1c5");
    for (int16_t number = 1; number <= 3; ++number) {
        EXECSHAPE shape;
        shape.step = number, shape.flags = kHasSampleList, shape.shape = 77;
        shape.SaveExecShape(number);
        const EXECLIST list{{number, 5}};
        SaveOther(kExecShapeListTag, uint16_t(number), 0, &list);
    }
    TextExprDef user;
    user.SetExprPlaySettings({.type = kPlayPressure, .value = 3, .hasExecShape = true});
    user.SaveTextExpression(1);

    EXECSHAPE::DeleteLibraryElementAndClose(2);
    EXPECT_EQ(TextExprDef(1).playValue, 2);
    EXPECT_EQ(EXECSHAPE(2).step, 3);
    EXPECT_THAT(strip_sample(2), ElementsAre(3, 5));

    ASSERT_EQ(EXECSHAPE::DuplicateExecShape(2), 3);
    EXPECT_EQ(EXECSHAPE(3).shape, 0);  // there is no shape 77
    EXPECT_THAT(strip_sample(3), ElementsAre(3, 5));
}

TEST(MidiExpressions, KeepEachKindInOrder) {
    const support::Score score("4/4\ntreble: 1c5");
    for (const MidiExprs& event :
         {MidiExprs(0, 0xB0, 7, 1), MidiExprs(1024, 0xB0, 7, 2), MidiExprs(256, 0xC0, 9, 0),
          MidiExprs(512, 0xB0, 7, 3), MidiExprs(0, 0xB0, 7, 4), MidiExprs(0, 0xB0, 10, 5)})
        event.InsertMidiExprs(1, 1);
    EXPECT_TRUE(MidiExprs::Delete(1, 1, 200, 256));
    TMXLIST<MidiExprs> all;
    MidiExprs::LoadAll(1, 1, all);
    EXPECT_THAT(std::vector(all.begin(), all.end()),
                ElementsAre(MidiExprs(0, 0xB0, 7, 4), MidiExprs(512, 0xB0, 7, 3), MidiExprs(1024, 0xB0, 7, 2),
                            MidiExprs(0, 0xB0, 10, 5)));
}

TEST(MidiExpressions, BankSelectsAreRecognised) {
    struct Logger : UMidiLogger {
        int passed_on = 0;
        void ProcessSavedMidiExprs() override { passed_on += savedCount; }
    };
    const MidiExprs msb(10, 0xB0, 0, 3), lsb(10, 0xB0, 32, 4), program(10, 0xC0, 5, 0);
    const struct {
        std::vector<MidiExprs> events;
        TMX_PATCH patch;
        int passed_on;
    } cases[] = {{{msb, lsb, program}, {kBothBankBytes, 5, 3, 4}, 0},
                 {{msb, program}, {kBankMSBOnly, 5, 3, 0}, 0},
                 {{lsb, program}, {kBankLSBOnly, 5, 0, 4}, 0},
                 {{program, MidiExprs(10, 0xC0, 6, 0)}, {kTwoPrograms, 6, 0, 5}, 0},
                 {{lsb, msb, program}, {}, 3},
                 {{msb, MidiExprs(11, 0xC0, 5, 0)}, {}, 2},
                 {{msb, MidiExprs(10, 0xB0, 7, 0)}, {}, 2}};
    for (const auto& test : cases) {
        Logger logger;
        for (const MidiExprs& event : test.events) logger.LogMidiExprs(event);
        EXPECT_EQ(logger.GetLastTmxPatchProcessed(), test.patch) << &test - cases;
        EXPECT_EQ(logger.passed_on, test.passed_on) << &test - cases;
    }
}

}  // namespace
