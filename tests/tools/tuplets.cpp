#include "engine/score/entries/tuplets.h"

#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/message_bar.h"
#include "app/shell/music_view.h"
#include "app/shell/view_positions.h"
#include "app/tools/edition.h"
#include "app/tools/selection_table.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/options_dialog.h"
#include "app/tools/tuplets/tuplet_handles.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/texts.h"
#include "platform/windows/menus.h"
#include "support/records.h"
#include "texts/2400-tuplet-edits.h"
#include "tools/simple_entry_test.h"

using namespace platform;

namespace {

enum DurationEntry { kHalves = 3, kQuarters = 5, kEighths = 7, kSixteenths = 9 };

DialogScripts::Script ratio(const char* notes, const char* time, DurationEntry of_time = kSixteenths) {
    return [=](EDLG dialog) {
        SetDlgItemText(dialog, 5, notes), SetDlgItemText(dialog, 8, time);
        SetTamsorPopupByIndex(dialog, 9, of_time);
        press(dialog, 1);
    };
}

class TupletTool : public SimpleEntryTest {
protected:
    void write(const std::string& music) {
        open("4/4 C |\ntreble: " + music);
        SetCurrentTool(TTID_Tuplet);
    }
    static void settle() { run_waiting(), view().page_cache(), view().SyncMusicOrigin(); }
    static void click(const char* where) { settle(), robot::click(view(), *place(where)), settle(); }
    static Point handle(TupletHandle kind) {
        settle();
        const SELECTIONS* found = SelectTable().Find({.data0 = kind});
        EXPECT_TRUE(found) << kind;
        return found ? ToViewPoint(found->GetDevicePoint()) : Point();
    }
    static TUPLETDEF tuplet() {
        TUPLETDEF first;
        first.LoadTupletDef(EditedFrame(1, 1).entry(0)->entnum, 0);
        return first;
    }
};

}  // namespace

TEST_F(TupletTool, MakesChangesAndDeletesWithoutTouchingEntries) {
    write("16c5 16d5 16e5 16f5 16g5 4a5");
    const std::string before = support::all_records();
    const DialogScripts scripts({ratio("5", "4"), ratio("5", "4"), ratio("1", "30000", kHalves)});
    click("1.1:c5");
    EXPECT_EQ(EditedFrame(1, 1).entry(5)->elldur, 1024);
    program.picture("tuplet-tool");

    program.press(kReturnKey), program.press('F');
    EXPECT_EQ(tuplet().placement(), kTupletNoteSide);
    program.press(kKeypadClearKey);
    EXPECT_EQ(tuplet().placement(), kTupletStemSide);
    program.press(kReturnKey), settle();
    EXPECT_EQ(tuplet().refNum, 4) << "the measure has no room for that";
    program.press(kDeleteKey);
    EXPECT_EQ(music(), "16c5 16d5 16e5 16f5 16g5 4a5");
    for (int step = 0; step < 4; ++step) program.choose(command("undo"));
    EXPECT_EQ(support::all_records(), before);
}

TEST_F(TupletTool, RefusesWhatTheMeasureHasNoRoomFor) {
    const struct {
        const char *music, *first;
        std::vector<DialogScripts::Script> makes;  // else it deletes one
    } cases[] = {{"3:2/8(8c5 8d5 8e5) 4f5 2g5", "1.1:c5", {}},
                 {"8c5 8d5 4e5 2f5", "1.1:c5", {ratio("3", "2", kEighths)}},  // a note reaches over its end
                 {"4c5 4d5 2e5", "1.1:e5", {ratio("1", "2", kHalves)}},
                 {"4c5 4d5 4e5 4f5", "1.4:f5", {ratio("3", "2", kQuarters)}}};
    for (const auto& c : cases) {
        write(c.music);
        const std::string before = support::all_records();
        const DialogScripts scripts(c.makes);
        click(c.first);
        if (c.makes.empty()) program.press(kDeleteKey);
        run_waiting();
        EXPECT_THAT(GetMessage(), testing::HasSubstr("no room")) << c.music;
        EXPECT_EQ(support::all_records(), before);
    }
}

TEST_F(TupletTool, EachPartStaysUnderTheMouse) {
    for (const char* music : {"3:2/4(4f4 4g4 4a4)", "3:2/4(4f5 4e5 4g5)"})
        for (const int percent : {50, 400}) {
            write(music);
            ScaleMusicView(percent);
            MoveToMeasure(1, 1);
            click("1.1:b4");
            const double away = (music[7] == 'f' && music[8] == '4' ? -1 : 1) * (4 + percent / 20);
            for (int kind = kTupletRightEndHandle; kind >= kWholeTupletHandle; --kind) {
                // So small, the handles cover each other.
                const Point from = handle(TupletHandle(kind));
                if (SelectTable().pt_select(ToEHPOINT(from))->data[0] != kind) continue;
                robot::drag(view(), from, {from.x, from.y + away});
                EXPECT_NEAR(handle(TupletHandle(kind)).y, from.y + away, 1.5 + percent / 200)
                    << music << percent << '%' << kind;
                program.choose(command("undo"));
                EXPECT_EQ(handle(TupletHandle(kind)), from);
            }
        }
}

TEST_F(TupletTool, ServesTheSelectionTool) {
    const StWholeEdition whole;
    write("3:2/4(4f4 4g4 4a4)");
    click("1.1:f4");
    const Point number = handle(kTupletNumberHandle);
    SetCurrentTool(TTID_Selection);
    robot::click(view(), {number.x, number.y - 7});
    const int before = tuplet().tupVert;
    program.press(kUpKey);
    EXPECT_GT(tuplet().tupVert, before);
    program.press(kReturnKey), settle();
    EXPECT_EQ(GetCurrentTool(), TTID_Tuplet);
    EXPECT_EQ(SelectTable().CountSelectHandles(0, true), 1);
}

TEST_F(TupletTool, OptionsOfSimpleEntryLeaveItsKeysWorking) {
    open("4/4 C |\ntreble:");
    const DialogScripts scripts({[](EDLG dialog) {
                                     press(dialog, 5);
                                     press(dialog, 1);
                                 },
                                 [](EDLG) { run_waiting(), robot::press_key('G', kShift); }});
    program.choose(command("SOpt"));
    EXPECT_FALSE(gSimpleFillWithRests);
    act("#5 G");
    EXPECT_EQ(music(), "4g4");

    KCSimpleWaitforKeyDlg waiting(kUndoNewTuplet);
    EXPECT_TRUE(waiting.DoModal());
    EXPECT_EQ(std::pair(waiting.capital, waiting.shift), std::pair(U'G', true));
}
