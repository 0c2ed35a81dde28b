// Exploding, imploding, transcribing anew, and finding a rhythm.
#include <gmock/gmock.h>

#include <sstream>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/editing/current_region.h"
#include "app/editing/find/find_dialog.h"
#include "app/editing/mass_edit.h"
#include "app/editing/region_pass.h"
#include "app/editing/voices/explode.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/transcription/settings.h"
#include "engine/utility/scoped_value.h"
#include "platform/windows/alerts.h"
#include "support/edit_checks.h"
#include "tools/simple_entry_test.h"

using testing::ElementsAre;

namespace {

TMXREGION on_staves(int16_t top, int16_t bottom) {
    return {{0, top, 1, 0}, {0, bottom, CountMeasures(), kMeasureEnd}};
}

class Voices : public SimpleEntryTest {
protected:
    ~Voices() override { gExplode = {}; }

    // The music of each staff afterwards.
    std::vector<std::string> pass(const TMXREGION& region, const MMMem& what) {
        CancellableEdit edit(0);
        EXPECT_TRUE(MMEditEdit(region, what));
        edit.end();
        EXPECT_EQ(support::lost_by_edits(), "");
        std::istringstream lines(score->text());
        std::vector<std::string> staves;
        for (std::string line; std::getline(lines, line);)
            if (line.find(": ") != line.npos) staves.push_back(line.substr(line.find(": ") + 2));
        return staves;
    }
    static MMMem exploding(MM_EXPLODE_MODE mode, int16_t staves) {
        MMMem what;
        what.explode = mode, what.explodeStaves = gExplode.MaxSplitCount = staves, what.explodeTarget = 1;
        return what;
    }
};

}  // namespace

TEST(Splitting, DealsOutAChord) {
    const struct {
        SplitRule rule;
        const char* staves;  // of the notes from the highest down
    } cases[] = {
        {{}, "1222"},
        {{3}, "1"},
        {{2, false}, "11222"},
        {{3, true, kExtraToTop, kSplitFromBottom}, "11123"},
        {{2, false, kExtraByList, kSplitFromBottom}, "112"},
        {{2, true, kExtraDropped}, "12-"},
        {{1, true, kExtraByList, kSplitFromTop, {1, 1, 1, 1, 1, 1, 1, 1}}, "111111111---"},
    };
    for (const auto& [rule, staves] : cases) {
        std::string dealt(std::strlen(staves), '-');
        const int notes = int(dealt.size());
        for (int note = 0; note < notes; ++note)
            for (int split = 0; split < rule.MaxSplitCount; ++split)
                if (rule.Takes(split, notes - 1 - note, notes))
                    dealt[size_t(note)] = char('1' + rule.StaffOfSplit(split));
        EXPECT_EQ(dealt, staves);
    }
}

TEST_F(Voices, ChordsAreExplodedAndImplodedAgain) {
    const std::string chords =
        "2c4+e4+g4+c5> 2d4+f4+a4+d5~ | 3:2/4(4d4+f4+a4+~d5 4e4+g4+b4+e5 4f4+a4+c5+f5) 2g4+b4+d5+g5";
    open("4/4 C |\ntreble: " + chords);
    const std::string written = pass(on_staves(1, 1), {})[0];
    EXPECT_EQ(pass(on_staves(1, 1), exploding(kExplodeOntoNewStaves, 4)).at(4).substr(0, 8), "2c4> 2d4");
    MMMem imploding;
    imploding.implode = kImplodeOntoNewStaff;
    EXPECT_EQ(pass(on_staves(2, 5), imploding).at(5), written);
}

TEST_F(Voices, AStaffThatIsOverwrittenKeepsItsMarks) {
    open("4/4 C\ntreble: 2c4+e4> 2g4\ntreble: 1b4");
    EXPECT_THAT(pass(on_staves(1, 1), exploding(kExplodeOntoStaff, 2)), ElementsAre("2e4> 2g4", "2c4> 2r"));
    open("4/4 C\ntreble: 2c4 2g4\ntreble: 2e4> 2d4");
    EXPECT_THAT(pass(on_staves(1, 2), exploding(kExplodeOntoStaff, 2)), ElementsAre("2e4> 2g4", "2c4> 2d4"));
}

TEST_F(Voices, TheDialogTakesOnlyDigits) {
    open("4/4 C\ntreble:");
    platform::AlertRecorder told;
    const DialogScripts scripts({[](EDLG dialog) {
        SetDlgItemText(dialog, 6, "9"), press(dialog, 1);
        SetDlgItemText(dialog, 6, "3"), SetDlgItemText(dialog, 16, "2x"), press(dialog, 1);
        SetDlgItemText(dialog, 16, "31"), press(dialog, 14), press(dialog, 1);
    }});
    EXPECT_TRUE(MMExplodeDlg(nullptr));
    EXPECT_EQ(told.alerts.size(), 2u);
    EXPECT_EQ(gExplode.SplitExtraNotes, kExtraByList);
    EXPECT_THAT(gExplode.OverloadList, ElementsAre(3, 1, 3, 4, 0, 0, 0, 0));
}

TEST_F(Voices, MusicIsTranscribedAnew) {
    MMMem what;
    what.retranscribe = true;
    open("4/4 C | |\ntreble: 4c5~ 4~c5 3:2/8(8d5 8e5 8f5) 4g5~ | 2~g5 bass 2c4 | 1r");
    EXPECT_THAT(pass(on_staves(1, 1), what), ElementsAre("2c5 3:2/8(8d5 8e5 8f5) 4g5~ | 2~g5 bass 2c4"));

    const StValue coarse(StandardQuantResolution, int16_t(1024));
    const StValue fixed(FQ_Mode, kFixedGrid);
    open("4/4 C |\ntreble: 2c5~ 4..~c5 16d5~ | 1~d5");
    EXPECT_THAT(pass(on_staves(1, 1), what), ElementsAre("1c5 | 1d5"));
    open("4/4 C |\ntreble: 4g4 | 1c5", [] { SetPickup(1024); });
    EXPECT_THAT(pass(on_staves(1, 1), what), ElementsAre("4g4 | 1c5"));
}

TEST_F(Voices, FindStepsThroughTheMatches) {
    open(
        "4/4 C | |\ntreble: 4.c5~ 8~c5 4d5 4r | 2e5 4f5 4r | 4g5 4r 4a5 4r\nbass: 4r 2c3 4d3 | 4r 4e3~ 4~e3 "
        "4f3 | 1r");
    platform::AlertRecorder told;
    std::vector<std::string> found;
    const DialogScripts scripts({[&](EDLG dialog) {
        for (int16_t button = 13; press(dialog, button), told.alerts.empty(); button = 12) {
            const TMXMUSICPOINT start = GetCurrentRegion(false).start;
            found.push_back(std::to_string(start.slot) + '/' + std::to_string(start.measure) + ':' +
                            std::to_string(start.odu.value));
        }
    }});
    CSmartFindDlg({{0, 1, 1, 0}, {0, 1, 1, kMeasureEnd}}, on_staves(1, 2)).DoModal();
    EXPECT_THAT(found, ElementsAre("1/2:0", "2/1:1024", "2/2:1024"));
    EXPECT_TRUE(IsCurrentRegionEmpty());
}
