// The playback controls as a person uses them, heard through the MIDI system and its clock.
#include <gmock/gmock.h>

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/editing/current_region.h"
#include "app/editing/measures/measures.h"
#include "app/mixer/transport/click_play.h"
#include "app/mixer/transport/control_items.h"
#include "app/mixer/transport/controls.h"
#include "app/mixer/transport/cursor.h"
#include "app/mixer/transport/lively.h"
#include "app/mixer/transport/option_dialogs.h"
#include "app/mixer/transport/session.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/preferences.h"
#include "app/shell/music_view.h"
#include "app/shell/palettes/palette_view.h"
#include "app/shell/palettes/palette_windows.h"
#include "app/shell/playback_asks.h"
#include "app/shell/view/asks.h"
#include "app/tools/page_overlay.h"
#include "engine/layout/pages/fitting.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/clicks.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/page_space.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/undo_commands.h"
#include "engine/transcription/midi_files/sweeps.h"
#include "engine/utility/scoped_value.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/look.h"
#include "platform/windows/windows.h"
#include "support/patient_clock.h"
#include "support/performance.h"
#include "support/program.h"
#include "support/score_text.h"
#include "texts/4600-edits.h"

namespace transport {
namespace {

using testing::HasSubstr;

class KeyEar : public MIDI_OUT_DEV {
public:
    KeyEar() : MIDI_OUT_DEV("", 1, 0) {}

    // The letters of the notes since the last call.
    std::string take() {
        const MidiLock lock;
        return std::exchange(letters_, {});
    }
    std::string heard() const {
        const MidiLock lock;
        return letters_;
    }
    int sounding = 0;

private:
    bool TransmitPacketToOS(const MIDIPACKET& packet) override {
        if (packet.starts_note()) letters_ += "c#d#ef#g#a#b"[packet.data1 % 12];
        sounding += packet.starts_note() - packet.ends_note();
        return true;
    }
    std::string letters_;
};

class Transport : public testing::Test {
protected:
    Transport() {
        SetInternalSpeakerPlayback(false);
        auto system = std::make_unique<MIDI_SYS>(kMidiPorts);
        system->AddOutput(std::unique_ptr<MIDI_OUT_DEV>(ear));
        InstallMIDISystem(std::move(system));
        Document::OpenDocument({}, kNewFromDefaultFile);
        program.choose(command("PlCn"));
    }

    void write(const std::string& text, int16_t tempo) {
        {
            const StUndoOff off;
            support::Score(text, CurrOrvenaDocClass::CurrentOrvenaDocument);
            uDefTempo = {tempo, kQuarterNote};
            PackGlobals();
        }
        SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
        NewUpdateMusicView(kUpdateNow);
        PlaybackControls_AdjustContent();
    }

    static EDLG bar() { return GetPlaybackControls()->GetEDLG(); }
    static PlaySetting state() { return GetPlaybackControls()->GetPlayButtonState(); }
    static int number_in(int16_t field) { return GetDlgItemSignedShort(bar(), field); }
    static void click(int16_t item) { platform::robot::click(*GetDlgItem(bar(), item)); }
    static void push(int16_t item) { click(item), platform::run_waiting(); }
    void type_in(int16_t field, std::u32string_view text) {
        push(field);  // what stands there is selected
        platform::robot::type(text);
        program.press(platform::kReturnKey);
    }
    void play() { program.press(platform::kSpaceKey); }

    // Once, when the music has come to this measure.
    void in_measure(int16_t measure, std::function<void()> act) {
        watch_.emplace([=, this] {
            if (!GetPlaybackIsActive() || etimeMIDI(kMusicQueue).measure < measure) return;
            watch_->stop();
            act();
        });
        watch_->repeat(2);
    }

    static constexpr const char* kScale = "1/4 | | | | |\ntreble: 4c5 | 4d5 | 4e5 | 4f5 | 4g5 | 4a5";
    static constexpr const char* kRepeated = "1/4 |: | :|\ntreble: 4c5 | 4d5 | 4e5 | 4f5";

