// What scores sound like. At the usual tempo a quarter lasts 625 ms.
#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <random>

#include "engine/engraving/expressions/text_expression.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/playback/time/score_times.h"
#include "engine/records/callbacks.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/performance/exec_shape.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/others.h"
#include "engine/utility/scoped_value.h"
#include "platform/windows/alerts.h"
#include "support/performance.h"
#include "support/score_text.h"
#include "support/support.h"

using support::add_playing_expression;

namespace {

// The score's first note, as it is stored.
HENTRY first_entry() {
    int32_t first = 0, last = 0;
    GetFramesEntryBounds(1, 1, 0, first, last);
    return HENTRY(first);
}

void save_performance(HENTRY entry, PERFDATA data) {
    entry.flags |= kHasPerformanceData;
    entry.SaveEntry();
    data.noteId = int16_t(entry.notes[0].id());
    data.SavePerfData(entry.entnum, -1);
}

// A line that rises by so many steps of a value over so many eighths.
ExprPlay ramp(PP_TYPE type, int eighths, int steps, int16_t second = 0) {
    EGraphicsPath path;
    path.Append_st_startobject(0.f, 0.f);
    path.Append_st_rmoveto(0, 0);
    path.Append_st_rlineto(OVPU(36 * eighths), OVPU(36 * steps));
    path.Append_st_stroke();
    path.Append_End();
    EXECSHAPE shape;
    shape.shape = path.SaveShape(0);
    shape.SaveExecShape(1);
    return {.type = type, .value = 1, .second = second, .hasExecShape = true, .hasSecond = second != 0};
}

constexpr auto kPlayVelocity = PP_TYPE(kVelocityPacket);
constexpr ExprPlay volume(int16_t value) {
    return {.type = kPlayController, .value = value, .second = 7, .hasSecond = true};
}

struct Case {
    const char *name, *score, *notes;
    std::function<void(PlayRequest&)> prepare = {};
};

const Case kCases[] = {
    {"rhythm", "4/4\ntreble: 4.g4 8a4 2b4", "g4 0-937, a4 938-1249, b4 1250-2499"},
    {"a chord tied over two barlines", "2/4 | |\ntreble: 2c4~+e4~ | 2~c4~+~e4~ | 4~c4+~e4 4r",
     "c4 0-3124, e4 0-3124"},
    {"a tie into a repeat that ends on its note", "1/4 |: | :|\ntreble: 4c4~ | 4~c4 | 4c4",
     "c4 0-1249, c4 1250-1874, c4 1875-2499, c4 2500-3124"},
    {"a tie that is entered", "2/4 |\ntreble: 2c4~ | 2~c4", "c4 0-1249",
     [](PlayRequest& r) {
         r.start = {2, 0};
     }},
    {"triplets", "2/4\ntreble: 3:2/8(8c4 8d4 8e4) 4f4", "c4 0-208, d4 208-416, e4 417-624, f4 625-1249"},
    {"a key, and layers", "1/4 D\ntreble: 4f#5\n  layer 2: 8c#4 8r", "f#5 0-624, c#4 0-312"},
    {"grace notes before a barline", "1/4 |\ntreble: 4r | g8c5 g8d5 g8e5 4f5",
     "c5 391-468, d5 469-546, e5 547-624, f5 625-1249"},
    {"a grace note at the very start", "1/4\ntreble: g8c5 4f5", "c5 0-78, f5 0-624"},
    {"a pickup with a tempo mark", "4/4 |\ntreble: 4g4 | 4c5", "g4 0-999, c5 1000-1999",
     [](PlayRequest& r) {
         SetPickup(1024);
         add_playing_expression({.type = kPlayTempo, .value = 60}, 1);
         r.adjustPickup = true;
     }},
    {"a transposing staff", "1/4 Bb\ntreble: 4bb4", "a#4 0-624",
     [](PlayRequest&) {
         STAFFSPEC staff(1);
         staff.transposition = STAFF_TRANSPOSITION::by_key(1, 2);
         staff.SaveStaffSpec(1);
     }},
    {"a percussion staff", "2/4\ntreble: 4c2 4d2", "c2 0-624, f#2 625-1249",
     [](PlayRequest&) {
         STAFFSPEC staff(1);
         staff.staffFlags |= kStaffIsPercussion;
         staff.SaveStaffSpec(1);
         DRUMLIB map;
         map.AddDrumItem({.key = 38, .info = {.playedKey = 42}});
         map.SaveDrumLib(1);
         DRUMSTAFF assignment;
         assignment.map = 1;
         assignment.SaveDrumStaffAssignment(false, 1);
     }},
    {"octave lines", "3/4\ntreble: 4c5 4d5 4e5\n  shapes: 8va 1.1-1.2",
     "c6 0-624, d6 625-1249, e5 1250-1874"},
    {"a chord symbol", "1/4\ntreble: 4r[D]", "d4 0-625, f#4 0-625, a4 0-625"},
    {"swing from the second measure on", "1/4 |\ntreble: 8c4 8d4 | 8e4 8f4",
     "c4 0-312, d4 313-624, e4 625-1042, f4 1042-1249",
     [](PlayRequest&) { add_playing_expression({.type = kPlaySwing, .value = 1024}, 2); }},
    {"an articulation over a chord", "1/4\ntreble: 4c4+e4+g4.", "c4 0-313 v76, e4 0-313 v86, g4 0-313 v96",
     [](PlayRequest&) {
         const auto number = int16_t(ArticAssign(first_entry().entnum, 0).articNum);
         ARTICULATION mark(number);
         mark.shapeFlags |= kArticulationPlays | kVelocityIsPercent | kDurationIsPercent;
         mark.velTop = 150, mark.velBottom = 100, mark.durTop = mark.durBottom = 50;
         mark.SaveArticulation(number);
     }},
    {"as it was recorded", "1/4\ntreble: 4c4", "c4 39-547 v74",
     [](PlayRequest&) {
         PERFDATA data;
         data.startOffset = 64, data.durationOffset = -128, data.velocityOffset = 10;
         save_performance(first_entry(), data);
     }},
    {"a tied note, let go before its last piece", "2/4\ntreble: 4c4~ 4~c4", "c4 0-313",
     [](PlayRequest&) {
         PERFDATA data;
         data.durationOffset = -1536;
         save_performance(HENTRY(first_entry().entnum + 1), data);
     }},
    {"played staccato, and marked so", "1/4\ntreble: 4c4.", "c4 0-313",
     [](PlayRequest&) {
         const auto number = int16_t(ArticAssign(first_entry().entnum, 0).articNum);
         ARTICULATION mark(number);
         mark.shapeFlags |= kArticulationPlays | kDurationIsPercent;
         mark.durTop = mark.durBottom = 50;
         mark.SaveArticulation(number);
         PERFDATA data;
         data.durationOffset = -512;
         save_performance(first_entry(), data);
     }},
    {"recorded, and written shorter since", "1/4\ntreble: 4c4", "c4 0-312",
     [](PlayRequest&) {
         PERFDATA data;
         data.durationOffset = -400;
         save_performance(first_entry(), data);
         TGRAF frame;
         frame.fetch_GHFRAME(1, 1, 0);
         frame.entry(0)->duration = kQuarterNote / 2;
         frame.SaveTGRAF(1, 1, 0, nullptr, kLeaveTies, false, false, false);
     }},
    {"recorded, and cut by a barline for a while", "2/4\ntreble: 2c4", "c4 0-1006",
     [](PlayRequest&) {
         PERFDATA data;
         data.durationOffset = -400;
         save_performance(first_entry(), data);
         for (const bool cut : {true, false}) {
             TGRAF frame;
             frame.fetch_GHFRAME(1, 1, 0);
             frame.entry(0)->duration = kQuarterNote * (cut ? 1 : 2);
             frame.entry(0)->notes[0].set(kTieStart, cut);
             frame.SaveTGRAF(1, 1, 0, nullptr, kLeaveTies, false, false, false);
         }
     }},
    {"recorded staccato, cut by a barline, and without its second half", "2/4\ntreble: 2c4", "c4 0-624",
     [](PlayRequest&) {
         PERFDATA data;
         data.durationOffset = -1400;
         save_performance(first_entry(), data);
         for (const bool tied : {true, false}) {
             TGRAF frame;
             frame.fetch_GHFRAME(1, 1, 0);
             frame.entry(0)->duration = kQuarterNote;
             frame.entry(0)->notes[0].set(kTieStart, tied);
             frame.SaveTGRAF(1, 1, 0, nullptr, kLeaveTies, false, false, false);
         }
     }},
    {"a grace note that was no such one when it was recorded", "2/4\ntreble: 4r 8d5 4c5",
     "d5 547-624, c5 625-1249",
     [](PlayRequest&) {
         PERFDATA data;
         data.startOffset = 16, data.durationOffset = 92;
         save_performance(HENTRY(first_entry().entnum + 1), data);
         TGRAF frame;
         frame.fetch_GHFRAME(1, 1, 0);
         frame.entry(1)->ToggleGraceNote();
         frame.SaveTGRAF(1, 1, 0, nullptr, kLeaveTies, false, false, false);
     }},
    {"a key that another voice lets go", "2/4\ntreble: 2c5\n  layer 2: 8r 8c5 4r", "c5 0-313, c5 313-1249"},
    {"the same on another channel, which is set for a while", "4/4\ntreble: 2c5 2r\n  layer 2: 4r 2.c5",
     "c5 0-1249, c5 625-2499 /3",
     [](PlayRequest&) {
         add_playing_expression({.type = kPlayFromZero, .value = 3}, 1, 900);
         add_playing_expression({.type = kPlayFromZero, .value = 0}, 1, 1500);
     }},
    {"an expression on a note", "2/4\ntreble: 4c4 4d4\"dolce\"", "c4 0-624, d4 625-1249 v30",
     [](PlayRequest&) {
         TextExprDef dolce(1);
         dolce.SetExprPlaySettings({.type = kPlayVelocity, .value = 30});
         dolce.SaveTextExpression(1);
     }},
    {"an expression for the second pass", "1/4 :|\ntreble: 4c4", "c4 0-624, c4 625-1249 v90",
     [](PlayRequest&) { add_playing_expression({.type = kPlayVelocity, .value = 90, .pass = 2}, 1); }},
    {"the same, from the middle of the first", "2/4 :|\ntreble: 4c4 4d4",
     "d4 0-624, c4 625-1249 v90, d4 1250-1874 v90",
     [](PlayRequest& r) {
         add_playing_expression({.type = kPlayVelocity, .value = 90, .pass = 2}, 1);
         r.start = {1, 1024};
     }},
    {"a crescendo that began before the start", "2/4 |\ntreble: 4c4 4d4 | 4e4 4f4",
     "e4 0-624 v72, f4 625-1249 v76",
     [](PlayRequest& r) {
         add_playing_expression(ramp(kPlayVelocity, 8, 16), 1);
         r.start = {2, 0};
     }},
    {"the tempo of a muted staff", "1/4\ntreble: 4c5\nbass: 4c3", "c3 0-999 /1",
     [](PlayRequest&) {
         add_playing_expression({.type = kPlayTempo, .value = 60}, 1, 0, 1);
         gPlaySpecHandler.SetStaffMute(0, true);
     }},
    {"a muted staff ends no note of another", "2/4\ntreble: 4c5 4r\ntreble: 2c5", "c5 0-1249",
     [](PlayRequest&) {
         gPlaySpecHandler.SetStaffInstNum(1, 0);
         gPlaySpecHandler.SetStaffSolo(1, true);
     }},
    {"a ritardando counts once on two staves", "2/4\ntreble: 4r 4c5\nbass: 2r", "c5 729-1978",
     [](PlayRequest&) { add_playing_expression(ramp(kPlayTempo, 2, -48), 1); }},
    {"half the tempo, without a first instrument", "2/4\ntreble: 2r\ntreble: 4c5 4d5",
     "c5 0-624 /1, d5 625-1874 /1",
     [](PlayRequest&) {
         OutputChannel::Delete(1);
         TempoDef half;
         half.position = 1024, half.ratio = 500, half.flags = kTempoIsRelative;
         half.InsertTempoDef(1);
     }},
    {"a part without a studio list", "1/4\ntreble: 4c5\nbass: 4c3", "c3 0-624 /1",
     [](PlayRequest&) {
         DeleteOthersMultiple(kStaffSlotTag, kStudioStaves);
         gPlaySpecHandler.SetStaffMute(0, true);
     }},
    {"from and to the middle of measures", "2/4 |\ntreble: 4c4 4d4 | 2e4", "d4 0-624, e4 625-1250",
     [](PlayRequest& r) {
         r.start = {1, 1024}, r.end = {2, 1024};
     }},
};

TEST(Performance, Notes) {
    for (const Case& test : kCases) {
        const support::Score score(test.score);
        ResetGlobals();
        PlayRequest request;
        if (test.prepare) test.prepare(request);
        EXPECT_EQ(support::notes_text(request), test.notes) << test.name;
    }
}

TEST(Performance, MessagesOfExpressionsAndMidiData) {
    const support::Score score("4/4\ntreble: 1r");
    add_playing_expression(volume(60), 1);
    add_playing_expression({.type = kPlayPatch, .value = 0x0205, .second = 0x0300}, 1, 512);
    add_playing_expression({.type = kPlayController, .value = 1, .second = -7, .hasSecond = true}, 1);
    const PLAYDUMP dump{{2, 0xB0, 64}};
    SaveOther(kTextExpressionPlaybackTag,
              uint16_t(add_playing_expression({.type = kPlayMidiData, .value = 127}, 1, 1024)), 0, &dump);
    for (const char* text : {"F0 7E 7F 09 01 F7", "7E 7F F7"}) {
        TextExpression exclusive(add_playing_expression({.type = PP_TYPE(kExclusivePacket)}, 1, 2048));
        exclusive.SetText(OrvenaFonts[kFontExpressions], text);
        exclusive.SaveTextExpression();
    }
    MidiExprs(3072, 0xE0, 5, 64).InsertMidiExprs(1, 1);
    EXPECT_EQ(support::performance_text(),
              "0 0 b0 7 60\n"
              "313 0 b0 0 3\n313 0 c0 5\n"
              "625 0 b0 64 127\n"
              "1250 0 f0 240 126 127 9\n1250 0 f0 1 247\n"
              "1875 0 e0 5 64\n");
}

TEST(Performance, StartedLaterItHasTheVolumeOfBefore) {
    const support::Score score("1/4 | | | | |\ntreble: 4r | 4r | 4r | 4r | 4r | 4c5");
    add_playing_expression(volume(30), 1);
    add_playing_expression(volume(60), 2);
    std::vector<int> volumes;
    for (const MIDIPACKET& packet : support::performed({.start = {6, 0}})) {
        if (packet.starts_note()) break;
        if (packet.status == kMidiController && packet.data1 == 7) volumes.push_back(packet.data2);
    }
    EXPECT_THAT(volumes, testing::AllOf(testing::Not(testing::IsEmpty()), testing::Each(60)));
}

TEST(Performance, ALargeEnsembleLosesNoNote) {
    std::string text = "4/4 |";
    for (int staff = 0; staff < 50; ++staff) {
        text += "\ntreble:";
        for (int i = 0; i < 32; ++i)
            text += std::string(i == 16 ? " |" : "") + (staff % 2 ? " 16c4+e4+g4" : " 16c5+e5+g5");
    }
    const support::Score score(text);
    for (int16_t slot = 0; slot < 50; ++slot) gPlaySpecHandler.SetStaffInstNum(slot, int16_t(slot / 2));
    const auto packets = support::performed();
    EXPECT_EQ(std::ranges::count_if(packets, &MIDIPACKET::starts_note), 50 * 32 * 3);
    EXPECT_EQ(std::ranges::count_if(packets, &MIDIPACKET::ends_note), 50 * 32 * 3);
}

TEST(Performance, TooManyPacketsEndTheRunWithAMessage) {
    std::string text = "1/4";
    for (int staff = 0; staff < 64; ++staff) text += "\ntreble: 4c5";
    const support::Score score(text);
    add_playing_expression(ramp(kPlayPressure, 1, 1), 1);
    EXECSHAPE endless(1);
    endless.repeats = INT16_MAX;
    endless.SaveExecShape(1);
    const platform::AlertRecorder alerts;
    bool ran_to_end = true;
    support::performed({}, &ran_to_end);
    EXPECT_FALSE(ran_to_end);
    EXPECT_EQ(alerts.alerts.size(), 1u);
}

std::string random_score(std::mt19937& random, int measures) {
    const auto one_of = [&](std::initializer_list<const char*> texts) {
        return texts.begin()[random() % texts.size()];
    };
    std::string text = "2/4";
    for (int measure = 1; measure < measures; ++measure) text += one_of({" |", " |", " :|", " |:"});
    for (int staff = 0; staff < 2; ++staff) {
        text += "\ntreble:";
        for (int beat = 0; beat < 2 * measures; ++beat)
            text += std::string(beat && beat % 2 == 0 ? " | " : " ") +
                    one_of({"4r", "4c4~", "4~c4", "4~c4~+e4", "8d4 8d4", "3:2/8(8e4 8f4~ 8~f4)",
                            "g8a5 g8b5 4g4"});
    }
    return text;
}

TEST(Performance, RandomScoresStoppedAnywhereLeaveNothingSounding) {
    constexpr int kMeasures = 8;
    std::mt19937 random(24);
    static int checks_left;
    const StValue<bool (*)()> stop(OrvenaCallBacks.stopsPlaying, [] { return --checks_left < 0; });
    for (const auto end = std::chrono::steady_clock::now() + support::soak_time();
         std::chrono::steady_clock::now() < end;) {
        const std::string text = random_score(random, kMeasures);
        SCOPED_TRACE(text);
        const support::Score score(text);
        const auto place = [&] { return MEASPOINT(int16_t(1 + random() % kMeasures), ODU(random() % 2048)); };
        for (int i = 0; i < 3; ++i) {
            const MEASPOINT at = place();
            add_playing_expression({.type = kPlayTempo, .value = int16_t(30 + random() % 200)}, at.measure,
                                   int16_t(at.odu.value));
        }
        checks_left = int(random() % 16);
        std::map<int, int> sounding;
        for (const MIDIPACKET& packet : support::performed({.start = place(), .end = place()})) {
            int& count = sounding[packet.virtChan << 8 | packet.data1];
            count += packet.starts_note() - packet.ends_note();
            ASSERT_TRUE(count == 0 || count == 1) << packet.time;
        }
        ASSERT_THAT(sounding, testing::Each(testing::Pair(testing::_, 0)));
        for (int16_t measure = 1; measure <= kMeasures; ++measure)
            ASSERT_EQ(ChaseODU(*ChaseRTU({measure, 0})), (MeasPointAndPass{{measure, 0}, 1}));
    }
}

}  // namespace
