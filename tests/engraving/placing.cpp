#include "engine/engraving/placing.h"

#include <gmock/gmock.h>

#include "engine/engraving/staff_frames.h"
#include "engine/records/measure_data.h"
#include "engine/score/pitch/key.h"
#include "engine/score/time/time_signature.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;

std::vector<int> places(const char* music, bool evenly, OVPU width = 400, OVPU natural = 400) {
    const support::Score score(std::string("4/4\ntreble: ") + music);
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    scale_pos(frame, {.width = width, .naturalWidth = natural}, TIMESIG(), evenly, kPositionByTime, 0,
              EKeySig());
    std::vector<int> x;
    for (int16_t i = 0; i < frame.CountEntries(); ++i) x.push_back(frame.entry(i)->hpos.value);
    return x;
}

TEST(Placing, FollowsTime) {
    EXPECT_THAT(places("4d5 4d5 4d5 4d5", false), ElementsAre(0, 100, 200, 300));
    EXPECT_THAT(places("4d5 4d5 4d5", true), ElementsAre(0, 133, 267));
    EXPECT_THAT(places("2d5 4d5 8d5", false, 0), ElementsAre(0, 0, 0));
}

// Before the first note they reach into the room before the music, and not further.
TEST(Placing, PutsGraceNotesBeforeTheirNote) {
    const std::vector<int> start = places("g8e5 g8f5 4d5", false);
    EXPECT_GE(start[0], -36);
    EXPECT_LT(start[0], start[1]);
    EXPECT_LT(start[1], start[2]);
    const std::vector<int> end = places("2d5 2d5 g8e5 g8f5", false);
    EXPECT_GT(end[2], end[1]);
    EXPECT_LT(end[2], end[3]);
    EXPECT_LT(end[3], 400);
    const std::vector<int> slashed = places("2d5 g8e5 2d5", false);
    EXPECT_LT(slashed[2] - slashed[1], 48) << "two spaces: the slash takes no room of its own";
}

}  // namespace