    const support::PatientClock clock;
    support::Program program;
    platform::AlertRecorder alerts;
    KeyEar* ear = new KeyEar;

private:
    std::optional<platform::Timer> watch_;
};

TEST_F(Transport, SpacePlaysPausesAndGoesOnAndNothingChanges) {
    write(kScale, 120);
    type_in(kVelocityField, U"90");
    program.choose(command("undo"));
    EXPECT_EQ(number_in(kVelocityField), 64);
    SetDlgFocus(bar(), kBeatPopup);

    in_measure(3, [&] {
        EXPECT_EQ(program.state_of(command("redo")), "dim");
        EXPECT_FALSE(GetToolPalette(kMainPalette)->spoken_parts().back().enabled);
        platform::robot::press_key('C');
        platform::robot::click(*GetCurrentMusicView(), {300, 250});
        platform::robot::press_key(platform::kSpaceKey);
    });
    play();
    EXPECT_EQ(ear->take(), "cde");
    EXPECT_EQ(state(), kPaused);
    EXPECT_EQ(number_in(kCurrentField), 3);
    EXPECT_EQ(ear->sounding, 0);

    in_measure(4, [] { click(kStopButton); });
    play();
    EXPECT_EQ(ear->take(), "ef");
    EXPECT_EQ(state(), kStopped);
    EXPECT_EQ(number_in(kCurrentField), 1);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
    EXPECT_EQ(program.state_of(command("redo")), "enabled");

    program.choose(command("PlCn"));  // closes the controls
    play();
    EXPECT_EQ(ear->take(), "cdefga");
}

TEST_F(Transport, SavingEndsTheMusicFirst) {
    write(kScale, 120);
    ORVENAFILE file(program.home() / "song.tqs");
    ASSERT_TRUE(GetCurrentDocument()->SaveAsFile(file));
    type_in(kVelocityField, U"90");
    in_measure(3, [&] { program.choose(command("save")); });
    play();
    platform::run_waiting();
    EXPECT_EQ(ear->take(), "cde");
    EXPECT_FALSE(GetCurrentDocument()->IsModified());
}

// It couldn't end before the music does.
TEST_F(Transport, NothingPlaysWithinADialogThatOpensFirst) {
    write(kScale, 1000);
    const DialogScripts scripts({[](EDLG dialog) { press(dialog, 2); }});
    GetPlaybackControls()->DoPlayButton();
    DoMenuCommand(command("ClOp"));
    platform::run_waiting();
    EXPECT_EQ(ear->take(), "");
    EXPECT_EQ(state(), kStopped);
}

TEST_F(Transport, RepeatsOfAHeldSpaceBarCountForNothingThoughTheyComeAsReleases) {
    write(kScale, 1000);
    using enum platform::EventKind;
    const auto space = [](platform::EventKind kind, uint32_t time) {
        platform::Event key;
        key.kind = kind, key.time = time, key.key = platform::kSpaceKey;
        OfferKeyToPlayback(key);
    };
    space(key_down, 1000), space(key_repeat, 1030), space(key_up, 1032), space(key_down, 1032);
    platform::run_waiting();
    EXPECT_EQ(ear->take(), "");
    space(key_up, 1040);
    std::string heard;
    const uint32_t give_up = TickCount() + 10 * 60;
    while (heard.empty() && TickCount() < give_up) platform::run_waiting(), heard = ear->take();
    EXPECT_EQ(heard, "cdefga");
}

TEST_F(Transport, TypingGoesOnAtTheCaret) {
    type_in(kTempoField, U"90,5");
    EXPECT_EQ(number_in(kTempoField), 90);
    type_in(kTempoField, U"1000");
    type_in(kEndField, U"2");
    program.type("C D");
    program.press(platform::kTabKey);  // a rest, and the keys stay with the music
    push(kPlayButton);
    program.type("E");
    EXPECT_EQ(support::notes_text(), "c5 0-30, d5 30-60, e5 90-120");
    program.picture("playback-controls");
    platform::set_dark(true);
    program.picture("playback-controls-dark");
    platform::set_dark(false);
}

// Measure 2 sounds for half a minute, and only a button ends it: the machine may be as busy as it likes.
TEST_F(Transport, ButtonsDuringARunMoveTheMusic) {
    const struct {
        int16_t button;
        const char* heard;
    } kCases[] = {{kRewindButton, "cdcd"},
                  {kStepForwardButton, "cde"},
                  {kStepBackButton, "cdcd"},
                  {kToEndButton, "cd"}};
    write("1/4 | 4/4 | 1/4\ntreble: 4c5 | 1d5 | 4e5", 1000);
    {
        const StUndoOff off;
        mfT_tdial(0, 7'500'000, 2);
        mfT_tdial(0, 60'000, 3);
    }
    for (const auto& [button, heard] : kCases) {
        platform::Timer person([&, pressed = size_t(0)]() mutable {
            const std::string so_far = ear->heard();
            if (so_far.size() == pressed || !so_far.ends_with('d')) return;
            click(pressed ? int16_t(kToEndButton) : button);
            pressed = so_far.size();
        });
        person.repeat(2);
        play();
        EXPECT_EQ(ear->take(), heard) << button;
        EXPECT_EQ(state(), kStopped);
        EXPECT_EQ(number_in(kCurrentField), button == kStepForwardButton ? 1 : 4);
        push(kStopButton);
    }
}

TEST_F(Transport, TheRangeIsPlayedWithItsPasses) {
    const struct {
        std::u32string_view from, from_pass, to, to_pass;
        const char* heard;
    } kCases[] = {{U"2", U"1", U"4", U"1", "de"},
                  {U"2", U"1", U"4", U"2", "dede"},
                  {U"3", U"2", U"9", U"1", "ef"},
                  {U"1", U"1", U"3", U"2", "cded"}};
    write(kRepeated, 1000);
    AddMeasure(1);
    EXPECT_EQ(number_in(kEndField), 6);  // behind the piece
    for (const auto& [from, from_pass, to, to_pass, heard] : kCases) {
        type_in(kStartField, from), type_in(kStartPassField, from_pass);
        type_in(kEndField, to), type_in(kEndPassField, to_pass);
        play();
        EXPECT_EQ(ear->take(), heard);
    }
    EXPECT_TRUE(alerts.alerts.empty());
}

TEST_F(Transport, APieceThatLostItsEndIsPlayedToTheEndWhenItGrows) {
    write(kScale, 1000);
    type_in(kEndField, U"5");
    EXPECT_FALSE(IsRadioButtonChecked(bar(), kEndWithPieceRadio));
    Edit edit(kUndoPlaybackOptions);
    EXPECT_TRUE(MMDeleteRegion(MakeStackRegion(kScoreStaves, 4, 6)));
    edit.end();
    EXPECT_TRUE(IsRadioButtonChecked(bar(), kEndWithPieceRadio));
    AddMeasure(4);
    PlaybackControls_AdjustContent();
    EXPECT_TRUE(IsRadioButtonChecked(bar(), kEndWithPieceRadio));
}

TEST_F(Transport, APauseInTheSecondPassOutlivesTheRepeat) {
    write(kRepeated, 1000);
    type_in(kCurrentField, U"2"), type_in(kCurrentPassField, U"2");
    SetCurrentRegion(MakeStackRegion(kScoreStaves, 1, 4)), DoMenuCommand(command("xRda"));
    play();
    EXPECT_EQ(ear->take(), "def");
}

TEST_F(Transport, APickupStartsAtOnce) {
    write("4/4 |\ntreble: 4c5 | 1d5", 20);
    SetPickup(kQuarterNote.value);
    in_measure(1, [] { StopPlayback(); });
    play();
    EXPECT_EQ(ear->take(), "c");
}

TEST_F(Transport, BadValuesAreRefusedAndKeepTheKeys) {
    const struct {
        int16_t field;
        std::u32string_view typed;
        const char* told;
    } kCases[] = {{kTempoField, U"0", "between 20 and 1000"},
                  {kSwingField, U"350", "between -300 and 300"},
                  {kStartField, U"99999", "between 1 and 32767"},
                  {kCurrentPassField, U"3", "between 1 and 2"}};
    write(kRepeated, 1000);
    type_in(kCurrentField, U"2");
    for (const auto& [field, typed, told] : kCases) {
        type_in(field, typed);
        play();
        ASSERT_FALSE(alerts.alerts.empty()) << told;
        EXPECT_THAT(std::exchange(alerts.alerts, {}).back().text, HasSubstr(told));
        EXPECT_EQ(GetFocusItem(bar()), field);
        program.press(platform::kEscapeKey);
    }
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);

    type_in(kEndField, U"2"), type_in(kStartField, U"3");
    play();
    EXPECT_EQ(alerts.alerts.size(), 1u);
    EXPECT_EQ(GetFocusItem(bar()), kStartField);
    EXPECT_EQ(ear->take(), "");
}

TEST_F(Transport, FieldsAndHeldArrowsAreOneStepEachAndFollowTheFrontDocument) {
    write(kScale, 1000);
    DocumentWindow& first = *GetTopDocumentWindow();
    const auto spin = [](int16_t field, SpinArrow arrow) {
        SendDlgMessage(bar(), WM_SPIN, 0, pack_words(arrow, field + 1));
    };
    spin(kTempoField, kSpinUp);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
    for (int repeat = 0; repeat < 4; ++repeat) spin(kTempoField, kSpinDown);
    for (int repeat = 0; repeat < 4; ++repeat) spin(kVelocityField, kSpinDown);
    program.choose(command("undo"));
    EXPECT_EQ(number_in(kTempoField), 996);
    program.choose(command("undo"));
    EXPECT_EQ(number_in(kTempoField), 1000);
    spin(kTempoField, kSpinDown);
    type_in(kSwingField, U"100");
    EXPECT_EQ(program.state_of(command("SWst")), "checked");
    program.choose(command("SWlt"));
    EXPECT_EQ(number_in(kSwingField), 75);
    type_in(kCurrentField, U"5|1|100");
    for (const int measure : {5, 4}) {
        push(kStepBackButton);
        EXPECT_EQ(number_in(kCurrentField), measure);
    }

    Document::OpenDocument({}, kNewFromDefaultFile);
    EXPECT_EQ(number_in(kSwingField), 0);
    EXPECT_EQ(number_in(kCurrentField), 1);
    first.Activate();
    program.choose(command("undo"));
    EXPECT_EQ(number_in(kSwingField), 100);
    EXPECT_EQ(number_in(kTempoField), 999);

    Document::CloseAll();
    EXPECT_TRUE(IsDlgItemBlank(bar(), kTempoField));
    EXPECT_FALSE(IsDlgItemEnabled(bar(), kPlayButton));
    SaveProgramOptions();
    program.restart();
    EXPECT_TRUE(bar().window()->visible());
}

TEST_F(Transport, ClosingAndQuittingStopTheMusicFirst) {
    const std::function<void()> kWays[] = {
        [] { platform::robot::choose_command(command("clos")); },
        [] { platform::post([] { platform::front_document()->close(); }); },
        [] { platform::robot::press_key('Q', platform::kCommand); }};
    write(kScale, 20);
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentChanged);
    size_t questions = 0;
    platform::replace_alerts([&](const platform::Alert& alert) {
        questions += !GetPlaybackIsActive() && ear->sounding == 0;
        return alert.cancel_result;
    });
    for (const auto& way : kWays) in_measure(1, way), play();
    EXPECT_EQ(questions, std::size(kWays));
    EXPECT_EQ(state(), kStopped);
}

TEST_F(Transport, AClickPlaysFromItsMeasureUntilTheNextClick) {
    write(std::string(kScale) + "\nbass: 4r | 4r | 4r | 4r | 4r | 4b3", 120);
    IMTRACKER cell;
    ASSERT_GE(FindMeasIMT(3, &cell), 0);
    const EHPOINT origin = GetCurrentMusicView()->CalcMusicOrigin();
    in_measure(4, [] { platform::robot::click(*GetCurrentMusicView(), {300, 250}); });
    EXPECT_TRUE(ClickPlay(
        {origin.v + cell.CalcHardStaffMidpointVert(), origin.h + cell.CalcHardStaffMidpointHorz()}));
    platform::run_waiting();
    EXPECT_EQ(ear->take(), "ef");

    PLAY_now(2, 6, 0, kScoreStaves, false);
    EXPECT_EQ(ear->take(), "b");
    EXPECT_EQ(CountInstruments(kTemporaryStaves), 0);
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);

