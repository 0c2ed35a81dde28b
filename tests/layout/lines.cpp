#include "engine/layout/pages/lines.h"

#include <gtest/gtest.h>

namespace {

// Measures of these widths on lines of one room; the ends of all lines and their stretches.
struct Broken {
    std::vector<int> measures;  // on each line
    std::vector<int> stretch;   // percent
    bool operator==(const Broken&) const = default;
};

struct Piece {
    std::vector<int> widths;
    std::vector<int> breaks;  // measures that begin a system
    std::vector<MeasureLock> locks;
    uint16_t breakFlags = kBeginsSystem;
};

Broken break_lines(const Piece& piece, OVPU room) {
    std::vector<MEASMETRICS> measures(piece.widths.size() + 2);
    for (size_t m = 1; m <= piece.widths.size(); ++m) {
        measures[m].width = OVPU(piece.widths[m - 1]);
        measures[m].minWidth = measures[m].width * 0.6;
        measures[m].next = int16_t(m + 1);
    }
    for (const int m : piece.breaks) measures[size_t(m)].flags = piece.breakFlags;
    const LineBreaker breaker(measures, piece.locks, {});
    LinesAhead lines(breaker);
    Broken broken;
    for (int16_t m = 1; m <= int16_t(piece.widths.size());) {
        const MusicLine line = lines.next(m, 0, room, room);
        EXPECT_GT(line.end, m);
        m = line.end;
        broken.measures.push_back(line.end - line.first);
        broken.stretch.push_back((line.stretch + 50) / 100);
    }
    return broken;
}

std::vector<int> equal(int count, int width) { return std::vector<int>(size_t(count), width); }

TEST(Lines, AreFullAndEven) {
    const struct {
        const char* what;
        Piece piece;
        OVPU room;
        Broken expected;
    } cases[] = {
        {"as tight as loose takes the fuller line", {equal(8, 600), {}, {}}, 2160, {{4, 4}, {90, 90}}},
        {"one measure isn't left alone",
         {equal(13, 500), {}, {}},
         2000,
         {{4, 3, 3, 3}, {100, 133, 133, 133}}},
        {"three lines of five and one", {equal(16, 400), {}, {}}, 2000, {{4, 4, 4, 4}, {125, 125, 125, 125}}},
        {"a little less air saves three loose lines",
         {{600, 400, 400, 600, 400, 400, 600, 400, 400}, {}, {}},
         2000,
         {{4, 5}, {100, 91}}},
        {"one measure alone isn't pulled out", {equal(1, 500), {}, {}}, 2000, {{1}, {100}}},
        {"a forced break ends a section, one at the start nothing",
         {equal(9, 500), {1, 6}, {}},
         2000,
         {{5, 4}, {80, 100}}},
        {"a short measure that can't join the long one behind it joins the one before",
         {{1900, 500, 2600, 1900}, {}, {}},
         2000,
         {{2, 1, 1}, {83, 77, 105}}},
        {"locked measures stay together",
         {equal(14, 500), {}, {{3, 13}}},
         2000,
         {{2, 10, 2}, {200, 40, 100}}},
        {"a short line before a break is pulled out", {equal(6, 500), {3}, {}}, 2000, {{2, 4}, {200, 100}}},
        {"but not at the end of a movement",
         {equal(6, 500), {3}, {}, kBeginsSystem | kBeginsMovement},
         2000,
         {{2, 4}, {100, 100}}},
        {"a locked line in the middle is pulled out",
         {equal(6, 500), {}, {{1, 3}}},
         2000,
         {{2, 4}, {200, 100}}},
        {"a measure wider than the line is squeezed", {{5000, 500, 500}, {}, {}}, 2000, {{1, 2}, {40, 100}}},
    };
    for (const auto& c : cases) {
        const Broken broken = break_lines(c.piece, c.room);
        EXPECT_EQ(broken.measures, c.expected.measures) << c.what;
        EXPECT_EQ(broken.stretch, c.expected.stretch) << c.what;
    }
}

}  // namespace
