#include "engine/engraving/beams/beams.h"

#include <gmock/gmock.h>

#include "engine/engraving/beams/beam_alterations.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/callbacks.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/page.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;
using Heights = std::vector<int>;

struct DrawnMeasure {
    explicit DrawnMeasure(const std::string& name) { support::draw_page(page, 0, 100, name); }
    EPage page;

    // Where each stem of a cell ends, in OVPU above the middle line.
    Heights stem_ends(int index = 0) const {
        Heights ends;
        const IMTREPORT& cell = page.cells[index];
        const OVPU middle = cell.cell.topLine - 2 * kStaffSpace;
        for (const ENTREPORT& entry : cell.entries) {
            const OFIX end = entry.entryFlags & kStemUp ? entry.stem.top : entry.stem.bottom;
            ends.push_back((to_ovpu(end) - middle).value);
        }
        return ends;
    }
};
Heights stem_ends(const std::string& music) {
    const support::Score score("4/4 |\ntreble: " + music + " |");
    return DrawnMeasure("stems").stem_ends();
}
// The number of an entry of the first measure, which now announces records of a kind.
int32_t announce(int16_t index, EntryFlag flag) {
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    const int32_t number = frame.entry(index)->entnum;
    HENTRY entry;
    entry.LoadEntry(number);
    entry.flags |= flag;
    entry.SaveEntry();
    return number;
}

// Within the staff, beams hang from a line, straddle it or sit on the next one.
TEST(Beams, SlopeWithTheirNotesAndMeetStaffLines) {
    const struct {
        const char* music;
        Heights ends;
    } kCases[] = {
        {"8a4 8a4", {72, 72}},                  // level notes
        {"8c4 8d4", {0, 6}},                    // a step
        {"8d4 8c4", {12, 6}},                   //
        {"8g4 8g5", {-108, -96}},               // wide intervals don't slope more
        {"8f4 8a4 8g4 8e4", {72, 72, 72, 72}},  // the note nearest to the beam stands inside
        {"8f6 8e6", {0, -6}},                   // from ledger lines back to the middle
        {"32a4 32a4", {90, 90}},                // a third beam needs room
    };
    for (const auto& [music, ends] : kCases) EXPECT_EQ(stem_ends(music), ends) << music;
}

TEST(Beams, NeverLeanAgainstTheirNotesNorCrowdThem) {
    constexpr int kLowest = -12, kHighest = 12;  // steps from the middle line
    const auto note = [](int step) {
        const int from_c0 = 34 + step;
        return std::string(" 8") + "cdefgab"[from_c0 % 7] + std::to_string(from_c0 / 7);
    };
    for (int first = kLowest; first <= kHighest; ++first) {
        std::string measures = "1/4", music = "treble:";
        for (int second = kLowest; second <= kHighest; ++second)
            measures += " |", music += note(first) + note(second) + " |";
        const support::Score score(measures + '\n' + music);
        const DrawnMeasure drawn("beam-slopes");
        for (int second = kLowest; second <= kHighest; ++second) {
            SCOPED_TRACE(note(first) + note(second));
            const Heights ends = drawn.stem_ends(second - kLowest);
            const int rise = ends[1] - ends[0];
            EXPECT_GE(rise * (second - first), 0);
            EXPECT_LE(std::abs(rise), first == second ? 0 : 12);
            EXPECT_GE(std::min(std::abs(ends[0] - 12 * first), std::abs(ends[1] - 12 * second)), 66);
        }
    }
}

// Single notes. Half of the line's width is counted in.
TEST(Stems, ReachTheStaff) {
    const struct {
        const char* music;
        int end;
    } kCases[] = {
        {"4a4", 72},    // three and a half spaces
        {"4b4", -84},   // on the middle line: down
        {"4c6", 0},     // from ledger lines back to the middle line
        {"4f3", 0},     //
        {"32c5", -92},  // a third flag
    };
    for (const auto& [music, end] : kCases) EXPECT_NEAR(stem_ends(music)[0], end, 2) << music;
}

TEST(Stems, GiveWayToShapes) {
    const support::Score score("4/4 |\ntreble: 8a4 |");
    EGraphicsPath box;
    box.Append_st_startobject(0, 0);
    box.Append_st_rectangle(OVPU(10), OVPU(30));
    box.Append_st_stroke();
    box.Append_End();
    const CustomStem stem{.shape = uint16_t(box.SaveShape(0)), .vertOffset = 12};
    SaveEntryDetail(kCustomUpStemTag, announce(0, kHasBeamAlterations), 0, &stem);
    EXPECT_NEAR(DrawnMeasure("custom-stem").stem_ends()[0], -12 + 12 + 30, 4);  // and its line
}

TEST(Beams, StubsPointToTheirPartners) {
    struct Stub {
        int level;
        bool right;
        bool operator==(const Stub&) const = default;
    };
    static std::vector<Stub> stubs;
    const auto drawn = [](const char* music, auto change) {
        const support::Score score(std::string("4/4 |\ntreble: ") + music + " |");
        change();
        stubs.clear();
        OrvenaCallBacks.stubDrawn = [](const TENTRY&, int16_t level, bool, OFIX, bool right) {
            stubs.push_back({level, right});
        };
        DrawnMeasure("stubs");
        OrvenaCallBacks.stubDrawn = nullptr;
        std::string text;
        for (const Stub& stub : stubs) text += std::to_string(stub.level) + (stub.right ? "> " : "< ");
        return text.substr(0, text.size() / 2);  // music is measured before it is drawn
    };
    const auto nothing = [] {};
    EXPECT_EQ(drawn("8.c5 16c5", nothing), "256< ");
    EXPECT_EQ(drawn("16c5 8.c5", nothing), "256> ");
    EXPECT_EQ(drawn("16c5 8c5 16c5", nothing), "256> 256< ");
    EXPECT_EQ(drawn("16.c5 32c5 16c5 16c5", nothing), "128< ");
    EXPECT_EQ(drawn("16c5 16c5 32c5 16.c5", nothing), "128> ");
    EXPECT_EQ(drawn("16c5 16r 16c5 16c5", nothing), "256> ");
    const auto break_third = [] {
        const uint8_t breaks[10] = {1};
        SaveEntryDetail(kBeamBreakTag, announce(3, kHasBeamBreaks), 0, &breaks);
    };
    EXPECT_EQ(drawn("16c5 16c5 16c5 16c5", nothing), "");
    EXPECT_EQ(drawn("16c5 16c5 16c5 16c5", break_third), "256< ");
}

TEST(Beams, MoveAsTheUserSaid) {
    const auto moved = [](int16_t style) {
        const support::Score score("4/4 |\ntreble: 8a4 8a4 |");
        const BEAMALT change{.leftVert = 12, .rise = 6, .style = style};
        EXPECT_EQ(SaveBeamAlt(change, kUpBeamTag, announce(0, kHasBeamAlterations), -1), 0);
        return DrawnMeasure("moved-beam").stem_ends();
    };
    EXPECT_THAT(moved(gBeamingStyle), ElementsAre(84, 90));
    EXPECT_THAT(moved(int16_t(gBeamingStyle + 1)), ElementsAre(72, 72));
}

}  // namespace