    PlayCursor.frames = {{0, {60}}};
    EXPECT_EQ(GetPlayCursor(), 162);
    TurnOffPlayCursor();
    EXPECT_EQ(GetPlayCursor(), 0);
}

TEST_F(Transport, AClickPlaysAlsoWhatItsSystemHides) {
    write(std::string(kScale) + "\nbass: 4r | 4r | 4r | 4r | 4r | 4b3", 120);
    FitMeasures({.perSystem = 3});
    INSTUSED{.staff = 1, .separation = 0}.Save(1, -1, false);
    SSPEC first(1);
    first.systemFlags |= kSystemHasOwnStaves;
    first.Save();
    NewUpdateMusicView(kUpdateNow);
    IMTRACKER cell;
    ASSERT_GE(FindMeasIMT(3, &cell), 0);
    const EHPOINT origin = GetCurrentMusicView()->CalcMusicOrigin();
    ClickPlay({origin.v + cell.CalcHardStaffMidpointVert(), origin.h + cell.CalcHardStaffMidpointHorz()});
    platform::run_waiting();
    EXPECT_EQ(ear->take(), "efgab");
}

TEST_F(Transport, TheCursorJumpsWithTheRepeat) {
    write(kRepeated, 200);
    std::string seen;
    platform::Timer eye([&] {
        if (!gPlaybackCursor || gPlaybackCursor->shown().empty()) return;
        const FPOINT foot = gPlaybackCursor->shown()[0].to;
        IMTRACKER cell;
        GetClosestIMT(page_to_device({OVPU(int(foot.x)), OVPU(int(foot.y))}), &cell);
        if (const char measure = char('0' + cell.measure); !seen.ends_with(measure)) seen += measure;
    });
    eye.repeat(5);
    play();
    EXPECT_EQ(seen, "123234");
    EXPECT_FALSE(gPlaybackCursor);
}

