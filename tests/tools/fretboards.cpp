// The editors of fretboards, of their styles and of fretted instruments, with real clicks: no command opens
// them.
#include <gmock/gmock.h>

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/settings/fretboards/instrument_dialog.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/tools/chords/chord_moves.h"
#include "app/tools/chords/chord_options.h"
#include "app/tools/chords/fret_style_dialog.h"
#include "app/tools/chords/fretboard_dialog.h"
#include "app/tools/selection_table.h"
#include "engine/engraving/fretboards/diagram.h"
#include "engine/files/document_saving.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/playback/midi/lock.h"
#include "engine/reports/page.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/chords.h"
#include "engine/score/pitch/key.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/edit_checks.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

ORVENAFILE score_with_chords() {
    const support::Score score("4/4\ntreble: 2c5[C] 2a4[F] | 1d5[D]");
    KCFretInst().SaveFretInst(1, true);
    KCFretStyle().SaveFretStyle(1, true);
    KCFretGroup group;
    group.SetActiveFretBoard(KCFretGroup::kBoardOfC);
    group.SaveFretGroup(kMajorFretGroups, -1);
    BASELINES{.displacement = 150}.SaveBaselinesRecord(kChordBaselineTag, 0, 0);
    ORVENAFILE file(platform::temporary_folder() / "fretboards.tqs");
    EXPECT_EQ(SaveMusicFile(file), 0);
    return file;
}

void save_picture(EDLG dialog, const std::string& name) {
    platform::run_waiting();
    dialog.form()->picture().save(support::picture_path("fretboards-" + name));
}
void click(EDLG dialog, int item) {
    platform::robot::click(*dialog.form()->item(int16_t(item)));
    platform::run_waiting();
}
void type(EDLG dialog, int16_t item, std::u32string_view text) {
    SetDlgItemBlank(dialog, item), SetDlgFocus(dialog, item), platform::robot::type(text);
    platform::run_waiting();
}
platform::View& drawn_view(EDLG dialog, int16_t item) {
    return *dynamic_cast<platform::DrawnControl&>(*dialog.form()->item(item)).view();
}

// The editor's diagram of a guitar with four frets.
class Grip {
public:
    explicit Grip(EDLG dialog) : dialog_(dialog), view_(drawn_view(dialog, 48)) {}

    void choose(int tool) const { SendDlgMessage(dialog_, WM_COMMAND, tool, 0); }
    void click_at(int string, int row) const {
        platform::robot::click(view_, place(string, row));
        platform::run_waiting();
    }
    void drag(int from, int to, int row) const {
        platform::robot::drag(view_, place(from, row), place(to, row));
        platform::run_waiting();
    }

private:
    platform::Point place(int string, int row) const {
        const FretGrid grid(KCFretboard(), KCFretStyle(), 6);
        const GrafGlobals at_origin;
        const ESCALING scaling{float(FretEditPerc)};
        const GState& state = GState::CurGState;
        const platform::Rect pane = view_.bounds();
        return {(pane.right - pane.left) / 2 + state.OVPUtoHUNIT_X(OVPU(grid.x_of(string))).value,
                (pane.bottom - pane.top) / 6 - state.OVPUtoHUNIT_Y(OVPU(grid.y_of(row))).value};
    }

    EDLG dialog_;
    platform::View& view_;
};

// Keeps the keys that begin to sound.
class Ear : public MIDI_OUT_DEV {
public:
    Ear() : MIDI_OUT_DEV("", 1, 0) {}

    // As soon as there are so many, or none comes any more; they are forgotten.
    std::vector<int> hear(size_t count) {
        int looks = 0;
        platform::Timer look([&] { ++looks; });
        look.repeat(10);
        platform::run_until([&] { return (MidiLock(), keys_.size() >= count) || looks > 500; });
        const MidiLock lock;
        return std::exchange(keys_, {});
    }

private:
    bool TransmitPacketToOS(const MIDIPACKET& packet) override {
        if (packet.starts_note()) keys_.push_back(packet.data1);
        return true;
    }
    std::vector<int> keys_;
};

class Fretboards : public testing::Test {
protected:
    Fretboards() { Document::OpenDocument(score, kOpenFile); }

    static KCFretGroup major() {
        KCFretGroup group;
        group.LoadFretGroup(kMajorFretGroups, 0, true);
        group.SetActiveFretBoard(KCFretGroup::kBoardOfC);
        return group;
    }

    const ORVENAFILE score = score_with_chords();
    support::Program program;
    const platform::AlertRecorder alerts;
};

