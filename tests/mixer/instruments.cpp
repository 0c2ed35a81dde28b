// The instrument list as a person uses it, heard through the MIDI system and its clock.
#include <gmock/gmock.h>

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/mixer/instruments/instrument_list.h"
#include "app/mixer/instruments/list_cells.h"
#include "app/mixer/instruments/list_typing.h"
#include "app/mixer/instruments/list_window.h"
#include "app/mixer/views/meter_view.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "app/shell/playback_asks.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "platform/windows/look.h"
#include "platform/windows/menus.h"
#include "platform/windows/windows.h"
#include "support/patient_clock.h"
#include "support/program.h"
#include "support/score_text.h"

namespace {

using platform::command;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// What sounds, by virtual channels.
class ChannelEar : public MIDI_OUT_DEV {
public:
    ChannelEar() : MIDI_OUT_DEV("", 1, 0) {}

    std::vector<int> sounding() {
        const MidiLock lock;
        std::vector<int> channels;
        for (const auto& [channel, notes] : notes_)
            if (notes) channels.push_back(channel);
        return channels;
    }
    std::map<int, int> volumes, programs;
    int notes = 0, latest = 0;  // how many there were, and how late the worst of them came in ms

private:
    bool TransmitPacketToOS(const MIDIPACKET& packet) override {
        const int channel = packet.virtChan + 1;
        notes_[channel] += packet.starts_note() - packet.ends_note();
        notes += packet.starts_note();
        if (packet.starts_note()) latest = std::max(latest, timeMIDI(false) - packet.time);
        if (packet.command() == kMidiController && packet.data1 == kVolumeController)
            volumes[channel] = packet.data2;
        if (packet.command() == kMidiProgram) programs[channel] = packet.data1;
        return true;
    }
    std::map<int, int> notes_;
};

class InstrumentList : public testing::Test {
protected:
    InstrumentList() {
        SetInternalSpeakerPlayback(false);
        auto system = std::make_unique<MIDI_SYS>(kMidiPorts);
        system->AddOutput(std::unique_ptr<MIDI_OUT_DEV>(ear));
        InstallMIDISystem(std::move(system));
        Document::OpenDocument({}, kNewFromDefaultFile);
        write(240);
        program.choose(command("InsL"));
    }

    void write(int16_t tempo, const std::string& text =
                                  "4/4 | |\ntreble: 1c5 | 1c5 | 1c5\n"
                                  "treble: 1e5 | 1e5 | 1e5\nbass: 1c3 | 1c3 | 1c3") {
        const StUndoOff off;
        support::Score(text, CurrOrvenaDocClass::CurrentOrvenaDocument);
        uDefTempo = {tempo, kQuarterNote};
        PackGlobals();
        NewUpdateMusicView(kUpdateNow);
    }

    static platform::TableControl& table() {
        return *item_as<platform::TableControl>(EDLG(platform::window_of_kind(11)), 19);
    }

    // Columns as they stand in the view of staves.
    enum { kName, kMute, kSolo, kRecord, kVolume, kPan, kInstrument, kChannel, kBank, kProgram, kSound };
    static std::string text(int row, int column) { return table().cell_text({row, column}); }
    static std::string row_text(int row) {
        std::string all;
        for (int column = kVolume; column <= kSound; ++column)
            all += (column > kVolume ? " " : "") + text(row, column);
        return all;
    }
    static void click(int row, int column) {
        const platform::Rect place = table().place_of({row, column});
        platform::robot::click(table().form(),
                               {(place.left + place.right) / 2, (place.top + place.bottom) / 2});
    }
    void type_in(int row, int column, std::u32string_view typed) {
        click(row, column);
        platform::robot::type(typed);
        program.press(platform::kReturnKey);
    }
    void choose(int row, int column, platform::Command item) {
        click(row, column);
        platform::robot::choose_command(item);
        platform::run_waiting();
    }