TEST_F(Transport, TheCursorSweepsARestOnceAndStaysInSight) {
    constexpr int16_t kMeasures = 120;
    std::string measures = "4/4", notes = "treble: 1c5";
    for (int measure = 2; measure <= kMeasures; ++measure)
        measures += " |", notes += measure <= 5 ? " |" : " | 8c5 8d5 8e5 8f5 4g5 4a5";
    write(measures + "\n" + notes, 100);
    CreateMultiMeasureRests(kScoreStaves, 2, 5);
    program.choose(command("UpLa"));
    MusicView& view = *GetCurrentMusicView();
    for (const TMXVIEW kind : {kPageView, kScrollingView}) {
        SetTmxView(kind);
        ScaleMusicView(150);
        KC_NewPlaybackCursor cursor({1, 0});
        float before = 0;
        for (int16_t measure = 1; measure <= kMeasures; ++measure) {
            cursor.show_at({measure, kQuarterNote});
            ASSERT_FALSE(cursor.shown().empty()) << measure;
            const FPOINT tip = cursor.shown()[0].from;
            EXPECT_TRUE(kind != kPageView || measure > 5 || tip.x > std::exchange(before, tip.x)) << measure;
            const EFRECT seen = ToOverlay(view.GetMusicRect());
            EXPECT_TRUE(tip.x > seen.left && tip.x < seen.right && tip.y < seen.top && tip.y > seen.bottom)
                << measure;
            if (measure == 4)
                program.picture(kind == kPageView ? "cursor-on-a-rest" : "cursor-in-scroll-view");
        }
        EXPECT_GT(kind == kPageView ? view.GetCurrentPage() : view.GetCurrentMeasure(), 1);
    }
}

