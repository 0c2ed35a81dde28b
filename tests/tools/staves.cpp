#include <gmock/gmock.h>

#include "app/dialogs/dialog.h"
#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/list_boxes.h"
#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/editing/staves/staff_changes.h"
#include "app/shell/commands/commands.h"
#include "app/shell/music_view.h"
#include "engine/records/staff_lists.h"
#include "engine/score/asks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"
#include "engine/score/time/regions.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/undo/edits.h"
#include "engine/text/staff_names.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "support/support.h"
#include "tools/region_test.h"

using platform::command;
using testing::ElementsAre;
using testing::EndsWith;
using Script = DialogScripts::Script;

namespace {

constexpr int16_t kOK = 1, kCancel = 2;

constexpr char kTrio[] =
    "4/4 G | |\n"
    "treble: 4g4 4a4 2b4 | 1g4 | 1a4\n"
    "  shapes: slur 1.1-2.1\n"
    "alto: \"p\" 4g3 4f#3 2d4 | 1g3 | 1a3\n"
    "  shapes: slur 1.1-1.3, crescendo 1.1-2.1\n"
    "  verse 1: Hal- le- lu- jah\n"
    "bass: 1g2 | 1c3 | 1d3\n"
    "bracket 1-3\n"
    "bracket 2-3 apart\n"
    "distances 300 420";

class Staves : public RegionTest {
protected:
    Staves() { write(kTrio); }

    // Its name and ranges, as "Slash Notation 1-2".
    static std::string styles_of(int16_t staff) {
        std::string text;
        for (const STAFFSTYLE_ASSIGN_REC& record : STAFFSTYLE_ASSIGN_LIST(staff)) {
            const MEASRANGE range = record.assignment.range;
            text += std::string(text.empty() ? "" : ", ") + STAFFSTYLE(record.assignment.style).styleName +
                    ' ' + std::to_string(range.start.measure) + '-' + std::to_string(range.end.measure);
        }
        return text;
    }
    static int16_t add_style(const char* name, const std::function<void(STAFFSTYLE&)>& set) {
        Edit edit(0);
        STAFFSTYLE style;
        style.SetStyleName(name);
        set(style);
        const int16_t number = STAFFSTYLE::GetNewStaffStyleCmper();
        style.SaveStaffStyle(number);
        edit.end();
        return number;
    }
};

Script picture_and_ok(const std::string& name, Script fill = {}) {
    return [=](EDLG dialog) {
        if (fill) fill(dialog);
        dialog.form()->picture().save(support::picture_path("dialog-of-" + name));
        press(dialog, kOK);
    };
}

}  // namespace

TEST_F(Staves, AttributesOfOneAfterTheOther) {
    select(2, 2, 1, 1);
    EXPECT_EQ(choose(command("xStA"), {picture_and_ok("staff")}), "");

    const std::string before = score->text();
    const auto fill = [](EDLG dialog) {
        SetDlgItemText(dialog, 7, "Flûte ^1"), SetDlgItemText(dialog, 12, "Fl.");
        press(dialog, 37), press(dialog, 27);
        press(dialog, 46);
    };
    const Script stems_up = [](EDLG dialog) { press(dialog, 6), press(dialog, kOK); };
    EXPECT_THAT(choose(command("xStA"), {picture_and_ok("named-staff", fill), stems_up}),
                EndsWith("Staff Attributes"));
    STAFFSPEC staff(2);
    EXPECT_EQ(GetStaffName(2, 0, kStaffTrack), "Flûte ^1");
    EXPECT_EQ(GetStaffName(2, 0, kStaffTrack, {.full = false}), "Fl.");
    EXPECT_TRUE(staff.has(kStaffHidesClefs) && staff.has(kStaffIgnoresKeys));
    EXPECT_EQ(staff.GetStemDirection(), kStemsAlwaysUp);
    // The F sharp is one without its key, too.
    EXPECT_EQ(score->text(), before);

    // Each staff is stored when it is left, the last one not after Cancel.
    const auto two_staves = [](EDLG dialog) {
        SetDlgItemText(dialog, 7, "");
        SendDlgMessage(dialog, WM_SPIN, 0, pack_words(kSpinDown, 4));
        EXPECT_EQ(GetDlgItemText(dialog, 7), "");
        SetDlgItemText(dialog, 7, "Lost");
        press(dialog, kCancel);
    };
    choose(command("xStA"), {two_staves});
    EXPECT_EQ(GetStaffName(2, 0, kStaffTrack), "[Staff 2]");
    EXPECT_EQ(GetStaffName(3, 0, kStaffTrack), "[Staff 3]");
}

