#include "engine/transcription/performed_notes.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <random>

#include "engine/score/entries/durations.h"
#include "engine/score/frames/frame.h"
#include "engine/score/performance/performance_data.h"
#include "engine/score/pitch/key.h"
#include "engine/score/time/time_signature.h"
#include "engine/transcription/floating_grid.h"
#include "engine/transcription/hands.h"
#include "engine/transcription/settings.h"
#include "support/score_text.h"

namespace {

SCRBRECORD played(int start, int end, int key, uint32_t flags = 0, int velocity = 64) {
    return asm_pronote(ODU(start), ODU(end), uint8_t(key), 0, uint8_t(velocity), 0, kNoteInUse | flags);
}

ScrbList transcribe(ScrbList notes, int16_t measure = 1) {
    const TIMESIG metre(1, measure);
    SetMeasureBeats(measure, metre);
    ScrbList late = notes.quantize(measure, metre.CalcTotalDuration(), metre);
    TGRAF frame;
    notes.krunch(1, measure, 0, frame, true, metre.CalcTotalDuration(), metre, EKeySig(1, measure));
    notes.record(frame, 1, measure, 0, 0);
    return late;
}

std::string staff_line() {
    const std::string text = support::Score::text();
    const size_t from = text.find("treble: ") + 8;
    return text.substr(from, text.find('\n', from) - from);
}

TEST(Transcription, WritesDownWhatWasPlayed) {
    const ScrbList triplet{played(5, 330, 60), played(350, 670, 62), played(690, 1000, 64)};
    const ScrbList overlapping{played(0, 2048, 72), played(0, 1024, 60), played(1536, 2048, 62)};
    const ScrbList flam{played(1024, 1050, 62), played(1060, 2048, 64)};
    const struct {
        const char* metre;
        std::function<void()> settings;
        ScrbList notes;
        const char* expected;
    } kCases[] = {
        {"4/4", [] {}, triplet, "3:2/8(8c4 8d4 8e4) 4r 2r"},
        {"2/4", [] { FQ_Mode = kGridOfOnsets; }, triplet, "3:2/8(8c4 8d4 8e4) 4r"},
        {"2/4", [] { FQ_Mode = kFloatingGrid; }, triplet, "16c4 8d4 16e4 4r"},
        {"2/4", [] { FQ_Mode = kFixedGrid; }, {played(130, 890, 60)}, "16r 8c4 16r 4r"},
        {"2/4",
         [] {},
         {played(0, 680, 60), played(683, 1360, 62), played(1365, 2040, 64)},
         "3:2/4(4c4 4d4 4e4)"},
        {"4/4",
         [] {},
         {played(0, 341, 60), played(341, 3413, 62), played(3413, 4096, 64)},
         "3:2/8(8c4 4d4~) 2~d4~ 3:2/8(8~d4 4e4)"},
        {"2/2",
         [] {},
         {played(0, 680, 60), played(683, 1360, 62), played(1365, 2040, 64)},
         "3:2/4(4c4 4d4 4e4) 2r"},
        {"2/2",
         [] {},
         {played(0, 340, 60), played(341, 680, 62), played(683, 1020, 64), played(1024, 1530, 65),
          played(1536, 2048, 67)},
         "3:2/8(8c4 8d4 8e4) 8f4 8g4 2r"},
        {"6/8", [] {}, {played(0, 768, 60), played(768, 3072, 62)}, "2:3/8(8c4 8d4~) 4.~d4"},
        {"2/4", [] {}, {played(0, 700, 60), played(500, 510, 61), played(1024, 2048, 62)}, "4c4 4d4"},
        {"2/4", [] {}, overlapping, "4.c4+c5 8d4"},
        {"2/4", [] {}, {played(0, 1741, 72), played(0, 922, 60)}, "2c4+c5"},
        {"2/4", [] { noVOICE2 = false; }, overlapping, "2c5 {4c4 8r 8d4}"},
        {"2/4", [] { GraceNoteMode = kKeepGraceNotes; }, flam, "4r g8d4 4e4"},
        {"2/4", [] { GraceNoteMode = kDropShortNotes; }, flam, "4r 4e4"},
        {"2/4", [] {}, flam, "4r 4d4+e4"},
    };
    for (const auto& [metre, settings, notes, expected] : kCases) {
        const support::Score score(std::string(metre) + "\ntreble: ");
        const SaveTranscriptionSettings run;
        settings();
        transcribe(notes);
        EXPECT_EQ(staff_line(), expected);
    }
    EXPECT_FALSE(FloatingGridInUse());
}

TEST(Transcription, TiesKeepTheirSpellingAndSwallowNoNewStroke) {
    const support::Score score("2/4 | |\ntreble: | |");
    const SaveTranscriptionSettings run;
    transcribe({played(0, 1024, 62), played(1024, 2048, 63, kTieStart)}, 1);
    transcribe({played(0, 1024, 63, kTieEnd), played(1024, 2048, 62, kTieStart)}, 2);
    const ScrbList late =
        transcribe({played(0, 10, 62, kTieEnd), played(12, 1024, 62), played(1960, 2048, 70)}, 3);
    const std::string line = staff_line();
    EXPECT_TRUE(line == "4d4 4d#4~ | 4~d#4 4d4 | 4d4 4r" || line == "4d4 4eb4~ | 4~eb4 4d4 | 4d4 4r") << line;
    ASSERT_EQ(late.size(), 1u);
    EXPECT_EQ(late[0].key, 70);
}

TEST(Transcription, ThePerformanceIsKeptAndReadBack) {
    const support::Score score("2/4\ntreble: ");
    const SaveTranscriptionSettings run;
    const ScrbList notes{played(0, 1000, 60), played(30, 1024, 67, 0, 100), played(1024, 2048, 62)};
    transcribe(notes);
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    EXPECT_FALSE(PERFDATA::ExistPerfData(frame.entry(1)->entnum));
    ScrbList back;
    tgf_smeb_retranscribe(frame, back, false, 0, EKeySig());
    const auto as_played = [](const SCRBRECORD& note) {
        return std::tuple(note.key, note.performedStart, note.performedEnd, note.velocity);
    };
    ASSERT_EQ(back.size(), notes.size());
    for (size_t i = 0; i < notes.size(); ++i) EXPECT_EQ(as_played(back[i]), as_played(notes[i]));

    // Of two strokes that become one, the first is heard.
    transcribe({played(0, 50, 60, 0, 100), played(110, 180, 60, 0, 30), played(256, 2048, 62)});
    frame.fetch_GHFRAME(1, 1, 0);
    EXPECT_EQ(PERFDATA(frame.entry(0)->entnum, int16_t(frame.entry(0)->notes[0].id())).velocityOffset, 36);
}

TEST(Transcription, AnyPlayingFillsItsMeasureWithNotesThatCanBeWritten) {
    std::mt19937 random(1);
    for (int round = 0; round < 400; ++round) {
        const support::Score score(std::array{"4/4", "3/4", "6/8", "2/2", "7/8"}[round % 5] +
                                   std::string("\ntreble: "));
        const SaveTranscriptionSettings run;
        FQ_Mode = QuantizeMode(random() % 4);
        StandardQuantResolution = int16_t(128 << random() % 3);
        FQ_TEMPER = int16_t(StandardQuantResolution / 2);
        const int length = TIMESIG(1, 1).CalcTotalDuration().value;
        ScrbList notes{played(0, 100, 60)};
        for (auto n = random() % 8; n > 0; --n) {
            const int start = int(random() % unsigned(length));
            notes.push_back(played(start, std::min(start + int(random() % 3000), length), 61 + int(n)));
        }
        transcribe(notes);
        TGRAF frame;
        frame.fetch_GHFRAME(1, 1, 0);
        ASSERT_EQ(frame.CalcTotalElapsedDuration(), length) << round << ": " << staff_line();
        ASSERT_TRUE(frame.CheckDurationsLegal()) << round << ": " << staff_line();
    }
}

TEST(Hands, ShareTheNotes) {
    SCRBRECORD beat, other_channel = played(0, 512, 70);
    beat.MakeBeatPseudoEvent(0);
    other_channel.channel = 1;
    const struct {
        SPLIT_TYPE type;
        int16_t at;
        ScrbList notes;
        std::vector<int> upper, lower;
    } kCases[] = {
        {kSplitAtKey, 60, {played(0, 512, 59), played(0, 512, 60), beat}, {60, 0}, {59, 0}},
        {kSplitByChannel, 0, {played(0, 512, 40), other_channel}, {40}, {70}},
        {kSplitByHands, 0, {played(0, 512, 50), played(512, 1024, 64)}, {64}, {50}},
        {kSplitByHands, 0, {played(0, 512, 40), played(0, 512, 47), played(0, 512, 67)}, {67}, {40, 47}},
        // The right hand holds a key, and can't reach the last one.
        {kSplitByHands,
         0,
         {played(0, 2048, 79), played(512, 600, 70), played(1024, 1100, 64)},
         {79, 70},
         {64}},
    };
    const auto keys = [](const ScrbList& notes) {
        std::vector<int> all;
        for (const SCRBRECORD& note : notes) all.push_back(note.key);
        return all;
    };
    for (auto [type, at, notes, upper, lower] : kCases) {
        const SaveTranscriptionSettings run;
        ScrbList moved;
        split(type, at, notes, moved, 0, false);
        EXPECT_EQ(keys(notes), upper);
        EXPECT_EQ(keys(moved), lower);
    }
}

}  // namespace
