#include <gmock/gmock.h>

#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/tools/draggers.h"
#include "app/tools/entry_search.h"
#include "app/tools/nudges.h"
#include "app/tools/selection_table.h"
#include "app/tools/tool.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/edits.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/texts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/score_text.h"
#include "support/support.h"
#include "texts/4600-edits.h"

using namespace platform;

namespace {

// Gives each note of the first measure a handle, by which it is moved sideways or made a rest.
struct NoteTool : TamsorTool {
    NoteTool() : TamsorTool({.id = TTID_Tuplet}) {}

    bool DoToolInitHandler(TOOL_INIT_MODE) override { return DoUpdateDoneHandler(); }
    bool DoUpdateDoneHandler() override {
        SelectTable().Rebuild([](SELTABLE& table) {
            for (const ENTREPORT& entry : GetIMTReport(0)->entries) {
                eEntryInfo info;
                if (entry.is_rest() || !info.FindSpecificEntry(entry.entnum, 0)) continue;
                SELECTIONS& record = table.AddSelect({.cmper2 = uint16_t(entry.entnum), .tag = 1});
                record.SetDevicePoint({info.hardBottom + 16, info.hardX});
                record.objectID = entry.objectID;
            }
        });
        return true;
    }
    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (!SelectTable().ClickHandles(click)) return true;
        struct : TmxObjectDragger {
            bool TrackCallBack() override {
                TmxObjectDragger::TrackCallBack();
                if (look) look();
                return true;
            }
            std::function<void()> look;
        } dragger;
        dragger.look = [&] {
            if (stores_each_step) move(dragger.drag().step.ovpu.x);
            if (at_each_step) at_each_step();
        };
        Edit edit(kUndoEditBookmark, id());
        if (!dragger.TrackMouse(click.point, kConstrainByShift, true)) return true;
        if (!stores_each_step) move(dragger.drag().total.ovpu.x);
        edit.end();
        return true;
    }
    bool DoKeyDownHandler(const TM_KEYDOWN_DATA& key) override {
        if (KEYNUDGE::IsNudgeKey(key.virtual_key)) move(KEYNUDGE(key.virtual_key).ToOVPU().x);
        if (key.virtual_key == kBackspaceKey)
            change([](HENTRY& e) { e.flags &= ~kNoteEntry, e.numNotes = 0; });
        return true;
    }
    void move(OVPU by) {
        change([by](HENTRY& entry) { entry.posOffset += by.value; });
    }
    void change(const std::function<void(HENTRY&)>& how) {
        Edit edit(kUndoEditBookmark, id());
        for (const SELECTIONS& record : SelectTable().selected()) {
            HENTRY entry(record.GetEntryNumber());
            how(entry);
            entry.SaveEntry();
        }
        edit.end();
        NewUpdateMusicView(0);
    }

    bool stores_each_step = false;
    std::function<void()> at_each_step;
};

class Handles : public testing::Test {
protected:
    Handles() {
        SetCurrentTool(TTID_Tuplet);
        ScaleMusicView(150);
        NewUpdateMusicView(0);
        settle();
    }
    void settle() {
        run_waiting();
        view.page_cache();
    }
    static Point handle(int index) { return ToViewPoint(SelectTable().all().at(index).GetDevicePoint()); }
    static Point beside(Point place, double x, double y) { return {place.x + x, place.y + y}; }

    bool black(Point at) {
        const Image picture = view.picture();
        const double scale = picture.width() / view.width();
        return picture.dot(at.x * scale, at.y * scale).red < 128;
    }
    // One letter for each handle as it is painted: X selected, o not.
    std::string painted() {
        settle();
        std::string letters;
        for (int i = 0; i < std::ssize(SelectTable().all()); ++i)
            letters += !black(beside(handle(i), 3, 3)) ? '?' : black(handle(i)) ? 'X' : 'o';
        return letters;
    }
    std::vector<int> offsets() {
        settle();
        std::vector<int> all;
        for (const ENTREPORT& entry : GetIMTReport(0)->entries) all.push_back(HENTRY(entry.entnum).posOffset);
        return all;
    }

    RegisteredTool<NoteTool> tool;
    support::Program program;
    DocumentWindow& window = Document::OpenDocument({}, kNewFromDefaults)->front_window();
    MusicView& view = window.GetMusicView();
    support::Score score{"4/4 |\ntreble: 4c4 4e4+b4 4f4 4d4 | 2e5 {2g4} 2r", window.GetDocumentID()};
};

}  // namespace

TEST_F(Handles, AreSelectedByClickShiftClickAndRubberBand) {
    EXPECT_EQ(painted(), "oooo");
    robot::click(view, handle(0));
    robot::click(view, beside(handle(2), 3, -3), kShift);
    EXPECT_EQ(painted(), "XoXo");
    robot::click(view, handle(0));
    EXPECT_EQ(painted(), "XoXo");
    robot::click(view, handle(2), kShift);
    EXPECT_EQ(painted(), "Xooo");

    robot::drag(view, beside(handle(2), 10, 30), beside(handle(1), -10, -30));
    EXPECT_EQ(painted(), "oXXo");
    robot::drag(view, beside(handle(3), -10, -10), beside(handle(3), 10, 10), kShift);
    EXPECT_EQ(painted(), "oXXX");

    ScaleMusicView(200);
    view.PixelScroll(40, 30);
    EXPECT_EQ(painted(), "oXXX");
    program.picture("handles");
    robot::click(view, beside(handle(0), 0, 40));
    EXPECT_EQ(painted(), "oooo");
}

