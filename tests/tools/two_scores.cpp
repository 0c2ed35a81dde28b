// A person works in one score, and between any two acts in another one as well. Nothing that belongs to the
// first may tell.
#include <gmock/gmock.h>

#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/mixer/transport/control_items.h"
#include "app/mixer/transport/controls.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "engine/files/document_saving.h"
#include "platform/controls/form.h"
#include "platform/controls/table.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/windows.h"
#include "support/records.h"
#include "tools/simple_entry_test.h"

using namespace platform;

namespace {

class TwoScores : public SimpleEntryTest {
protected:
    using Act = std::function<void()>;

    TwoScores() {
        open("4/4 C\ntreble:");
        program.choose(command("PlCn"));
        program.choose(command("InsL"));
        write("other", "4/4 C | |\ntreble: 4g4 4a4 4b4 4c5\nbass:");
    }

    FilePath path(const std::string& name) const { return program.home() / (name + ".tqs"); }
    void write(const std::string& name, const std::string& text) {
        open(text);
        ORVENAFILE file(path(name));
        SaveMusicFileCopy(file);
        score.reset();
        Document::CloseAll();
    }
    DocumentWindow& open_file(const std::string& name) const {
        Document& document = *Document::OpenDocument(ORVENAFILE(path(name)), kOpenFile);
        run_waiting();
        return document.front_window();
    }

    static EDLG controls() { return GetPlaybackControls()->GetEDLG(); }
    static TableControl& instruments() { return *item_as<TableControl>(EDLG(window_of_kind(11)), 19); }
    static int passes_offered() {
        PlaybackControls& all = *GetPlaybackControls();
        all.range.offer_passes(all.range.start);
        return GetTamsorPopupItemCount(controls(), transport::kStartPassField + 1);
    }

    // ---- what a person does

    Act does(const std::string& script) {
        return [=, this] { act(script); };
    }
    // Clicks or keys lead to where the text goes.
    Act types(const std::string& script, const std::string& text) {
        return [=, this] { act(script), robot::commit(text), run_waiting(); };
    }
    static Act types_in_controls(int16_t field, std::u32string_view text) {
        return [=] { robot::click(*GetDlgItem(controls(), field)), robot::type(text), run_waiting(); };
    }
    static Act types_in_list(Cell cell, std::u32string_view text) {
        return [=] {
            const Rect place = instruments().place_of(cell);
            robot::click(instruments().form(), {place.left + 8, (place.top + place.bottom) / 2});
            robot::type(text), run_waiting();
        };
    }

    // ---- how it ends

    struct Outcome {
        std::string records, shown;
        std::vector<std::byte> picture;
    };
    Outcome outcome(MusicView& view) {
        robot::click(view, {3, 3});  // beside the page
        act("TOSe");
        std::string shown = std::to_string(passes_offered()) + " passes;";
        using enum transport::ControlItem;
        for (const int16_t field : {kStartField, kEndField, kCurrentField, kTempoField, kVelocityField})
            shown += ' ' + std::to_string(GetDlgItemSignedShort(controls(), field));
        for (int column = 0; column < 10; ++column) shown += ' ' + instruments().cell_text({0, column});
        return {support::all_records(), shown, view.picture().encode("bmp")};
    }

    Outcome after(const std::vector<Act>& acts, bool with_other_score) {
        DocumentWindow* other = with_other_score ? &open_file("other") : nullptr;
        if (other) passes_offered();
        DocumentWindow& own = open_file("own");
        for (const Act& act_now : acts) {
            act_now();
            if (!other) continue;
            robot::wheel(other->GetMusicView(), {50, 50}, 1);
            run_waiting();
            other->Activate();
            types("1.1:c5", "x")();
            own.Activate();
            run_waiting();
        }
        const Outcome ends = outcome(own.GetMusicView());
        Document::CloseAll();
        return ends;
    }
};

TEST_F(TwoScores, WorkInOneLeavesTheOtherAsItWouldBe) {
    const struct {
        std::string what, music;
        std::vector<Act> acts;
    } cases[] = {
        {"words",
         "4c5 4d5 4e5 4f5\n  verse 1: do re mi fa",
         {types("TOLy 1.1:c5 Down", "one"), types("1.2:d5", "two"), types("1.3:e5", "three")}},
        {"a chord", "", {does("whole C 3 Ctrl+A T C"), does("3"), does("Up")}},
        {"notes", "", {does("quarter C D"), does("E F G"), does("Shift+B A A A")}},
        {"a tempo", "", {types_in_controls(transport::kTempoField, U"123")}},
        {"an end", "", {types_in_controls(transport::kEndField, U"2")}},
        {"a volume", "", {types_in_list({0, 4}, U"55")}},
    };
    for (const auto& [what, music, acts] : cases) {
        SCOPED_TRACE(what);
        write("own", "4/4 C :| | |\ntreble: " + music);
        const Outcome alone = after(acts, false), beside = after(acts, true);
        EXPECT_EQ(beside.records, alone.records);
        EXPECT_EQ(beside.shown, alone.shown);
        EXPECT_EQ(beside.picture, alone.picture);
    }
}

}  // namespace