    const support::PatientClock clock;
    support::Program program;
    platform::AlertRecorder alerts;
    ChannelEar* ear = new ChannelEar;
};

TEST_F(InstrumentList, EachStaffGetsItsOwnInstrumentAndUndoTakesBackOneChangeAtATime) {
    const std::string horn_before = row_text(1), drums_before = row_text(2);
    std::vector<std::string> proposed;
    const auto dialog_with = [&](const char* name, const char* channel, const char* program) {
        return [=, &proposed](EDLG dialog) {
            proposed.push_back(GetDlgItemText(dialog, 8));
            SetDlgItemText(dialog, 6, name), SetDlgItemText(dialog, 8, channel);
            SetDlgItemText(dialog, 16, program), press(dialog, 1);
            press(dialog, 2);  // if it is still there
        };
    };
    const DialogScripts scripts({dialog_with("Horn", "3", "61"), dialog_with("horn", "4", "1"),
                                 dialog_with("Tuba", "129", "59"), dialog_with("", "4", "59"),
                                 dialog_with("Drums", "10", "41")});
    choose(1, kInstrument, command("NewI"));
    EXPECT_EQ(row_text(1), "101 64 Horn 3 – 61 French Horn");
    EXPECT_THAT(alerts.alerts, IsEmpty());
    for (int refused = 0; refused < 3; ++refused) choose(2, kInstrument, command("NewI"));
    EXPECT_EQ(std::exchange(alerts.alerts, {}).size(), 3u);
    EXPECT_EQ(INSTRUMENTLIST().GetNumInstruments(), 4);
    EXPECT_EQ(row_text(2), drums_before);
    choose(2, kInstrument, command("NewI"));
    EXPECT_EQ(row_text(2), "101 64 Drums 10 – 41 Brush Kit");
    EXPECT_THAT(proposed, ElementsAre("4", "4", "4", "4", "4")) << "what no instrument has";

    click(1, kVolume), platform::robot::type(U"40");
    program.press(platform::kTabKey), program.press(platform::kTabKey);  // past the pan to the channel
    platform::robot::type(U"5"), program.press(platform::kReturnKey), choose(1, kSound, 74);
    EXPECT_EQ(row_text(1), "101 64 Horn 5 – 74 Flute");
    for (const char* shown : {"101 64 Horn 5 – 61 French Horn", "40 64 Horn 3 – 61 French Horn",
                              "101 64 Horn 3 – 61 French Horn"}) {
        program.choose(command("undo"));
        EXPECT_EQ(row_text(1), shown);
    }
    program.choose(command("undo")), program.choose(command("undo"));
    EXPECT_EQ(row_text(1), horn_before);
    EXPECT_EQ(row_text(2), drums_before);
    EXPECT_EQ(INSTRUMENTLIST().GetNumInstruments(), 3);
    EXPECT_EQ(program.state_of(command("undo")), "dim");
}

TEST_F(InstrumentList, ChangesAreHeardAtOnceWhileTheMusicPlays) {
    write(20);  // it lasts longer than all steps on a busy machine, and the last of them ends it
    for (int16_t slot = 0; slot < 3; ++slot) {
        const StUndoOff off;
        gPlaySpecHandler.SetStaffInstNum(slot, AddInstrument(std::string(1, char('A' + slot)), slot, {}));
    }
    EXPECT_EQ(text(2, kChannel), "3");
    program.choose(command("PlCn"));
    const std::vector<std::pair<std::function<void()>, std::function<bool()>>> steps{
        {[] {},
         [&] {
             return ear->sounding() == std::vector{1, 2, 3};
         }},
        {[] { click(0, kMute); },
         [&] {
             return ear->sounding() == std::vector{2, 3};
         }},
        {[] { click(2, kSolo); }, [&] { return ear->sounding() == std::vector{3}; }},
        {[] { click(2, kSound), platform::robot::choose_command(74); },
         [&] { return ear->programs[3] == 73; }},
        {[] {
             click(2, kVolume), platform::robot::type(U"40"),
                 platform::robot::press_key(platform::kReturnKey);
         },
         [&] { return ear->volumes[3] == 40; }},
        {[] { click(1, kInstrument), click(1, kBank), platform::robot::press_key(platform::kSpaceKey); },
         [] { return !GetPlaybackIsActive(); }},
    };
    size_t step = 0;
    platform::Timer person([&] {
        if (step < steps.size() && steps[step].second() && ++step < steps.size()) steps[step].first();
    });
    person.repeat(2);
    program.press(platform::kSpaceKey);
    platform::run_waiting();
    EXPECT_GE(step, steps.size() - 1);
    EXPECT_THAT(ear->sounding(), IsEmpty());
    EXPECT_EQ(text(0, kMute), "Muted");
    EXPECT_TRUE(IsDlgItemEnabled(EDLG(platform::window_of_kind(11)), 13));  // the reverb
    EXPECT_EQ(row_text(2), "40 64 C 3 – 74 Flute");
    EXPECT_EQ(program.state_of(command("undo")), "enabled");
}

// Menus and drags run loops of their own, and the music goes on below them.
TEST_F(InstrumentList, AnOpenMenuAndAHeldFaderKeepNoNoteBack) {
    constexpr int kStaves = 30, kMeasures = 8, kNotes = 4;
    std::string text = "4/4", notes;
    for (int measure = 1; measure <= kMeasures; ++measure) {
        if (measure > 1) text += " |", notes += " | ";
        notes += "4c5 4d5 4e5 4f5";
    }
    for (int staff = 0; staff < kStaves; ++staff) text += "\ntreble: " + notes;
    write(240, text);
    for (int16_t slot = kChannelsOfDevice; slot < kStaves; ++slot)
        gPlaySpecHandler.SetInstVirtChannel(gPlaySpecHandler.GetStaffInstNum(slot), slot % kChannelsOfDevice);
    GetInstrumentListWindow()->show_more_columns();
    program.choose(command("PlCn"));

    constexpr int kFader = 12;
    const auto fader = [] { return table().view_in({0, kFader}); };
    const std::vector<std::pair<int, std::function<void()>>> acts{
        {2, [] { click(0, kSound); }},
        {4, platform::robot::close_menu},
        {5,
         [&] {
             platform::robot::press(*fader(), {fader()->width() * 0.75, fader()->height() / 2});
         }},
        {7, [&] {
             platform::robot::release(*fader(), {0, 0});
         }}};
    platform::Timer person([&, next = size_t(0)]() mutable {
        if (next < acts.size() && GetPlaybackIsActive() && etimeMIDI(kMusicQueue).measure >= acts[next].first)
            acts[next++].second();
    });
    person.repeat(5);
    program.press(platform::kSpaceKey);
    platform::run_waiting();
    EXPECT_EQ(ear->notes, kStaves * kMeasures * kNotes);
    EXPECT_LT(ear->latest, 1500);  // a menu is open for 2 s
}

TEST_F(InstrumentList, MetersMoveWithWhatTheirStavesPlay) {
    gPlaySpecHandler.SetStaffMute(1, true);
    MeterView loud(0, gPlaySpecHandler.GetStaffInstNum(0)), muted(1, gPlaySpecHandler.GetStaffInstNum(1));
    // Of its length that is filled.
    const auto share = [](MeterView& meter) {
        const platform::Image picture = meter.picture();
        int filled = 0;
        for (int x = 0; x < picture.width(); ++x)
            filled += picture.dot(x, picture.height() / 2) == platform::look().accent;
        return double(filled) / picture.width();
    };
    double loudest = 0;
    platform::Timer watch([&] {
        loudest = std::max(loudest, share(loud));
        EXPECT_EQ(share(muted), 0);
    });
    watch.repeat(60);
    program.choose(command("PlCn"));
    program.press(platform::kSpaceKey);
    platform::run_waiting();
    EXPECT_GT(loudest, 0.2);
    EXPECT_EQ(share(loud), 0);
}

TEST_F(InstrumentList, WrongNumbersKeepTheirFieldAndStoreNothing) {
    const std::string before = row_text(0);
    for (const auto& [column, typed, good] :
         {std::tuple{kChannel, U"129", U"1"}, {kProgram, U"0", U"1"}, {kPan, U"128", U"64"}}) {
        type_in(0, column, typed);
        EXPECT_EQ(std::exchange(alerts.alerts, {}).size(), 1u);
        EXPECT_EQ(table().typing(), (platform::Cell{0, column}));
        platform::robot::click(*GetCurrentMusicView(), {300, 250});  // doesn't help
        platform::run_waiting();
        EXPECT_EQ(std::exchange(alerts.alerts, {}).size(), 1u);
        platform::robot::type(U"x"), platform::robot::type(good);  // there is no letter in a number
        program.press(platform::kReturnKey);
        EXPECT_EQ(table().typing(), std::nullopt);
        EXPECT_EQ(row_text(0), before);
    }
    EXPECT_EQ(program.state_of(command("undo")), "dim");
    program.type("C");  // the keys are the score's again
    EXPECT_EQ(program.state_of(command("undo")), "enabled");
}

TEST_F(InstrumentList, StavesOpenToTheirLayersAndTheListFollowsTheScore) {
    EXPECT_EQ(table().cell_text({3, 0}), "");
    table().set_open(0, true);
    gPlaySpecHandler.SetStaffMute(0, true, 1);
    gPlaySpecHandler.SetStaffInstNum(0, AddInstrument("Second", 7, {kProgramOnly, 40}), 1);
    EXPECT_EQ(text(0, kMute), "Partly muted");
    EXPECT_EQ(row_text(0), "… … Mixed … … … …");
    EXPECT_EQ(text(4, kName), "Layer 2");
    EXPECT_EQ(row_text(4), "101 64 Second 8 – 41 Violin");
    program.picture("instrument-list");
    platform::set_dark(true);
    program.picture("instrument-list-dark");
    platform::set_dark(false);
    program.choose(command("undo"));
    EXPECT_EQ(text(4, kChannel), "1");  // it is still open

    Document::OpenDocument({}, kNewFromDefaultFile);
    platform::run_waiting();
    EXPECT_EQ(text(0, kMute), "Not muted");
    EXPECT_EQ(text(1, kName), "");
    Document::CloseAll();
    platform::run_waiting();
    EXPECT_EQ(text(0, kName), "");
}

TEST_F(InstrumentList, OneStaffRecordsOrOneLayer) {
    constexpr int kSecondLayer = 4, kChords = 7;  // of the third staff
    table().set_open(2, true);
    const auto press = [](int row) { click(row, kRecord), platform::run_waiting(); };
    const auto records = [](int row) { return text(row, kRecord); };
    press(1);
    EXPECT_EQ(records(0) + ", " + records(1), "Not recorded, Recorded");
    press(kSecondLayer), press(kChords);
    EXPECT_EQ(records(1) + ", " + records(2), "Not recorded, Partly recorded");
    EXPECT_EQ(records(kSecondLayer) + records(kChords), "Recorded");
    EXPECT_EQ(program.state_of(command("undo")), "dim");

    const EDLG list(platform::window_of_kind(11));
    for (int pane = 0; pane < 2; ++pane) program.press(platform::kF6Key);  // behind the main palette
    EXPECT_EQ(GetFocusItem(list), 19);
    for (int row = kChords; row > kSecondLayer; --row) program.press(platform::kUpKey);
    program.press(platform::kReturnKey);
    EXPECT_EQ(records(2) + records(kSecondLayer), "Not recordedNot recorded");
}

TEST_F(InstrumentList, TheReverbStaysWithinItsBounds) {
    const EDLG list(platform::window_of_kind(11));
    for (const auto& [typed, kept] : {std::pair{U"200", "127"}, {U"-5", "0"}, {U"30", "30"}}) {
        platform::robot::click(*GetDlgItem(list, 15));
        platform::run_waiting();
        platform::robot::type(typed);
        program.press(platform::kReturnKey);
        EXPECT_EQ(GetDlgItemText(list, 15), kept);
    }
    SetTamsorPopupByIndex(list, 13, 4);
    SendDlgMessage(list, WM_COMMAND, 13, 0);
    EXPECT_EQ(gPlaySpecHandler.GetGlobalRevType(), 3);
    program.choose(command("undo")), program.choose(command("undo"));
    EXPECT_EQ(GetDlgItemText(list, 13), "Large Room");
    EXPECT_EQ(GetDlgItemText(list, 15), "0");
}

// No command leads to this view.
TEST_F(InstrumentList, InstrumentsShowWhatPlaysThroughThem) {
    const int16_t flute = AddInstrument("a flute", 3, {kProgramOnly, 73}),
                  oboe = AddInstrument("An Oboe", 4, {});
    gPlaySpecHandler.SetStaffInstNum(1, flute), gPlaySpecHandler.SetStaffInstNum(2, flute, 0);
    UInstrumentListWindow& window = *GetInstrumentListWindow();
    window.SwitchView(UInstrumentListWindow::kInstruments);
    table().set_open(0, true);
    const auto uses = [](int row) { return text(row, 0) + ":" + text(row, 5); };
    EXPECT_THAT(uses(0), testing::MatchesRegex("a flute:.*2.*"));
    EXPECT_THAT(uses(5), testing::MatchesRegex(":.*3.* .layer 1."));
    EXPECT_EQ(uses(1), "An Oboe:No staff");
    EXPECT_EQ(text(0, 4), "Flute");

    type_in(1, 0, U"A FLUTE");
    EXPECT_EQ(alerts.alerts.size(), 1u);
    platform::robot::type(U"A bassoon"), program.press(platform::kReturnKey);
    EXPECT_EQ(text(0, 0), "A bassoon");
    DeleteInstrument(flute);
    EXPECT_EQ(gPlaySpecHandler.GetStaffInstNum(1), kNoPlayValue);
    EXPECT_EQ(gPlaySpecHandler.GetStaffInstNum(2, 0), kNoPlayValue);
    program.choose(command("undo"));
    EXPECT_EQ(gPlaySpecHandler.GetStaffInstNum(1), flute);
    EXPECT_GE(INSTRUMENTLIST().InstNumToIndex(oboe), 0);
}

// A document from elsewhere can have one.
TEST_F(InstrumentList, AnAudioTrackHasItsVolumeInDecibels) {
    INSTUSED track;
    track.staff = 9;
    track.SetIUTrackType(kAudioTrack);
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
    AppendIU(kStudioStaves, 0, track);
    GetInstrumentListWindow()->InitData();
    const int row = gPlaySpecHandler.CountSlots() - 1;
    for (const auto& [typed, shown, is_refused] : {std::tuple{U"-6", "-6", false},
                                                   {U"6.029", "6.02", false},
                                                   {U"6.03", "6.02", true},
                                                   {U"-i", "-inf", false},
                                                   {U"1", "1", false},
                                                   {U"-150", "-inf", false}}) {
        type_in(row, kVolume, typed);
        EXPECT_EQ(std::exchange(alerts.alerts, {}).size(), size_t(is_refused));
        if (is_refused) program.press(platform::kEscapeKey);
        EXPECT_EQ(text(row, kVolume), shown);
    }
    EXPECT_EQ(text(row, kInstrument) + text(row, kSound), "");

    const MixLevel fader{kVolumeController, int16_t(row)};
    for (const auto& [place, shown, words] : {std::tuple{215, "6.02", "6.02 dB"},
                                              {152, "0", "0 dB"},
                                              {1, "-87.3", "-87.3 dB"},
                                              {0, "-inf", "-∞ dB"}}) {
        fader.set_value(place);
        EXPECT_EQ(text(row, kVolume), shown);
        EXPECT_EQ(fader.value(), place);
        EXPECT_EQ(fader.words_for(place), words);
    }
}

}  // namespace