TEST_F(Transport, ALivelyPerformanceLeavesNoTraceButTheLevels) {
    write(kScale, 300);
    EXPECT_EQ(program.state_of(command("EnHP")), "hidden");
    const StValue<bool (*)(LivelyCommand)> plugin(LivelyPlaybackPlugin, [](LivelyCommand what) {
        if (what == kPerformDocument) primeAMP = 99, PackGlobals();
        return true;
    });
    const struct {
        int entry, swing;
        bool is_free;
    } kStyles[] = {{11, 1024, true}, {14, 768, true}, {1, 0, true}, {17, 0, false}, {2, 0, false}};
    for (const auto [entry, swing, is_free] : kStyles) {
        SetTamsorPopupByIndex(bar(), kStylePopup, entry);
        SendDlgMessage(bar(), WM_COMMAND, kStylePopup, 0);
        EXPECT_EQ(SwingValue, swing);
        EXPECT_EQ(IsDlgItemEnabled(bar(), kSwingField), is_free);
    }
    in_measure(2, [] {
        EXPECT_EQ(primeAMP, 99);
        gPlaySpecHandler.SetStaffVolLevel(0, 40);
    });
    play();
    EXPECT_EQ(primeAMP, 64);
    EXPECT_EQ(gPlaySpecHandler.GetStaffVolLevel(0), 40);

    program.choose(command("EnHP"));
    EXPECT_EQ(GetTamsorPopupIndex(bar(), kStylePopup), 1);
    LP_OPTIONS{.style = 77}.Save();
    PlaybackControls_AdjustContent();
    EXPECT_EQ(GetTamsorPopupIndex(bar(), kStylePopup), 0);
    EXPECT_TRUE(IsDlgItemEnabled(bar(), kSwingField));
}

