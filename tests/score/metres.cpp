#include <gmock/gmock.h>

#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/composite_metre.h"
#include "engine/score/time/time_range.h"
#include "engine/score/time/time_signature.h"
#include "support/records.h"
#include "support/score_text.h"

namespace {

using support::Score;

TEST(Metres, BeatsLieWhereTheMetreHasThem) {
    const Score score("4/4 C");
    struct Case {
        TIMESIG metre;
        std::vector<int> starts;  // the last one is the end
        bool compound;
        int32_t tempo_of_1024;  // hundredths of a first beat a minute when 120 quarters are
    };
    const Case kCases[] = {
        {TIMESIG(kMetre4_4), {0, 1024, 2048, 3072, 4096}, false, 12000},
        {TIMESIG(kMetreCut), {0, 2048, 4096}, false, 6000},
        {TIMESIG(kMetre6_8), {0, 1536, 3072}, true, 8000},
        {TIMESIG(kMetre7_8As2And2And3), {0, 1024, 2048, 3584}, true, 12000},
        {TIMESIG(kMetre5_8As3And2), {0, 1536, 2560}, true, 8000},
        {TIMESIG::of(0, 0), {0, 1024, 2048, 3072, 4096}, false, 12000},
        {TIMESIG::of(32767, 1), {0, 1024, 2048, 3072, 4096}, false, 12000},
        {TIMESIG::of(4000, kWholeNote), {0, 1024, 2048, 3072, 4096}, false, 12000},
        {TIMESIG::of(2, 63060), {0, 1024, 2048, 3072, 4096}, false, 12000},
    };
    for (const Case& wanted : kCases) {
        const TIMESIG& metre = wanted.metre;
        std::vector<int> starts;
        for (int16_t beat = 0; beat <= metre.CountBeats(); ++beat) {
            const ODU start = metre.GetBeatStart(beat);
            starts.push_back(start.value);
            EXPECT_EQ(metre.FindBeat(start), beat);
            EXPECT_EQ(metre.FindBeat(std::max(start - 1, ODU(0))), std::max(beat - 1, 0));
        }
        EXPECT_EQ(starts, wanted.starts);
        EXPECT_EQ(metre.CalcTotalDuration(), ODU(wanted.starts.back()));
        EXPECT_EQ(metre.IsCompound(), wanted.compound);
        EXPECT_EQ(metre.BPMValueToRTURatio(wanted.tempo_of_1024), 134218);
        EXPECT_EQ(metre.RTURatioToBPMValue(134218), wanted.tempo_of_1024);
    }
}

TEST(Metres, CompositeMetresOwnTheirLists) {
    const Score score("4/4 C | |");
    MSPEC first(1);
    first.SetTimeSig(TIMESIG(kMetre7_8As2And2And3));
    first.SaveMSPEC();
    ASSERT_TRUE(MSPEC::Copy(1, 2));
    EXPECT_NE(MSPEC(2).GetTimeSig().beats, first.GetTimeSig().beats);
    first.DeleteTimeSig();
    first.SaveMSPEC();
    EXPECT_EQ(MSPEC(1).GetMeasureDuration(), 4096);
    EXPECT_EQ(MSPEC(2).GetMeasureDuration(), 3584);
}

TEST(Metres, AStaffCanHaveItsOwn) {
    const Score score("4/4 C\ntreble:\nbass:");
    FLOATS own;
    own.flags = kHasOwnMetre;
    own.SetTimeSig(TIMESIG(kMetre3_4));
    own.Save(2, 1);
    EXPECT_EQ(TIMESIG(2, 1).CalcTotalDuration(), 4096) << "its definition must ask for it";
    STAFFSPEC staff(2);
    staff.staffOptions |= kStaffHasOwnMetre;
    staff.SaveStaffSpec(2);
    EXPECT_EQ(TIMESIG(2, 1).CalcTotalDuration(), 3072);
    EXPECT_EQ(TIMESIG(1, 1).CalcTotalDuration(), 4096);
}

TEST(Metres, PlacesMoveThroughMeasuresOfAnyLength) {
    const Score score("4/4 C | 3/4 | 4/4");
    struct Case {
        MEASPOINT from;
        int duration;
        bool past_the_end, moved;
        MEASPOINT to;
    };
    const Case kCases[] = {
        {{1, 3072}, 4096, false, true, {3, 0}},   {{3, 0}, -4096, false, true, {1, 3072}},
        {{3, 0}, 8192, true, true, {5, 0}},       {{3, 0}, 8192, false, false, {3, 4095}},
        {{1, 1024}, -2048, false, false, {1, 0}},
    };
    for (const Case& c : kCases) {
        MEASPOINT point = c.from;
        EXPECT_EQ(point.AddDuration(ODU(c.duration), c.past_the_end), c.moved);
        EXPECT_TRUE(point == c.to) << point.measure << ' ' << point.odu.value;
    }
    const MEASRANGE two(1, 0, 2, kMeasureEnd);
    EXPECT_EQ(two.CalcRangeDuration(), 7168);
    MEASRANGE again;
    again.CalcMusicRange({1, 0}, 7168);
    EXPECT_EQ(again.CalcRangeDuration(), 7168);
}

TEST(Metres, APickupCountsOnlyWhileItIsShorterThanItsMeasure) {
    const Score score("4/4 C |");
    SetPickupValue(3072);
    EXPECT_EQ(GetMeasureStart(1), 1024);
    EXPECT_EQ(GetMeasureStart(2), 0);
    MSPEC measure(1);
    measure.SetTimeSig(TIMESIG(kMetre2_4));
    measure.SaveMSPEC();
    EXPECT_EQ(GetMeasureStart(1), 0);
    measure.SetTimeSig(TIMESIG());
    measure.SaveMSPEC();
    EXPECT_EQ(GetMeasureStart(1), 1024);
    SetPickupValue(0);
}

TEST(Metres, MusicOfAPickupStandsAtTheEndOfItsMeasure) {
    const Score score("4/4 C |\ntreble: 4g4 | 1c5\nbass: 1c3 | 1c3");
    const auto start = [](int16_t staff) {
        TGRAF frame;
        frame.fetch_GHFRAME(staff, 1, 0);
        return frame.entry(0)->elldur;
    };
    SetPickup(1024);
    EXPECT_EQ(start(1), 3072);
    EXPECT_EQ(start(2), 0) << "a full measure stays full";
    EXPECT_TRUE(FRAMESPEC().LoadFrameSpec(fetch_CURFRAME(1, 1, false, 0), 1));
    SetPickup(0);
    EXPECT_EQ(start(1), 0);
    EXPECT_EQ(score.text(), "4/4 C |\ntreble: 4g4 | 1c5\nbass: 1c3 | 1c3");
}

TEST(Metres, WhatAPickupCantHoldGoesFromItsStartAndTakesItsTiesAlong) {
    const Score score("4/4 C |\ntreble: 4c5~ 4~c5 4g4~ | 1c5+g4");
    SetPickup(2048);
    TGRAF frame;
    frame.fetch_GHFRAME(1, 1, 0);
    frame.SaveTGRAF(1, 1, 0, nullptr, kCheckTies, true, false, false);
    SetPickup(0);
    EXPECT_EQ(score.text(), "4/4 C |\ntreble: 4c5 4g4~ | 1~g4+c5");
}

TEST(Metres, TappedBeatsFillTheirMeasureWithPlainNotes) {
    const std::tuple<int, std::vector<int>, std::vector<int>> kCases[] = {
        {0, {1024}, {1024, 2048}}, {0, {2048, 2048, 1024}, {2048, 1024}}, {0, {512}, {512, 2048, 512}},
        {1024, {2048}, {1024}},    {3584, {1024}, {1024, 2048}},  // no pickup in 3/4
    };
    for (const auto& [pickup, tapped, expected] : kCases) {
        const Score score("3/4 C\ntreble:");
        STAFFSPEC::CreateTapTempoStaff();
        SetPickupValue(pickup);
        TGRAF frame;
        for (const int duration : tapped) {
            TENTRY rest;
            rest.flags = kValidEntry | kFloatingRest;
            rest.duration = ODU(duration);
            frame.AddTGFEntry(rest);
        }
        frame.SaveTGRAF(kTapTempoStaff, 1, 0, nullptr, kLeaveTies, false, false, true);
        frame.fetch_GHFRAME(kTapTempoStaff, 1, 0);
        std::vector<int> notes;
        for (const TENTRY& entry : frame.entries)
            if (entry.is_note()) notes.push_back(entry.duration.value);
        EXPECT_EQ(notes, expected);
        EXPECT_EQ(frame.CalcTotalElapsedDuration(), 3072);
        EXPECT_EQ(support::lost_records(), "");
        SetPickupValue(0);
    }
}

TEST(Metres, DamagedOnesAreFoundAndMended) {
    const Score score("4/4 C | | |");
    MSPEC composite(1);
    composite.SetTimeSig(TIMESIG(kMetre7_8As2And2And3));
    composite.SaveMSPEC();
    MSPEC shares(2);
    shares.SetTimeSig(composite.GetTimeSig());
    shares.SaveMSPEC();
    MSPEC empty(3);
    empty.beats = 0;
    empty.width = 0;
    empty.SaveMSPEC();
    EXPECT_EQ(empty.GetMeasureDuration(), 4096);

    EXPECT_EQ(MSPEC::CheckMeasureCorruption(false), 2);
    EXPECT_EQ(MSPEC::CheckMeasureCorruption(true), 2);
    EXPECT_EQ(MSPEC::CheckMeasureCorruption(false), 0);
    EXPECT_EQ(MSPEC(3).width, 600);
    MSPEC(1).DeleteTimeSig();
    EXPECT_EQ(MSPEC(2).GetMeasureDuration(), 3584);
}

}  // namespace