TEST_F(Fretboards, AGripIsDrawnAndComesToThePageInOneStep) {
    const auto draw_c_major = [](EDLG dialog) {
        const Grip grip(dialog);
        grip.choose(706);
        grip.click_at(2, 1), grip.click_at(4, 2), grip.click_at(5, 2);
        grip.click_at(5, 3);  // moves the dot of its string
        grip.choose(704), grip.click_at(3, 0), grip.click_at(1, 0);
        grip.choose(708), grip.click_at(6, 0);
        grip.choose(703), grip.click_at(4, 5);
        grip.choose(711), grip.drag(4, -2, 3);  // past the edge
        save_picture(dialog, "barre");
        grip.click_at(2, 3);  // takes it away
        click(dialog, 17);    // fills the others
        save_picture(dialog, "editor");
        click(dialog, 4);
        save_picture(dialog, "editor-large");
        click(dialog, 4), click(dialog, 8);
        grip.choose(700), grip.drag(1, 6, 2);  // only moves the paper
    };
    const std::string before = support::records_of_all_parts();
    const DialogScripts scripts({[=](EDLG dialog) { draw_c_major(dialog), click(dialog, 2); },
                                 [=](EDLG dialog) { draw_c_major(dialog), click(dialog, 1); }});
    KCFretEditDlg(major(), 1).DoModal();
    EXPECT_EQ(support::records_of_all_parts(), before);
    KCFretEditDlg(major(), 1).DoModal();
    EXPECT_THAT(major().GetFretBoardMIDINotes(0), testing::ElementsAre(48, 52, 55, 60, 64));
    EXPECT_TRUE(major().active().barres.empty());
    EXPECT_EQ(major().active().cells.size(), 7u);
    EXPECT_FALSE(major().board(5).cells.empty());
    EPage page;
    support::draw_page(page, 1, 200, "fretboards-page");
    program.choose(platform::command("undo"));
    EXPECT_EQ(support::records_of_all_parts(), before);
}

TEST_F(Fretboards, AUkuleleHasFourStrings) {
    const DialogScripts scripts({
        [](EDLG dialog) {
            save_picture(dialog, "six-strings");
            const double height = dialog.window()->frame().height();
            type(dialog, 9, U"30"), SetDlgFocus(dialog, 10), platform::run_waiting();
            EXPECT_EQ(GetDlgItemText(dialog, 9), "24");
            save_picture(dialog, "24-strings");
            type(dialog, 9, U"6"), SetDlgFocus(dialog, 10), platform::run_waiting();
            click(dialog, 5);
            type(dialog, 4, U"Ukulele"), type(dialog, 9, U"4"), SetDlgFocus(dialog, 10);
            for (const auto& [item, pitch] : {std::pair(43, U"A4"), {44, U"E4"}, {45, U"C4"}, {46, U"G4"}})
                type(dialog, int16_t(item), pitch);
            type(dialog, 10, U"12"), click(dialog, 12), click(dialog, 11), click(dialog, 14);
            EXPECT_LT(dialog.window()->frame().height(), height) << "it has fewer rows";
            save_picture(dialog, "ukulele");
            click(dialog, 1);
        },
        [](EDLG dialog) { save_picture(dialog, "distances"), click(dialog, 2); },
        [](EDLG listening) { click(listening, 2); },
    });
    KCFretInstDlg editor;
    ASSERT_TRUE(editor.DoModal());
    const KCFretInst ukulele(editor.number);
    EXPECT_EQ(editor.number, 2);
    EXPECT_EQ(std::tuple(ukulele.GetNumStrings(), ukulele.GetNumFrets(), ukulele.GetStringPitch(1),
                         ukulele.GetStringPitch(4), ukulele.is_chromatic()),
              std::tuple(4, 12, 69, 67, true));
    EXPECT_EQ(KCFretInst(1).GetNumStrings(), 6);
    Edit edit(1);
    KCFretGroup group = major();
    group.SetInstID(2, true);
    group.SaveFretGroup();
    if (!gFretboardOptions) ToggleGlobalShowFretboards();
    edit.end();
    EPage page;
    support::draw_page(page, 1, 200, "fretboards-four-strings");
}