TEST_F(Transport, TheClickDialogRefusesWhatIsOutOfRange) {
    const DialogScripts scripts({[&](EDLG dialog) {
        for (const auto& [item, bad, good] : {std::tuple<int16_t, const char*, const char*>{8, "-1", "1"},
                                              {19, "129", "3"},
                                              {20, "128", "60"},
                                              {22, "4000", "5"},
                                              {39, "$100", "$B0"}}) {
            SetDlgItemText(dialog, item, bad);
            press(dialog, 1);
            EXPECT_EQ(std::exchange(alerts.alerts, {}).size(), 1u) << item;
            EXPECT_EQ(GetFocusItem(dialog), item);
            SetDlgItemText(dialog, item, good);
        }
        press(dialog, 1);
    }});
    push(kClickButton);
    EXPECT_EQ(FlowClick(kFirstBeatClick, kClickIsNote),
              (FLOWCLICK{.channel = 2, .duration = 50, .on = {0x90, 60, 127}, .off = {0x80, 60, 127}}));
    EXPECT_EQ(FlowClick(kFirstBeatClick, kClickIsMidiData).on[0], 0xB0);
    program.choose(command("undo"));
    EXPECT_EQ(CountoffBars, 2);
}

TEST_F(Transport, TheDialogsOfSyncAndRecordingKeepWhatTheyAreTold) {
    const StValue tap_staff(ExternalSyncTapStaff, ExternalSyncTapStaff);
    // In the dialog that listens, which a person then ends.
    const auto hear = [](EDLG dialog, std::initializer_list<MIDIPACKET> packets) {
        for (const MIDIPACKET& packet : packets) EnQM(kInputQueue, packet, false);
        SendDlgMessage(dialog, WM_TIMER, 1, 0);
        press(dialog, 2);
    };
    const auto controller = [](uint8_t number) { return MIDIPACKET::Message(0, kMidiController, number, 1); };
    const DialogScripts scripts({
        [](EDLG dialog) { SetDlgItemText(dialog, 28, "00:00:01.500"), press(dialog, 10), press(dialog, 1); },
        [](EDLG dialog) {
            press(dialog, 18), SetDlgItemText(dialog, 12, "0"), press(dialog, 3), press(dialog, 1);
        },
        [&](EDLG dialog) {
            hear(dialog, {MIDIPACKET::Message(3, kMidiClock, 0), controller(7)});
        },
        [](EDLG dialog) {
            press(dialog, 14);
            EXPECT_EQ(GetTamsorPopupString(dialog, 17), "7: Channel Volume");
            EXPECT_EQ(GetTamsorPopupString(dialog, 20), "Other");
            press(dialog, 1);
        },
        [&](EDLG dialog) {
            hear(dialog, {controller(7), controller(7), controller(1), controller(64), controller(3),
                          controller(11)});
        },
    });
    program.choose(command("RSOp"));
    EXPECT_EQ(gMovieStartInDocument, 1500);
    EXPECT_EQ(ExternalSyncTapStaff, kTapsByKey);
    EXPECT_TRUE(ClickOutputDialog(nullptr) && !MIDIclick && !needPLAYoff);
    EXPECT_EQ(FlowClick(kOtherBeatClick, kClickIsMidiData).on[1], 7);
    EXPECT_TRUE(InputFilterDialog(nullptr));
    EXPECT_THAT(theseMCNTLRS, testing::ElementsAre(7, 1, 64, 3));
    EXPECT_EQ(MINfilter.controllers, MidiInputFilter::kAllControllers);
    EXPECT_FALSE(MINfilter.notes);
}

}  // namespace
}  // namespace transport
