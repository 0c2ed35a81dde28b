#include "engine/score/measures/beat_chart.h"

#include <gmock/gmock.h>

#include "engine/score/measures/measure.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/document_store.h"
#include "engine/store/undo/edits.h"
#include "support/score_text.h"

namespace {

using support::Score;

constexpr int kFront = 36;  // before the first note

void set_measure(MS_POSMODE mode, int16_t width) {
    MSPEC measure(1);
    measure.set_positioning(mode);
    measure.width = width;
    measure.SaveMSPEC();
}
int place(int position, uint16_t flags = 0) { return OduToOvpu(1, 1, ODU(position), 0, flags).value; }

std::vector<std::pair<int, int>> beats() {
    std::vector<std::pair<int, int>> beats;
    const BEATCHARTSTUFF* first = GetBeatChartArrayBase(1);
    for (int16_t i = 0; i < GetBeatChartArraySize(1); ++i)
        beats.emplace_back(first[i].beat.beatStart, first[i].beat.beatEnd);
    return beats;
}

TEST(BeatCharts, TimesFindTheirPlaces) {
    const Score score("4/4 C");
    set_measure(kPositionByTime, 300 + kFront);
    EXPECT_EQ(place(2048), 150 + kFront);
    EXPECT_EQ(place(2048, kFromMusicStart), 150);
    EXPECT_EQ(place(-10), 0);
    EXPECT_EQ(place(-10, kAlsoBeforeMeasure), kFront - 10);
    EXPECT_EQ(OvpuToOdu(300 + kFront, 150 + kFront, 1, 1, 0), 2048);

    // The first beat has half of the measure.
    EXPECT_EQ(CreateBeatChart(1, 400, TIMESIG()), 400);
    ModifyBeatChart(1, 0, 0, 100, true);
    SaveBeatChartArray(1);
    set_measure(kPositionByNotes, 400 + kFront);
    EXPECT_EQ(place(512), 100 + kFront);
    EXPECT_EQ(place(1024), 200 + kFront);
    EXPECT_EQ(place(1024, kByTimeOnly), 100 + kFront);
    set_measure(kPositionByNotes, 800 + kFront);
    EXPECT_EQ(place(1024), 400 + kFront);
}

TEST(BeatCharts, EveryPlaceInAMeasureLeadsBackToItsTime) {
    const Score score("4/4 C");
    CreateBeatChart(1, 400, TIMESIG());
    ModifyBeatChart(1, 1024, 20, 60, false);
    for (const uint16_t minimums : {uint16_t(0), kChartHasMinimums}) {
        BEATCHARTCONTROL control;
        GetBeatChartControl(1, control);
        control.minWidth = 160;
        control.maxWidth = 900;
        control.chartFlags = minimums;
        SetBeatChartControl(1, control);
        SaveBeatChartArray(1);
        for (int16_t i = 1; i <= 4; ++i) {
            BEATCHART beat;
            beat.LoadBeatChart(1, i);
            beat.beatMinPos = int16_t(40 * (i - 1));
            beat.SaveBeatChart(1, i);
        }
        for (const int width : {80, 160, 300, 460, 700, 900, 1500}) {
            int before = -1;
            for (int time = 0; time < 4096; time += 128) {
                const OVPU there = OduToOvpuExt(1, ODU(time), kPositionByNotes, OVPU(width), 4096, 0, 0);
                EXPECT_GE(there, before) << width << ' ' << time;
                EXPECT_LE(there, width);
                const ODU back = OvpuToOduExt(OVPU(width), there, 1, 0, kPositionByNotes, 4096, 0, 0);
                const int one_place = 4096 / width * 3;
                EXPECT_NEAR(back.value, time, one_place) << width;
                before = there.value;
            }
        }
    }
}

TEST(BeatCharts, MovedBeatsPushTheirNeighbours) {
    using Beats = std::vector<std::pair<int, int>>;
    const Score score("4/4 C");
    Edit edit(1);
    CreateBeatChart(1, 400, TIMESIG());
    edit.end();
    EXPECT_EQ(GetBeatChartElement(1, 1500), 2);
    EXPECT_EQ(ModifyBeatChart(1, 1024, 0, 20, false), 420);
    EXPECT_EQ(beats(), Beats({{0, 100}, {100, 220}, {220, 320}, {320, 420}}));
    EXPECT_EQ(ModifyBeatChart(1, 1024, -150, 20, true), 420);
    EXPECT_EQ(beats(), Beats({{0, 0}, {0, 240}, {240, 340}, {340, 420}}));

    MakeCurrentStore()->history.UndoEdit();
    EXPECT_EQ(beats(), Beats()) << "the chart in use follows the records";
}

}  // namespace
