#include "app/editing/region_pass.h"

#include "app/dialogs/answers.h"
#include "app/editing/item_switches.h"
#include "app/editing/mass_edit.h"
#include "app/editing/notes/mirrors.h"
#include "editing/edited_score.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/measures/measure.h"
#include "engine/store/options/option_variables.h"
#include "support/program.h"

namespace {

std::string pass(const EditedScore& score, const TMXREGION& selected, const MMMem& what) {
    return score.after([&] { EXPECT_TRUE(MMEditEdit(selected, what)); });
}

TEST(RegionPass, SpacesByBeatsAndClampsWidths) {
    const EditedScore score("2/4 C | |\ntreble: 16c5 16d5 8e5 4f5 | 2g5 | 2a5");
    MMMem what;
    what.spacing = DefaultLayoutOptions;
    what.spacing->layoutType = kBeatSpacing;
    what.spacing->minMeasureWidth = 0;
    pass(score, region(1, 1, 1, 0, 2, kEnd), what);
    EXPECT_TRUE(MSPEC(1).uses_beat_chart() && MSPEC(2).uses_beat_chart() && !MSPEC(3).uses_beat_chart());
    const auto x = [](int time) {
        return OduToOvpuExt(1, ODU(time), uint16_t(MSPEC(1).positioning()), OVPU(MSPEC(1).width), ODU(2048),
                            0, kFromMusicStart)
            .value;
    };
    EXPECT_NEAR(x(1024) - x(512), x(512) - x(0), 1);

    const int wide = MSPEC(1).width, narrow = MSPEC(2).width;
    ASSERT_GT(wide, narrow + 20);
    HENTRY moved(entry_at(1, 2, 0));
    moved.posOffset = 30;
    moved.SaveEntry();
    what.spacing->layoutType = kClampWidths;
    what.spacing->minMeasureWidth = narrow + 10, what.spacing->maxMeasureWidth = wide - 10;
    what.spacing->switches |= kClearManualOffsets;
    pass(score, region(1, 1, 1, 0, 2, kEnd), what);
    EXPECT_EQ(MSPEC(1).width, wide - 10);
    EXPECT_EQ(MSPEC(2).width, narrow + 10);
    EXPECT_FALSE(MSPEC(1).uses_beat_chart() || BEATCHART::Exist(1, 0));
    EXPECT_EQ(HENTRY(moved.entnum).posOffset, 0);
}

TEST(RegionPass, TransposesTheNotesThatAreTiedToItsOwn) {
    constexpr char kTied[] = "4a4 4b4~ | 2~b4~ 2~b4~ | 4~b4 4b4~ 4~b4 4c5";
    const struct {
        TMXREGION selected;
        const char* becomes;
    } cases[] = {
        {region(1, 1, 2, 0, 2, 2047), "4a4 4c5~ | 2~c5~ 2~c5~ | 4~c5 4b4~ 4~b4 4c5"},
        {region(1, 1, 3, 2048, 3, 3071), "4a4 4b4~ | 2~b4~ 2~b4~ | 4~b4 4c5~ 4~c5 4c5"},
    };
    for (const auto& c : cases) {
        const EditedScore score(std::string("4/4 C | |\ntreble: ") + kTied);
        MMMem what;
        what.entryAction = {.active = true, .diatonic = 1};
        EXPECT_EQ(pass(score, c.selected, what), std::string("4/4 C | |\ntreble: ") + c.becomes);
    }
}

TEST(RegionPass, BeamsToOneLyricAndChecksTies) {
    const EditedScore score(
        "2/4 C |\ntreble: 8c5~ 8d5 8e5 8f5~ | 8f5 8g5 8a5 8b5\n  verse 1: la _ _ li lo _ _ _\n"
        "  verse 2: a b c d e f g h");
    MMMem what;
    what.lyricBeaming = {.tag = kVerseTag, .lyric = 1};
    what.checkTies = true;
    EXPECT_THAT(pass(score, region(1, 1, 1, 0, 2, kEnd), what),
                testing::HasSubstr("8c5 8d5 8e5 8f5~ | 8~f5 8g5"));
    std::string beams;
    for (int i = 0; i < 8; ++i) beams += HENTRY(entry_at(1, 1 + i / 4, i % 4)).flags & kBeamStart ? 'b' : '-';
    EXPECT_EQ(beams, "b--bb---");
}

TEST(RegionPass, ConvertsMirrorsWithTheirSlursAndClefsOnceThePersonAgrees) {
    const support::Program program;
    const EditedScore score(
        "4/4 C |\ntreble: 2c4 2d4~ | 2~d4 2e4\n  shapes: slur 1.1-2.2\ntreble: | bass 1c3\n");
    const TMXREGION lower = region(2, 2, 1, 0, 2, kEnd);
    del_GHFR(2, 2, 0);
    mirror_meas(region(1, 1, 1, 0, 2, kEnd), {0, 2, 1, 0}, {}, 0);
    MMMem what;
    what.convertMirrors = true;
    const DialogScripts answers({[](EDLG d) { press(d, 2); }, [](EDLG d) { press(d, 1); }});
    EXPECT_FALSE(MMEditEdit(lower, what));
    EXPECT_TRUE(IsMirror(2, 1));
    EXPECT_THAT(pass(score, lower, what),
                testing::EndsWith("treble: 2c4 2d4~ | bass 2~d4 2e4\n  shapes: slur 1.1-2.2"));
    EXPECT_FALSE(IsMirror(2, 1) || IsMirror(2, 2));
}

}  // namespace