TEST_F(Handles, AreDraggedNudgedAndDeletedInOneStepEach) {
    const std::string before = score.text();
    const Point start = handle(1);
    const int dragged = GState::CurGState.HUNITtoOVPU_X(21).value,
              nudged = GState::CurGState.HUNITtoOVPU_X(1).value;
    robot::click(view, handle(3));
    robot::click(view, start, kShift);
    robot::drag(view, start, beside(start, 21, 9));
    EXPECT_EQ(offsets(), (std::vector{0, dragged, 0, dragged}));
    EXPECT_EQ(painted(), "oXoX");
    EXPECT_NEAR(handle(1).x, start.x + 21, 1);
    EXPECT_EQ(handle(1).y, start.y);

    program.press(kLeftKey);
    program.press(kBackspaceKey);
    EXPECT_EQ(painted(), "oo");
    program.choose(command("undo"));
    EXPECT_EQ(score.text(), before);
    EXPECT_EQ(offsets(), (std::vector{0, dragged - nudged, 0, dragged - nudged}));
    program.choose(command("undo"));
    program.choose(command("undo"));
    EXPECT_EQ(offsets(), (std::vector{0, 0, 0, 0}));
    EXPECT_EQ(handle(2), start);  // those that came back stand last
}

TEST_F(Handles, ObjectsFollowTheMouseAndGoBackWhenNothingIsStored) {
    eEntryInfo note;
    note.FindSpecificEntry(SelectTable().all()[0].GetEntryNumber(), 0);
    const auto head_is_at = [&](int right, int down) {
        return black(beside(ToViewPoint({note.hardTop, note.hardX}), 5 + right, 2 + down));
    };
    bool followed = false;
    tool->at_each_step = [&] {
        followed = head_is_at(0, 48) && !head_is_at(0, 0);
        view.picture().save(support::picture_path("handles-dragged"));
    };
    ASSERT_TRUE(head_is_at(0, 0));
    robot::drag(view, handle(0), beside(handle(0), 0, 48));
    settle();
    EXPECT_TRUE(followed);
    EXPECT_TRUE(head_is_at(0, 0) && !head_is_at(0, 48));
}

TEST_F(Handles, ADragThatStoresEachStepShowsTheRecordsAndIsOneStep) {
    const Point start = handle(0);
    std::vector<double> seen;
    tool->stores_each_step = true;
    tool->at_each_step = [&] { view.page_cache(), seen.push_back(handle(0).x - start.x); };
    robot::drag(view, start, beside(start, 24, 0));
    EXPECT_EQ(painted(), "Xooo");
    EXPECT_THAT(seen, testing::Pointwise(testing::DoubleNear(1), {6, 12, 18, 24}));
    program.choose(command("undo"));
    EXPECT_EQ(offsets(), (std::vector{0, 0, 0, 0}));
}

TEST_F(Handles, EntriesAreFoundInTheirColumn) {
    const TMXLIST<ENTREPORT>& second = GetIMTReport(1)->entries;
    const auto middle_of = [](const Report_Object& drawn) {
        const EBOUNDRECT& r = drawn.bounds;
        return page_to_device({to_ovpu((r.left + r.right) / 2), to_ovpu((r.top + r.bottom) / 2)});
    };
    eEntryInfo info;
    ASSERT_EQ(second.count(), 3);
    for (const ENTREPORT& entry : second)
        EXPECT_EQ(info.FindEntryAtMouse(middle_of(entry), false, 1), entry.entnum);

    const ENTREPORT& chord = GetIMTReport(0)->entries[1];
    const EHPOINT top = middle_of(chord.notes[1]), bottom = middle_of(chord.notes[0]);
    EXPECT_EQ(info.FindEntryAtMouse(top, false, 0), chord.entnum);
    EXPECT_EQ(info.note, chord.notes[1].item);
    EXPECT_NEAR(info.hardTop.value, top.v.value, 1);
    EXPECT_NEAR(info.hardBottom.value, bottom.v.value, 1);
    EXPECT_LT(info.hardStemEnd, info.hardTop - 10);
    EXPECT_EQ(info.fontScale, 15000);

    EXPECT_EQ(info.FindEntryAtMouse({top.v - 60, top.h}, false, 0), chord.entnum);
    EXPECT_EQ(info.FindEntryAtMouse({top.v, top.h + 14}, true, 0), chord.entnum);
    EXPECT_EQ(info.FindEntryAtMouse({top.v, top.h + 14}, false, 0), 0);
    EXPECT_EQ(info.FindEntryAtMouse(top, true, 99), 0);
}

TEST_F(Handles, ANudgeMovesHoweverFarTheViewIsZoomedIn) {
    const ESCALING huge(100000);
    EXPECT_EQ(KEYNUDGE(kLeftKey).fine, (OFIXPOINT{-1, 0}));
    EXPECT_EQ(KEYNUDGE(kUpKey).ToOVPU(), (EPOINT{0, 1}));
    EXPECT_FALSE(KEYNUDGE('A').IsValidDelta());
    OVPU y;
    EXPECT_GT(SetHardwareNudgeY(3, y), 3);
    EXPECT_EQ(y, -1);
}