TEST_F(Staves, SystemsGiveWayToALongNameUntilItGoes) {
    const int16_t before = SSPEC(1).leftMargin;
    select(2, 2, 1, 1);
    const auto rename = [this](const char* name) {
        choose(command("xStA"),
               {[name](EDLG dialog) { SetDlgItemText(dialog, 7, name), press(dialog, kOK); }});
    };
    rename("Soprano (Margarethe)");
    EXPECT_GT(SSPEC(1).leftMargin, before + 200);
    EXPECT_EQ(uPageFormat.firstSystemLeft, SSPEC(1).leftMargin);
    rename("S.");
    EXPECT_EQ(SSPEC(1).leftMargin, before);
}

TEST_F(Staves, StemsOfATablatureBringRestsDotsAndTuplets) {
    write("4/4\ntab: 4g3 4r\ntablature 1");
    select(1, 1, 1, 1);
    for (const bool shown : {true, false}) {
        choose(command("xStA"), {[](EDLG dialog) { press(dialog, 45), press(dialog, kOK); }});
        const STAFFSPEC staff(1);
        for (const StemSetting sign :
             {kStaffShowsStems, kStaffShowsRests, kStaffShowsDots, kStaffShowsTuplets})
            EXPECT_EQ(staff.has(sign), shown) << sign;
    }
}

TEST_F(Staves, DeletedInTheMiddleLeaveNothing) {
    select(2, 2, 1, 1);
    EXPECT_THAT(choose(command("xStX")), EndsWith("Delete Staff"));
    EXPECT_EQ(score->text(),
              "4/4 G | |\ntreble: 4g4 4a4 2b4 | 1g4 | 1a4\n  shapes: slur 1.1-2.1\nbass: 1g2 | 1c3 | 1d3");
    const IULIST staves(kScoreStaves);
    ASSERT_EQ(staves.count(), 2);
    EXPECT_EQ(staves[1].separation, -300);
    const NEWGROUP outer(kScoreStaves, 1), inner(kScoreStaves, 2);
    EXPECT_THAT((std::vector{outer.firstStaff, outer.lastStaff, inner.firstStaff, inner.lastStaff}),
                ElementsAre(1, 3, 3, 3));
    EXPECT_EQ(KCPartDefinition::CountParts(), 0);
    EXPECT_TRUE(IsCurrentRegionEmpty());

    STAFFSPEC last(3);
    last.staffOptions |= kStaffRepeatsOnlyForced, last.SaveStaffSpec(3);
    select(1, 1, 1, 1), choose(command("xStX"));
    EXPECT_FALSE(STAFFSPEC(3).has(kStaffRepeatsOnlyForced));
    select(3, 3, 1, 1);
    EXPECT_EQ(choose(command("xStX")), "");
}

