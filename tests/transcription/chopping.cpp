#include "engine/transcription/chopping.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/score/entries/durations.h"
#include "engine/score/time/time_signature.h"

namespace {

std::vector<int> pieces(ODU start, ODU end, const TIMESIG& metre, bool dots, TranscribeEventType event) {
    std::vector<int> lengths;
    for (ODU piece; (piece = ChopCheck(start, end, metre, dots, event)) > 0; start += piece)
        lengths.push_back(piece.value);
    return lengths;
}

TEST(Chopping, ShowsTheMetre) {
    const struct {
        int beats, beat, start, end;
        bool dots;
        TranscribeEventType event;
        std::vector<int> expected;
    } kCases[] = {
        {4, 1024, 0, 3072, true, kNoteEvent, {3072}},
        {4, 1024, 0, 3072, false, kNoteEvent, {2048, 1024}},
        {4, 1024, 1024, 3072, true, kNoteEvent, {2048}},
        {4, 1024, 1024, 3072, true, kRestEvent, {1024, 1024}},
        {4, 1024, 1024, 4096, true, kNoteEvent, {3072}},
        {4, 1024, 1024, 4096, false, kRestEvent, {1024, 2048}},
        {4, 1024, 512, 1536, true, kNoteEvent, {1024}},
        {4, 1024, 1536, 2560, true, kNoteEvent, {512, 512}},
        {4, 1024, 256, 4096, false, kRestEvent, {256, 512, 1024, 2048}},
        {3, 1024, 1024, 2560, true, kNoteEvent, {1536}},
        {3, 1024, 0, 3072, false, kRestEvent, {1024, 1024, 1024}},
        {2, 1536, 512, 1536, true, kNoteEvent, {1024}},
        {2, 1536, 512, 3072, true, kRestEvent, {512, 512, 1536}},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(pieces(ODU(c.start), ODU(c.end), TIMESIG::of(c.beats, ODU(c.beat)), c.dots, c.event),
                  c.expected)
            << c.beats << " x " << c.beat << ": " << c.start << " to " << c.end;
}

TEST(Chopping, FillsAnySpanWithLengthsThatCanBeWritten) {
    for (const TIMESIG metre :
         {TIMESIG::of(4, 1024), TIMESIG::of(3, 1536), TIMESIG::of(5, 512), TIMESIG::of(2, 1280)})
        for (const TranscribeEventType event : {kNoteEvent, kRestEvent})
            for (ODU start = 0; start < metre.CalcTotalDuration(); start += 192)
                for (ODU end = start + 64; end < metre.CalcTotalDuration() + 1024; end += 320) {
                    ODU reached = start;
                    for (const int piece : pieces(start, end, metre, true, event)) {
                        ASSERT_TRUE(legaldur(ODU(piece), nullptr, true))
                            << start.value << " to " << end.value;
                        reached += ODU(piece);
                    }
                    ASSERT_EQ(reached, end) << metre.beatDur << ": from " << start.value;
                }
}

}  // namespace
