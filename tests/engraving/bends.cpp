#include <gmock/gmock.h>

#include <map>

#include "drawn_score.h"

namespace {

struct Line {
    EPOINT start, end;
    ERECT bounds;
};

// By the numbers of their shapes.
std::multimap<int, Line> lines_of(const DrawnScore& drawn) {
    std::multimap<int, Line> lines;
    const auto add = [&](const auto& reports) {
        for (const auto& report : reports) {
            const auto& points = report.shape.points;
            lines.emplace(report.shape.shape,
                          Line{points[points.count() - 1], points[1], GetRectOVPU(report.bounds)});
        }
    };
    add(drawn.page.spanning.list<Notehead_Att_Smartshape_Object>());
    add(drawn.page.spanning.list<Note_Att_Smartshape_Object>());
    return lines;
}

TEST(Slides, JoinTheirNotesAndSlopeWithThePitchOnOneString) {
    const std::pair<std::string, int> kCases[] = {
        {"treble: 2e4 2e5\nshapes: glissando 1.1-1.2", 1},
        {"treble: 2e5 2e4\nshapes: slide 1.1-1.2", -1},
        {"tab: 2f4 2a4\nshapes: slide 1.1-1.2\ntablature 1", 1},
        {"tab: 2a4 2f4\nshapes: slide 1.1-1.2\ntablature 1", -1},
        {"tab: 2a4 2a4\nshapes: slide 1.1-1.2\ntablature 1", 0},
    };
    for (const auto& [music, slope] : kCases) {
        const DrawnScore drawn("4/4\n" + music);
        const auto lines = lines_of(drawn);
        ASSERT_EQ(lines.size(), 1u) << music;
        const Line& line = lines.begin()->second;
        EXPECT_GE(line.start.x, drawn.notes(0).right) << music;
        EXPECT_LE(line.end.x, drawn.notes(1).left) << music;
        EXPECT_EQ((line.end.y > line.start.y) - (line.end.y < line.start.y), slope) << music;
    }
}

TEST(Glissandi, GoOnClearOfTheClefWithoutFallingOnceMore) {
    const DrawnScore drawn("4/4 |\ntreble: 1a5 | 1e4\nshapes: glissando 1.1-2.1\nbreak 2");
    const auto lines = lines_of(drawn);
    ASSERT_EQ(lines.size(), 2u);
    const Line& rest = lines.rbegin()->second;
    EXPECT_GT(rest.start.x, drawn.measure(2).cell.x + 8);
    EXPECT_GT(rest.start.y, rest.end.y);
    EXPECT_LT(rest.start.y, rest.end.y + 2 * kStaffSpace);
}

TEST(Bends, RiseOverTheTablatureWithTheirSizeButNotOutOfARest) {
    const DrawnScore drawn(
        "4/4 | |\ntab: 4d4 4r 4e4 4r | 4d4 4e4 4d4 4d4 | 1e4\n"
        "shapes: bend-curve 1.1-1.3, bend-curve 2.1-2.2, bend-curve 2.2-2.3, bend-curve 2.4-3.1\n"
        "tablature 1\nbreak 3");
    const auto lines = lines_of(drawn);
    EXPECT_EQ(lines.count(1), 0u);
    ASSERT_EQ(lines.count(2) + lines.count(3), 2u);
    const Line &bend = lines.find(2)->second, &release = lines.find(3)->second;
    EXPECT_GT(bend.end.y, drawn.cell().topLine);
    EXPECT_GT(bend.bounds.top, bend.end.y + 20) << "its size stands over the tip";
    EXPECT_EQ(release.start.y, bend.end.y);
    EXPECT_LT(release.end.y, drawn.cell().topLine + 12);
    EXPECT_EQ(lines.count(4), 2u) << "one piece in each system";
}

}  // namespace