TEST_F(Fretboards, TheyPlayStringsAndListenToAKeyboard) {
    SetInternalSpeakerPlayback(false);
    auto system = std::make_unique<MIDI_SYS>(kMidiPorts);
    Ear* ear = new Ear;
    auto* keyboard = new MIDI_IN_DEV(*system, "", 2, 0);
    system->AddOutput(std::unique_ptr<MIDI_OUT_DEV>(ear));
    system->AddInput(std::unique_ptr<MIDI_IN_DEV>(keyboard));
    InstallMIDISystem(std::move(system));

    const DialogScripts scripts({
        [=](EDLG editor) {
            const Grip grip(editor);
            grip.choose(706), grip.click_at(5, 2), grip.click_at(6, 3), click(editor, 8);
            EXPECT_THAT(ear->hear(2), testing::ElementsAre(43, 47));
            click(editor, 6), click(editor, 8);
            EXPECT_THAT(ear->hear(2), testing::ElementsAre(41, 47));
            click(editor, 2);
        },
        [=](EDLG instrument) {
            SetDlgFocus(instrument, 48), platform::run_waiting();
            click(instrument, 11);
            EXPECT_EQ(GetDlgItemText(instrument, 48), "38");
            EXPECT_THAT(ear->hear(1), testing::ElementsAre(38)) << "the keyboard's own sound";
            click(instrument, 72);
            EXPECT_THAT(ear->hear(1), testing::ElementsAre(38));
            click(instrument, 14);
            EXPECT_THAT(ear->hear(6), testing::ElementsAre(38, 45, 50, 55, 59, 64));
            click(instrument, 1);
        },
        [=](EDLG) { keyboard->ReceivePacket(MIDIPACKET::Message(0, kMidiNoteOn, 38, 64)); },
    });
    KCFretEditDlg(major(), 1).DoModal();
}

TEST_F(Fretboards, TheSampleOfAStyleFollowsEachField) {
    const DialogScripts scripts({
        [](EDLG dialog) {
            const auto sample = [=] { return drawn_view(dialog, 27).picture().encode("bmp"); };
            save_picture(dialog, "style");
            click(dialog, 19), type(dialog, 4, U"Thin");
            SetTamsorPopupByIndex(dialog, 25, 1), SendDlgMessage(dialog, WM_COMMAND, 25, 0);
            auto before = sample();
            for (const int16_t item : {5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 23}) {
                type(dialog, item, item == 23 ? U"6" : U"11");
                auto after = sample();
                EXPECT_TRUE(after != before) << item;
                before = std::move(after);
            }
            click(dialog, 24);
            EXPECT_TRUE(sample() != before);
            save_picture(dialog, "style-changed");
            click(dialog, 22), click(dialog, 1);
        },
        [](EDLG dialog) {
            save_picture(dialog, "signs"), click(dialog, 5), click(dialog, 14), click(dialog, 1);
        },
        [](EDLG shapes) { click(shapes, 2); },
    });
    KCFretStyleDlg editor;
    ASSERT_TRUE(editor.DoModal());
    EXPECT_EQ(editor.number, 2);
    const KCFretStyle style(2);
    EXPECT_EQ(
        std::tuple(style.GetName(), style.GetFretNumText(), style.GetDefNumFrets(), style.whiteFingerNumbers),
        std::tuple("Thin", "11", 6, 1));
    EXPECT_EQ(length_of(style.handleY), OFIX(11 * 64));
}

TEST_F(Fretboards, ADragMovesTheSelectedChordsAndTheirDiagrams) {
    const int32_t entry = GetNextEntryNumber(0);
    SELTABLE& table = SelectTable();
    table.Rebuild([&](SELTABLE& all) {
        for (const int16_t kind : {kChordSymbolHandle, kFretboardHandle}) {
            SELECTIONS& handle = all.AddSelect({.cmper1 = uint16_t(entry >> 16),
                                                .cmper2 = uint16_t(entry),
                                                .tag = kChordTag,
                                                .data0 = kind});
            handle.data[1] = handle.data[2] = 1;
        }
    });
    SELECTIONS& symbol = table.all()[0];
    EXPECT_EQ(GetAssociatedFretboardHandle(symbol), &table.all()[1]);
    EXPECT_EQ(GetAssociatedChordHandle(table.all()[1]), &symbol);
    symbol.selected = true;
    ChordAssign before, after;
    before.LoadChordAssign(entry, 0);
    ChordDragHelper().EndDrag({10, 10}, {0, 30}, true);
    after.LoadChordAssign(entry, 0);
    EXPECT_GT(after.chordHorz, before.chordHorz);
    EXPECT_GT(after.chordVert, before.chordVert);
    EXPECT_EQ(after.fretHorz, before.fretHorz);
    program.choose(platform::command("undo"));
    after.LoadChordAssign(entry, 0);
    EXPECT_EQ(after, before);
}

}  // namespace
