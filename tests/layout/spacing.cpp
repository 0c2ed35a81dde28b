#include "engine/layout/spacing/spacing.h"

#include <gmock/gmock.h>

#include "engine/layout/spacing/cell_pieces.h"
#include "engine/records/layout_options.h"
#include "engine/records/region.h"
#include "engine/reports/page.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/systems.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "support/score_picture.h"
#include "support/score_text.h"

namespace {

using layout::Piece;
using testing::Each;
using testing::ElementsAre;

std::vector<BEATCHART> chart_of(int16_t measure) {
    std::vector<BEATCHART> elements;
    BEATCHART element;
    for (int16_t i = 1; element.LoadBeatChart(measure, i); ++i) elements.push_back(element);
    return elements;
}

// The natural lengths of the gaps in a measure.
std::vector<int> gaps(int16_t measure = 1) {
    std::vector<int> lengths;
    for (const BEATCHART& element : chart_of(measure)) lengths.push_back(element.beatEnd - element.beatStart);
    return lengths;
}

TEST(Spacing, ShortestNotesGiveTheRhythm) {
    const std::pair<const char*, std::vector<int>> cases[] = {
        {"4c5 4c5 4c5 4c5", {84, 84, 84, 84}},
        {"1c5", {202}},
        {"8c5 8c5 8c5 8c5 2c5", {59, 59, 59, 59, 128}},
        {"16c5 16c5 16c5 16c5 4c5 2c5", {46, 46, 46, 46, 84, 128}},
        {"8c5 8c5 8c5 8c5 8c5 8c5 8c5 8c5\nbass: 2c3 4c3 4c3", {59, 59, 59, 59, 59, 59, 59, 59}},
        // stems that face each other get more room, those back to back less; staves share it out
        {"4a4 4c5 4a4 4a4", {89, 79, 84, 84}},
        {"4a4 4c5 2c5\nbass: 4e3 4c3 2c3", {84, 84, 128}},
        // triplets and eighths share a beat
        {"4c5 4c5 3:2/8(8c5 8c5 8c5) 4c5\nbass: 2c3 8c3 8c3 4c3", {84, 84, 50, 25, 25, 50, 84}},
    };
    for (const auto& [music, expected] : cases) {
        const support::Score score(std::string("4/4\ntreble: ") + music);
        support::space_music();
        EXPECT_EQ(gaps(), expected) << music;
    }
}

TEST(Spacing, ShortMeasuresAreNarrowAndOnlyWholeRestsAreCentred) {
    const struct {
        const char* text;
        int width;
        bool centred;
    } cases[] = {
        {"3/4\ntreble: 1r", 360, true},
        {"2/4\ntreble: 2r", 360, false},
        {"2/4\ntreble: 2r\nshown 1 3/4", 240, false},
        {"1/4\ntreble: 4r\nshown 1 2/4", 180, false},
        {"4/4\ntreble: 2r\npickup 2048", 180, false},
    };
    for (const auto& c : cases) {
        const support::Score score(c.text);
        support::space_music();
        EPage page;
        support::draw_page(page, 0, 100, "short-measure");
        const OVPU before_rest = to_ovpu(page.cells[0].entries[0].bounds.left) - page.cells[0].cell.x;
        EXPECT_EQ(MSPEC(1).width, c.width) << c.text;
        EXPECT_EQ(before_rest > 2 * kStaffSpace, c.centred) << c.text;
    }
    SetPickupValue(0);
}

TEST(Spacing, ALooseLineTakesMeasuresFromThoseBeforeIt) {
    const support::Score score("4/4 | | | | |\ntreble:");
    for (int16_t number = 0; const int16_t width : {700, 700, 700, 700, 2400, 2400}) {
        MSPEC record(++number);
        record.width = width;
        record.SaveMSPEC();
    }
    EPage page;
    support::draw_page(page, 1, 100, "loose-line");
    EXPECT_EQ(FindSystem(3), FindSystem(4));
    EXPECT_NE(FindSystem(2), FindSystem(3));
}

TEST(Spacing, GivesTheMeasureItsWidth) {
    const support::Score score("4/4 | |\ntreble: 4c5 4c5 4c5 4c5 | 4c5 4c5 4c#5+d#5+f#5 4c5 | 1r");
    support::space_music();
    EXPECT_EQ(MSPEC(1).width, 36 + 4 * 84);
    EXPECT_EQ(MSPEC(3).width, LAYOUT_OPTIONS().minMeasureWidth);

    // Room for the accidentals comes from the gap before them alone.
    EXPECT_THAT(gaps(2), Each(84));
    const std::vector<BEATCHART> chart = chart_of(2);
    EXPECT_GT(chart[2].beatMinPos - chart[1].beatMinPos, 84);
    EXPECT_LT(chart[1].beatMinPos - chart[0].beatMinPos, 84);
    EXPECT_EQ(MSPEC(2).width, 36 + ComputeIdealMeasureWidth(2).value);
    EXPECT_GT(MSPEC(2).width, MSPEC(1).width);
}

// At any width: from the least one until it is only stretched.
TEST(Spacing, NothingMeets) {
    const support::Score score(
        "4/4 | |\n"
        "treble: 16d5 16c#5 16b4 16a4 8.g#4 16a4 2e5+f5 | g8b4 4.a4 8c#5 g16d5 g16e5 16f#5 16g5 16a5 16b5 "
        "8a5 8r"
        " | 3:2/8(8f#5 8g5 8a5) 32c#4 32d4 32e#4 32f4 8g#4 2e5\n"
        "  layer 2: 4c5 8b4 8a4 4g#4 8e4 8d#4 | 2e4 4c#4+d4 8f4 8e4 | 2f#4 8g4 4a4 8g#4\n"
        "bass: 8e4 8c4 8c4+d#4 8b3+c4 8.a3 16g#3 4a3 | 4e#3 2.d3 | 32e3 32f#3 32g#3 32a3 32b3 32c4 32d4 "
        "32d#4 2.e4");
    support::space_music();
    const LAYOUT_OPTIONS options;
    for (int16_t measure = 1; measure <= 3; ++measure) {
        std::vector<layout::CellPieces> cells;
        for (const int16_t staff : {1, 2})
            cells.push_back(layout::MeasureCell(staff, measure, kWholeNote, options));
        const OVPU least(BEATCHARTCONTROL(measure).minWidth);
        for (OVPU width = least; width < least * 3; width += 7) {
            const auto place = [&](const Piece& piece) {
                return OduToOvpuExt(measure, piece.time, kPositionByNotes, width, kWholeNote, 0,
                                    kFromMusicStart);
            };
            for (const layout::CellPieces& cell : cells)
                for (const Piece& a : cell.pieces)
                    for (const Piece& b : cell.pieces) {
                        if (a.time >= b.time || a.bottom > b.top || b.bottom > a.top) continue;
                        ASSERT_GE((place(b) + OVPU(b.left) - place(a) - OVPU(a.right)).value, a.gap - 1)
                            << "measure " << measure << " at " << width.value << ": " << a.time.value << ", "
                            << b.time.value;
                    }
        }
    }
}

TEST(Spacing, DoesNothingTwice) {
    const support::Score score("4/4 |\ntreble: 4c5 8c5 8c5 4c5 4c5 | 2c5 2c#5");
    TMXREGION all;
    all.start.measure = 1, all.end.measure = kToTheEnd;
    EXPECT_EQ(ApplyNoteSpacing(LAYOUT_OPTIONS(), all), kWidthsChanged | kPositionsChanged);
    EXPECT_EQ(ApplyNoteSpacing(LAYOUT_OPTIONS(), all), 0);
    EXPECT_EQ(ApplyBeatSpacing(LAYOUT_OPTIONS(), all), kPositionsChanged);
    EXPECT_THAT(gaps(1), ElementsAre(84, 118, 84, 84));
    EXPECT_EQ(MSPEC(1).positioning(), kPositionByBeats);
}

TEST(Spacing, APickupHasItsOwnPartOfTheMeasure) {
    const support::Score score("4/4 |\ntreble: 4c5 | 1c5");
    SetPickup(1024);
    support::space_music();
    ASSERT_EQ(chart_of(1).size(), 1u);
    EXPECT_EQ(chart_of(1)[0].beatPos, 3072);
    EXPECT_EQ(MSPEC(1).width, 36 + 84);
    SetPickup(0);
}

// The options say what happens to notes that were moved by hand.
TEST(Spacing, OffsetsAreKeptOrCleared) {
    const support::Score score("4/4\ntreble: 4c5 4c5 4c5 4c5");
    HENTRY entry(2);
    entry.posOffset = 30;
    entry.SaveEntry();
    TMXREGION all;
    all.start = {0, 1, 1, 0}, all.end = {0, 1, 1, kMeasureEnd};
    LAYOUT_OPTIONS options;
    const auto after = [&](uint16_t mode) {
        options.switches = uint16_t((options.switches & ~(kKeepManualOffsets | kClearManualOffsets)) | mode);
        ApplyNoteSpacing(options, all);
        return std::pair(HENTRY(2).posOffset, chart_of(1)[2].beatMinPos - chart_of(1)[1].beatMinPos > 65);
    };
    EXPECT_EQ(after(0), std::pair(int16_t(30), false));
    EXPECT_EQ(after(kKeepManualOffsets), std::pair(int16_t(30), true));
    EXPECT_EQ(after(kClearManualOffsets), std::pair(int16_t(0), false));
}

}  // namespace