TEST_F(Staves, TakeAndLoseStyles) {
    write("4/4 | | | | | | |\ntreble: 1g4 | 1a4 | 1b4 | 1c5 | 1d5 | 1e5 | 1f5 | 1g5\nbass:");
    const std::string music = score->text();
    const auto row = [](int downs) {
        return [=](EDLG dialog) {
            SetListBoxSelection(dialog, 5, downs);
            press(dialog, kOK);
        };
    };
    select(1, 1, 1, 8);
    EXPECT_EQ(choose(command("xSyA")), "");  // the document has none

    add_style("slashes",
              [](STAFFSTYLE& style) { style.SetAlternateNotationStuff(true, {.style = kSlashNotation}); });
    add_style("Line", [](STAFFSTYLE& style) {
        style.styleItems |= kStyleSetsLines;
        style.FactoryStaffSetup(kOneLine);
    });
    add_style("own key",
              [](STAFFSTYLE& style) { style.staffOptionsMask = style.staffOptions = kStaffHasOwnKey; });
    EXPECT_EQ(choose(command("xSyA"), {[](EDLG dialog) { press(dialog, kCancel); }}), "");
    EXPECT_THAT(choose(command("xSyA"), {picture_and_ok("styles",
                                                        [](EDLG dialog) {
                                                            EXPECT_EQ(GetListBoxString(dialog, 5, 0), "Line");
                                                            SetListBoxSelection(dialog, 5, 2);
                                                        })}),
                EndsWith("Apply Staff Style"));
    select(1, 1, 3, 4);
    EXPECT_THAT(choose(command("xSyC")), EndsWith("Clear Staff Styles"));
    EXPECT_EQ(styles_of(1), "slashes 1-2, slashes 5-8");
    EXPECT_EQ(score->text(), music);
    select(1, 2, 1, 1), choose(command("xSyA"), {row(0)});
    EXPECT_EQ(styles_of(1), "slashes 1-2, Line 1-1, slashes 5-8");
    EXPECT_EQ(styles_of(2), "Line 1-1");

    // Asked once for both staves.
    SelectRegion(MakeRegion(kScoreStaves, 1, 7, 1024, 2, 7, kMeasureEnd));
    EXPECT_EQ(choose(command("xSyA"), {row(1), [](EDLG dialog) { press(dialog, kCancel); }}), "");
    choose(command("xSyA"), {row(1), picture_and_ok("style-of-whole-measures")});
    EXPECT_EQ(styles_of(2), "Line 1-1, own key 7-7");

    // The part goes its own way, and comes back.
    view.SetCurrentOrvenaPart(1);
    EXPECT_EQ(styles_of(2), "Line 1-1, own key 7-7");
    SelectRegion(MakeRegion(GetViewStaffList(), 2, 1, 0, 2, 1, kMeasureEnd));
    choose(command("xSyC"));
    EXPECT_EQ(styles_of(2), "own key 7-7");
    EXPECT_THAT(choose(command("xSyR")), EndsWith("Reset Staff Styles"));
    EXPECT_EQ(styles_of(2), "Line 1-1, own key 7-7");
}

TEST_F(Staves, NotesThatShowAgainHaveRoom) {
    write("4/4 |\ntreble: 16g4 16a4 16b4 16c5 16d5 16e5 16f5 16g5 2g5 | 1g4\nbass:");
    const int16_t room = MSPEC(1).width;
    add_style("slashes",
              [](STAFFSTYLE& style) { style.SetAlternateNotationStuff(true, {.style = kSlashNotation}); });
    select(1, 1, 1, 1);
    choose(command("xSyA"), {[](EDLG dialog) { press(dialog, kOK); }});
    EXPECT_LT(MSPEC(1).width, room);
    choose(command("xSyC"));
    EXPECT_EQ(MSPEC(1).width, room);

    STAFFSPEC staff(1);
    staff.SetAlternateNotationStuff({.style = kSlashNotation});
    ChangeStaff(staff);
    EXPECT_LT(MSPEC(1).width, room);
    ChangeStaff(staff, {.full = "Flute", .abbreviated = {}});
    staff.SetAlternateNotationStuff({});
    ChangeStaff(staff);
    EXPECT_EQ(MSPEC(1).width, room);
}

TEST_F(Staves, AudioTrackComesAndGoes) {
    const auto tracks = [] { return CountInstruments(kStudioStaves, kAudioTrack); };
    const std::string before = score->text();
    EXPECT_THAT(choose(command("AuAD")), EndsWith("Add Staves"));
    EXPECT_EQ(tracks(), 1);
    choose(command("AuAD"));
    EXPECT_EQ(tracks(), 0);
    EXPECT_EQ(score->text(), before);
}
