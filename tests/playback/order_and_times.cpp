#include <gmock/gmock.h>

#include <functional>

#include "engine/playback/midi/queues.h"
#include "engine/playback/time/midi_time_code.h"
#include "engine/playback/time/repeat_order.h"
#include "engine/playback/time/score_times.h"
#include "engine/score/asks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/text_repeats.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/text/asks.h"
#include "engine/utility/texts/times.h"
#include "support/performance.h"
#include "support/score_text.h"

namespace {

void add_text_repeat(int16_t measure, int16_t text, RepeatAction action, int16_t target = 0,
                     int16_t on_pass = 0) {
    TextRepeatAssign repeat;
    repeat.defNum = text, repeat.target = target, repeat.passNum = on_pass;
    repeat.SetRepeatAction(action);
    repeat.SetRepeatTrigger(on_pass ? kRepeatOnPass : kRepeatEveryTime);
    repeat.SaveTextRepeatAssign(measure, -1);
    MSPEC record(measure);
    record.flags2 |= kHasTextRepeats;
    record.SaveMSPEC();
}

void always_repeat(int16_t measure) {
    RepeatBack repeat(measure);
    repeat.SetRepeatTrigger(kRepeatEveryTime);
    repeat.SaveRepeatBack(measure);
}

// The measures whose markers are sent, with a mark for each further pass; the last one ends the run.
std::string measures_heard(const PlayRequest& request = {}) {
    std::string text;
    for (const MIDIPACKET& packet : support::performed(request))
        if (packet.is_marker() && packet.kind() == MIDIPACKET::kPassMarker)
            text += std::to_string(packet.data_word()) + std::string(size_t(packet.extra_value() - 1), '\'') +
                    ' ';
    return text;
}

TEST(RepeatOrder, TheRouteAndTheMessagesAgree) {
    const struct {
        const char *measures, *heard, *route;
        std::function<void()> prepare = [] {};
    } cases[] = {
        {"1/4 |: | :|", "1 2 3 2' 3' 4 5 ", "Measures #1 to #3\nMeasures #2 to #4"},
        {"1/4 | 1. :| 2. |", "1 2 1' 3 4 5 ", "Measures #1 to #2\nMeasure #1\nMeasures #3 to #4"},
        {"1/4 | |", "1 2 3 1' 2' 4 ", "Measures #1 to #3\nMeasures #1 to #2",
         [] { add_text_repeat(2, 1, kRepeatStops, 0, 2), add_text_repeat(3, 2, kRepeatToMeasure, 1, 1); }},
        {"1/4 | | | |", "1 2 3 4 2' 3' 5 6 ", "Measures #1 to #4\nMeasures #2 to #3\nMeasure #5",
         [] {
             add_text_repeat(2, 1, kRepeatDoesNothing), add_text_repeat(5, 2, kRepeatDoesNothing);
             add_text_repeat(3, 3, kRepeatToText, 2, 2), add_text_repeat(4, 4, kRepeatToText, 1, 1);
         }},
        {"1/4 :|", "1 1' 1'' 2 3 ",
         "Measure #1\nMeasure #1\nMeasures #1 to #2\nA repeat has reached the limit of passes.",
         [] { always_repeat(1), uRepeatMaxPasses = 3; }},
        {"1/4 | 1. :| 2.", "1 3 4 ", "Measure #1\nMeasure #3",
         [] {
             DoPlaybackRepeats = false;
             RepeatEndingStart first(2);
             first.SetSkipIfIgnoringRepeats(true);
             first.SaveRepeatEndingStart(2);
         }},
    };
    for (const auto& test : cases) {
        const support::Score score(std::string(test.measures) + "\ntreble: 4c5");
        ResetGlobals();
        test.prepare();
        EXPECT_EQ(measures_heard(), test.heard) << test.measures;
        EXPECT_EQ(PlaybackRouteText(), test.route);
    }
    ResetGlobals();
}

TEST(RepeatOrder, StartsOnALaterPassAndEndsWithoutALimit) {
    const support::Score score("1/4 | :|\ntreble: 4c5");
    always_repeat(2);
    uRepeatMaxPasses = 3;
    for (const ExpressionState state : {kChaseExpressions, kResetExpressions})
        EXPECT_EQ(measures_heard({.start = {2, 0}, .startPass = 2, .expressions = state}), "2' 1'' 2'' 3 4 ");
    uRepeatMaxPasses = 0;
    EXPECT_EQ(CalcRepeatPassesForMeasPoint({2, 0}), 100);
    EXPECT_EQ(ChaseRTU({3, 0}), RTU(200 * 625));
    ResetGlobals();
}

TEST(RepeatOrder, IsThatOfTheDocumentAtHand) {
    const support::Score once("1/4 |\ntreble: 4c5", 2);
    const support::Score twice("1/4 | :|\ntreble: 4c5");
    EXPECT_EQ(CalcRepeatPassesForMeasPoint({1, 0}), 2);
    const StCurrentDocument other(2);
    EXPECT_EQ(CalcRepeatPassesForMeasPoint({1, 0}), 1);
}

TEST(RepeatOrder, ComesBackWhenOnlyThePassesOfAnEndingWereChanged) {
    const support::Score score("1/4 | 1. :| 2. |\ntreble: 4c5");
    Edit edit(1);
    RepeatEndingStart::SavePasses(2, {2});
    ASSERT_TRUE(edit.end());
    EXPECT_EQ(CalcRepeatPassesForMeasPoint({2, 0}), 0);
    ASSERT_TRUE(TamsorUndo());
    EXPECT_EQ(CalcRepeatPassesForMeasPoint({2, 0}), 1);
}

TEST(ScoreTimes, FollowTheTempoAndEveryEdit) {
    const support::Score score("4/4 | :|\ntreble: 1c5");
    EXPECT_EQ(ChaseRTU({2, 0}, 2), RTU(7500));
    support::add_playing_expression({.type = kPlayTempo, .value = 120}, 2, 2048);
    UpdateForTimeChange();
    EXPECT_EQ(ChaseRTU({2, 3072}), RTU(4250));
    EXPECT_EQ(ChaseRTU({2, kMeasureEnd}), RTU(4750));
    EXPECT_EQ(ChaseRTU({2, 0}, 3), std::nullopt);
    EXPECT_EQ(ChaseODU(4250), (MeasPointAndPass{{2, 3072}, 1}));
    EXPECT_EQ(ChaseODU(5250), (MeasPointAndPass{{1, 1024}, 2}));
    EXPECT_EQ(ChaseODU(11250), (MeasPointAndPass{{4, 1024}, 1}));
    EXPECT_EQ(GetMeasureTimeText(3, 2, false), "00:08.75");
    EXPECT_EQ(GetMeasureTimeText(2, 4, true), "0:00:02:15");
    EXPECT_EQ(FormatPerformanceTime(kHoursToMilliseconds), "00:00:10.750");

    EXPECT_FALSE(UpdateForTimeChange());
    MSPEC::Delete(1);
    EXPECT_TRUE(UpdateForTimeChange());
}

TEST(TimeCode, FramesAndTheirMessagesLeadBackToTheirTime) {
    MTCFrame frame;
    frame.type = kTimeCode29_97Drop;
    SetFromTime(frame, 61000, false);
    EXPECT_EQ(frame.FormatTime(true), "0:01:01:00");
    for (int type = kTimeCode24; type <= kTimeCode29_94; ++type)
        for (const int time : {0, 59990, 600'000, 3'600'000, 80'000'123}) {
            frame.type = SMPTE_TIME_TYPE(type);
            SetFromTime(frame, RTU(time), false);
            EXPECT_NEAR(frame.GetTime(), time, 21) << type;
        }

    allocMIDI(kTimeCodeQueue, 20);
    EXPECT_EQ(QuarterFrames(kTimeCode25, 7'384'200, 100).GenerateMTCPackets(175), 180);
    MTCFrame received;
    for (MIDIPACKET packet; DeQM(kTimeCodeQueue, packet, false);) received.SetFromMTCMessage(packet.data1);
    EXPECT_EQ(received.GetTime(), 7'384'200);
    EXPECT_THAT(MakeMTCFullFrameMessage(received),
                testing::ElementsAre(0xF0, 0x7F, 0x7F, 1, 1, 0x22, 3, 4, 5, 0xF7));
}

}  // namespace
