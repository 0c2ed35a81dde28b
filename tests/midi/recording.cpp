// A person plays on a MIDI keyboard and sees the notes written. The MIDI clock is set to the moment of each
// key, so that nobody waits; keys carry their places, since a busy machine would stamp them late.
#include <cmath>
#include <random>
#include <set>

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/typed_items.h"
#include "app/dialogs/messages.h"
#include "app/midi/recording/continuous_data.h"
#include "app/midi/recording/settings.h"
#include "app/midi/recording/status_dialog.h"
#include "app/midi/window/midi_window.h"
#include "app/mixer/transport/asks.h"
#include "app/mixer/transport/control_items.h"
#include "app/mixer/transport/controls.h"
#include "app/setup/parts/saving_parts.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/music_view.h"
#include "app/shell/playback_asks.h"
#include "app/tools/simple_entry/caret.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/run/playback.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/reports/find_cells.h"
#include "engine/reports/highlights.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/transcription/settings.h"
#include "engine/utility/scoped_value.h"
#include "midi_files.h"
#include "platform/clock_thread.h"
#include "platform/controls/form.h"
#include "platform/controls/table.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/windows.h"
#include "support/edit_checks.h"
#include "support/patient_clock.h"
#include "support/performance.h"

using namespace testing;

namespace {

class Ear : public MIDI_OUT_DEV {
public:
    Ear() : MIDI_OUT_DEV("", 1, 0) {}
    int clicks = 0;
    std::vector<int> keys;

private:
    bool TransmitPacketToOS(const MIDIPACKET& packet) override {
        const bool is_click = packet.status == (kMidiNoteOn | kDrumChannel);
        if (packet.starts_note()) is_click ? void(++clicks) : keys.push_back(packet.data1);
        return true;
    }
};

struct Played {
    double time;  // ODU from the first measure's start
    MIDIPACKET packet;
};

MIDIPACKET down(uint8_t key, uint8_t velocity = 64) {
    return MIDIPACKET::Message(0, kMidiNoteOn, key, velocity);
}
MIDIPACKET up(uint8_t key) { return MIDIPACKET::Message(0, kMidiNoteOff, key); }

class RecordingRoom : public MidiFiles {
protected:
    RecordingRoom() {
        SetInternalSpeakerPlayback(false);
        auto system = std::make_unique<MIDI_SYS>(kMidiPorts);
        system->AddOutput(std::unique_ptr<MIDI_OUT_DEV>(ear));
        keyboard = new MIDI_IN_DEV(*system, "", 2, 0);
        system->AddInput(std::unique_ptr<MIDI_IN_DEV>(keyboard));
        InstallMIDISystem(std::move(system));
        Document::OpenDocument({}, kNewFromDefaultFile);
        program.choose(command("PlCn"));
    }

    // Presses Record, plays, and ends with Ctrl+. at `end`.
    void record(std::vector<Played> music, double end) {
        std::ranges::stable_sort(music, {}, &Played::time);
        platform::Timer player([&, next = size_t(0)]() mutable {
            if (!GetPlaybackON()) return;
            if (!etimeMIDI(kMusicQueue).measure)
                return start_signal ? keyboard->ReceivePacket(*start_signal) : void();
            constexpr size_t kAtOnce = 200;  // the input queue holds no more than 500
            for (const size_t most = next + kAtOnce;
                 next < std::min(most, music.size()) && reach(music[next].time); ++next) {
                MIDIPACKET packet = music[next].packet;
                packet.virtChan = packet.status & 0x0F;
                packet.position = ODU(rounded(music[next].time)) + GetCountoffTimeODU();
                EnQM(kInputQueue, packet, true);
                if (after_key) after_key(next);
            }
            if (next == music.size() && reach(end))
                platform::robot::press_key('.', platform::kCommand | end_modifiers);
        });
        player.repeat(1);
        start();
    }
    static void write(const std::string& text) {
        {
            const StUndoOff off;
            support::Score(text, CurrOrvenaDocClass::CurrentOrvenaDocument);
            SaveRecordSpec_NonMultiTrackData(1, RecordTarget::kAllLayers);
        }
        NewUpdateMusicView(kUpdateNow);
        PlaybackControls_AdjustContent();
    }
    // Returns when the recording has ended.
    static void press_record() {
        platform::robot::click(*GetDlgItem(GetPlaybackControls()->GetEDLG(), transport::kRecordButton));
        platform::run_waiting();
    }
    std::function<void()> start = press_record;
    std::function<void(size_t)> after_key;
    std::optional<MIDIPACKET> start_signal;
    uint16_t end_modifiers = 0;

    const support::PatientClock clock;
    Ear* ear = new Ear;
    MIDI_IN_DEV* keyboard;

private:
    // Sets the clock to this moment, in steps, so that its thread can follow.
    static bool reach(double time) {
        constexpr double kStep = 40;  // ms
        const MidiLock lock;
        const double left = (time + GetCountoffTimeODU().value - etimeMIDI(kMusicQueue).position.value) *
                            PlayTiming.ODUtoRTU / kRatioOne;
        SetMIDITimer(timeMIDI(false) + int32_t(std::lround(std::min(left, kStep))));
        return left <= kStep;
    }
};

// Quarters and a beat of triplets, each up to 20 ms early or late, but the first.
std::vector<Played> lively_scale() {
    constexpr double kMs = 1024 * 96 / 60000.0;
    const struct {
        double time, length, off_by;
        uint8_t key;
    } kNotes[] = {{0, 1000, 0, 60},     {1024, 900, 20, 62},   {2048, 950, -20, 64},
                  {3072, 940, 12, 65},  {4096, 1000, -18, 67}, {5120, 330, 15, 69},
                  {5461, 330, -12, 71}, {5803, 330, 10, 69},   {6144, 1900, -20, 67}};
    std::vector<Played> music;
    uint8_t velocity = 50;
    for (const auto& [time, length, off_by, key] : kNotes) {
        music.push_back({time + off_by * kMs, down(key, velocity += 5)});
        music.push_back({time + off_by * kMs + length, up(key)});
    }
    return music;
}

// The document performs each key at its time, as long and as loud as it was played.
void expect_sounds(const std::vector<Played>& music) {
    constexpr double kTolerance = 5;  // ms
    std::vector<MIDIPACKET> heard = support::performed();
    std::erase_if(heard,
                  [](const MIDIPACKET& packet) { return !packet.starts_note() && !packet.ends_note(); });
    for (const auto& [time, packet] : music) {
        const double ms = time * 60000 / 96 / 1024;
        EXPECT_TRUE(std::ranges::any_of(
            heard,
            [&](const MIDIPACKET& sent) {
                return sent.data1 == packet.data1 && std::abs(sent.time - ms) <= kTolerance &&
                       (packet.starts_note() ? sent.data2 == packet.data2 : sent.ends_note());
            }))
            << int(packet.data1) << " at " << ms << " in " << support::notes_text();
    }
}

TEST_F(RecordingRoom, WhatIsPlayedToTheClickBecomesCleanNotation) {
    SetCurrentTool(TTID_SimpleEntry);
    const std::string before = support::records_of_all_parts();
    std::vector<Played> music = lively_scale();
    for (const double time : {-8000, -4096, -600})
        music.push_back({time, down(72)}), music.push_back({time + 300, up(72)});
    after_key = [&](size_t key) {
        if (key == 16) program.picture("recording");
    };
    record(music, 8300);
    EXPECT_THAT(this->music(), HasSubstr("treble: 4c4 4d4 4e4 4f4 | 4g4 3:2/8(8a4 8b4 8a4) 2g4"));
    EXPECT_GE(ear->clicks, 8);
    program.picture("recorded");

    const std::string recorded = this->music();
    for (const uint8_t key : {81, 83, 84}) {
        keyboard->ReceivePacket(down(key)), keyboard->ReceivePacket(up(key));
        platform::run_until([] { return PacketsInQueue(kInputQueue) == 0; });
    }
    EXPECT_EQ(this->music(), recorded) << "who plays on writes over nothing";

    expect_sounds(lively_scale());
    const std::string sounds = support::notes_text();
    program.choose(command("undo"));
    EXPECT_EQ(support::records_of_all_parts(), before);
    program.choose(command("redo"));
    EXPECT_EQ(support::notes_text(), sounds);
    for (const auto& alert : told.alerts) ADD_FAILURE() << alert.text;
}

TEST_F(RecordingRoom, TypingGoesOnBehindTheLastNote) {
    SetCurrentTool(TTID_SimpleEntry);
    const struct {
        const char* before;
        int length;
        const char* after;
        int measures;
    } kCases[] = {
        {"4/4 |\ntreble: 1c5 | 1c5", 1000, "treble: 4d4 8e5 8r 2r | 1c5", 2},
        {"4/4 |\ntreble: 1c5 | 1c5", 4000, "treble: 1d4 | 8e5 2..r", 2},
        {"4/4\ntreble: 1c5", 4000, "treble: 1d4 | 8e5", 2},
    };
    for (const auto& [before, length, after, measures] : kCases) {
        write(before);
        const std::string was = music();
        const int16_t count = CountMeasures();
        record({{0, down(62)}, {double(length), up(62)}}, 4050);
        EXPECT_EQ(CountMeasures(), count) << "nobody has typed";
        const std::string recorded = music();
        platform::robot::press_key('E');
        platform::run_waiting();
        EXPECT_THAT(music(), HasSubstr(after));
        EXPECT_EQ(CountMeasures(), measures);
        program.choose(command("undo"));
        EXPECT_EQ(music(), recorded);
        program.choose(command("undo"));
        EXPECT_EQ(music(), was);
        EXPECT_EQ(gSimpleEntryCursor.meas(), 1);
        EXPECT_EQ(gSimpleEntryCursor.odu(), 0);
    }
}

TEST_F(RecordingRoom, TheRecordedStaffIsSilentUntilTheEnd) {
    write("4/4 | |\ntreble: 4c5 4c5 4c5 4c5 | 1c5 | 1c5\nbass: 4e3 4e3 4e3 4e3 | 1e3 | 1e3");
    const std::string settings = support::performance_text();
    record({{4096, down(62)}, {5100, up(62)}}, 9000);
    EXPECT_THAT(ear->keys, Each(52));
    EXPECT_THAT(music(),
                HasSubstr("treble: 4c5 4c5 4c5 4c5 | 4d4 4r 2r | 1c5\nbass: 4e3 4e3 4e3 4e3 | 1e3 | 1e3"));
    EXPECT_THAT(support::notes_text(), AllOf(HasSubstr("c5 0-"), HasSubstr("e3 0-")));
    EXPECT_EQ(support::lost_by_edits(), "");
    program.choose(command("undo"));
    EXPECT_EQ(support::performance_text(), settings);
}

// A click ends the recording, wherever it falls, and does nothing else.
TEST_F(RecordingRoom, TheInstrumentListChoosesTheStaffAndRestsMeanwhile) {
    write("4/4 | |\ntreble: | |\nbass: | |");
    program.choose(command("InsL"));
    auto& list = *item_as<platform::TableControl>(EDLG(platform::window_of_kind(11)), 19);
    enum { kMute = 1, kRecords = 3, kVolume };
    const auto click = [&](int row, int column) {
        const platform::Rect place = list.place_of({row, column});
        platform::robot::click(list.form(), {place.left + 5, place.top + 5});
    };
    click(1, kRecords), click(0, kVolume), platform::robot::type(U"40");
    after_key = [&](size_t key) {
        if (key == 1) platform::robot::wheel(list.form(), {5, 5}, 1), click(0, kMute);
    };
    record({{0, down(48)}, {4000, up(48)}}, 4500);
    EXPECT_THAT(music(), HasSubstr("bass: 1c3"));
    EXPECT_EQ(list.cell_text({0, kMute}), "Not muted");
    program.choose(command("undo"));
    EXPECT_THAT(music(), Not(HasSubstr("c3")));
    EXPECT_EQ(list.cell_text({0, kVolume}), "40");  // was typed before, and is a step of its own
    program.choose(command("undo"));
    EXPECT_EQ(list.cell_text({0, kVolume}), "101");
}

// Where keys go that are played on two channels, by the settings that no dialog shows.
TEST_F(RecordingRoom, StoredSettingsDivideTheKeys) {
    const StValue split(SplitType, SplitType);
    const auto on_second_channel = [](MIDIPACKET packet) { return ++packet.status, packet; };
    const std::vector<Played> kKeys{
        {0, down(64)}, {4000, up(64)}, {0, on_second_channel(down(48))}, {4000, on_second_channel(up(48))}};
    struct Case {
        SPLIT_TYPE type;
        int16_t channel;
        const char* music;
    };
    for (const Case& one :
         {Case{kNoSplit, 0, "treble: 1c3+e4\nbass:"}, Case{kNoSplit, 2, "treble: 1c3\nbass:"},
          Case{kSplitAtKey, 0, "treble: 1e4\nbass: 1c3"},
          Case{kSplitByChannel, 0, "treble: 1c3\nbass: 1e4"}}) {
        write("4/4 |\ntreble: |\nbass: |");
        SplitType = one.type, FlowChannel = one.channel;
        for (const int16_t slot : {0, 1})
            if (one.type == kSplitByChannel) {
                gPlaySpecHandler.SetRecordVirtChannel(slot, 0, int16_t(1 - slot));
                gPlaySpecHandler.ToggleStaffRecord(slot, 0);
            }
        record(kKeys, 4500);
        EXPECT_THAT(music(), HasSubstr(one.music));
    }
    FlowChannel = 0;
}

// Where notes begin, by their times from the start and their keys.
std::multiset<std::pair<int32_t, int>> onsets(int16_t first_staff, int16_t last_staff) {
    std::multiset<std::pair<int32_t, int>> all;
    ODU start;
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure) {
        for (int16_t staff = first_staff; staff <= last_staff; ++staff) {
            TGRAF frame;
            frame.fetch_GHFRAME(staff, measure, 0);
            for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i)
                for (int n = 0; entry->is_note() && n < entry->numNotes; ++n)
                    if (!entry->notes[n].has(kTieEnd))
                        all.emplace((start + entry->elldur).value,
                                    EKeySig(staff, measure).ConvertNoteToMIDIKeyNumber(entry->notes[n], {}));
        }
        start += MSPEC(measure).GetMeasureDuration();
    }
    return all;
}

TEST_F(RecordingRoom, AWholePieceStandsWhereItsFileIsRead) {
    const platform::FilePath piece = kGameMusic / "chemistry_lab.mid";
    constexpr int kTrack = 2;
    std::vector<Played> keys;
    std::string csv = output_of("midicsv", piece);
    std::erase(csv, ',');
    std::istringstream lines(csv);
    double division = 1;
    int track, tick, a, b, c;
    for (std::string kind, rest; lines >> track >> tick >> kind && getline(lines, rest);) {
        std::istringstream(rest) >> a >> b >> c;
        if (kind == "Header") division = c;
        if (track == kTrack && kind.starts_with("Note_o"))
            keys.push_back({tick * 1024 / division,
                            kind == "Note_on_c" && c ? down(uint8_t(b), uint8_t(c)) : up(uint8_t(b))});
    }
    open(piece);
    const auto read = onsets(1, 1);
    Document::CloseAll();
    Document::OpenDocument({}, kNewFromDefaultFile);
    uDefTempo = {150, kQuarterNote};
    PlaybackControls_AdjustContent();
    after_key = [&](size_t key) {
        if (key == 900) program.picture("recording-behind-the-end");
    };
    record(keys, keys.back().time + 500);
    EXPECT_EQ(onsets(1, 1), read);
    EXPECT_EQ(read.size(), 564u);
    EXPECT_EQ(support::lost_by_edits(), "");
    EXPECT_EQ(CountMeasures(), 62);
}

TEST_F(RecordingRoom, HeldNotesGoOnBehindBarlinesAndPedalsAreRecordedWhereSettingsAskForThem) {
    const StValue status(gShowFlowtakeDialog, true);
    const StValue start(FlowStartSignal, kStartsWithTrigger);
    const StValue trigger(bTrig, FLOWMARKS{.status = kMidiNoteOn, .data1 = 30, .data2 = 1});
    start_signal = down(30);
    const StValue data(gFlowCDRecordState, gFlowCDRecordState);
    const auto controller = [](uint8_t number, uint8_t value) {
        return MIDIPACKET::Message(0, kMidiController, number, value);
    };
    const DialogScripts scripts({[](EDLG dialog) { press(dialog, 14), press(dialog, 13), press(dialog, 1); },
                                 [&](EDLG dialog) {
                                     EnQM(kInputQueue, controller(64, 1), false);
                                     SendDlgMessage(dialog, WM_TIMER, 1, 0);
                                     press(dialog, 1);
                                 }});
    EXPECT_TRUE(ContinuousDataDialog(nullptr));
    record({{-90, down(72)},  // 55 ms early
            {1000, up(72)},
            {2048, down(74)},
            {9216, up(74)},
            {10240, down(76)},
            {12288, down(77)},  // legato
            {12500, up(76)},
            {13312, up(77)},
            {5000, controller(64, 127)},
            {6000, controller(1, 9)},
            {7000, controller(64, 0)}},
           15000);
    EXPECT_THAT(music(), HasSubstr("treble: 4c5 4r 2d5~ | 1~d5~ | 4~d5 4r 2e5 | 4f5 4r 2r"));
    TMXLIST<MidiExprs> events;
    EXPECT_TRUE(MidiExprs::LoadAll(1, 2, events));
    ASSERT_EQ(events.count(), 2);
    EXPECT_NEAR(events[0].time, 5000 - 4096, 4);
    EXPECT_EQ(events[1].data2, 0);
}

TEST_F(RecordingRoom, MeasuresAreWrittenInTheOrderOfPlaying) {
    const auto quarters = [](std::initializer_list<int> keys) {
        std::vector<Played> music;
        for (const int key : keys) {
            const double time = double(music.size()) / 2 * 1024;
            music.push_back({time, down(uint8_t(key))}), music.push_back({time + 900, up(uint8_t(key))});
        }
        return music;
    };
    write("1/4 |: | :|\ntreble: 4c5 | 4r | 4r | 4c5");
    record(quarters({60, 62, 64, 65, 67, 69}), 6100);
    EXPECT_THAT(music(), HasSubstr("treble: 4c4 | 4f4 | 4g4 | 4a4"));

    write("4/4 |\ntreble: 1r | 1c5");
    SetPickup(kQuarterNote.value);
    end_modifiers = platform::kOption;
    record(quarters({60, 62, 64}), 3500);
    EXPECT_THAT(music(), HasSubstr("treble: 4c4 | 1c5"));
    EXPECT_EQ(support::notes_text(), "c4 1875-2424, c5 2500-4999");
}

TEST_F(RecordingRoom, ATappedBeatNeedsNoClick) {
    const StValue playing(FT_PLAYING, false), clicking(FT_CLICKING, false);
    const StValue tap(flowtap, FLOWMARKS{.status = kMidiNoteOn, .data1 = 36, .data2 = 1});
    std::vector<std::pair<int, MIDIPACKET>> events;  // by ms
    for (const int time : {1000, 1500, 2100, 2500, 3000})
        events.emplace_back(time, down(36)), events.emplace_back(time + 90, up(36));
    for (const auto& [time, key] : {std::pair(1010, 72), {1500, 74}, {1800, 76}, {2490, 77}, {3250, 79}})
        events.emplace_back(time, down(uint8_t(key))), events.emplace_back(time + 230, up(uint8_t(key)));
    std::ranges::stable_sort(events, {}, &std::pair<int, MIDIPACKET>::first);
    platform::Timer player([&, next = size_t(0)]() mutable {
        if (!GetPlaybackIsActive() || !IsMidiClockRunning() || next > events.size()) return;
        if (next == events.size()) return ++next, platform::robot::press_key('.', platform::kCommand);
        SetMIDITimer(events[next].first);
        keyboard->ReceivePacket(events[next++].second);
    });
    player.repeat(1);
    press_record();
    EXPECT_THAT(music(), HasSubstr("treble: 4c5 8d5 8e5 4r 4f5 | 8r 8g5 4r 2r"));
    EXPECT_EQ(ear->clicks, 0);
}

TEST_F(RecordingRoom, AnOutsideClockCanLead) {
    const StValue sync(FlowExternalSync, kOutsideClock);
    constexpr int kTicksOfQuarter = 24;
    keyboard->passesRealTime = true;
    platform::Timer player([&, tick = -1]() mutable {
        if (!GetPlaybackON() || tick > 10 * kTicksOfQuarter) return;
        if (++tick == 0) keyboard->ReceivePacket(MIDIPACKET::Message(kEveryChannel, kMidiStart, 0));
        keyboard->ReceivePacket(MIDIPACKET::Message(kEveryChannel, kMidiClock, 0));
        const auto key = uint8_t(60 + 2 * (tick / kTicksOfQuarter));
        if (tick % kTicksOfQuarter == 1 && key < 65) keyboard->ReceivePacket(down(key));
        if (tick % kTicksOfQuarter == 22 && key < 65) keyboard->ReceivePacket(up(key));
        if (tick == 10 * kTicksOfQuarter) platform::robot::press_key('.', platform::kCommand);
    });
    player.repeat(3);
    press_record();
    EXPECT_THAT(music(), HasSubstr("treble: 4c4 4d4 4e4 4r"));
}

TEST_F(RecordingRoom, TapsRecordTheirTempo) {
    gPlaySpecHandler.SetTapTempoStaffRecord(true);
    const DialogScripts scripts({[](EDLG dialog) { SetDlgItemBPMValue(dialog, 5, 9000), press(dialog, 1); }});
    // Between which moments each tap fell, however busy the machine is.
    struct Tap {
        int64_t from, to;
    };
    std::vector<Tap> taps;
    platform::Timer player([&] {
        const int64_t now = platform::monotonic_ms();
        if (!GetPlaybackIsActive() || (!taps.empty() && now < taps.back().to + 200)) return;
        if (taps.size() == 6) return player.stop(), platform::robot::press_key('.', platform::kCommand);
        keyboard->ReceivePacket(down(60)), keyboard->ReceivePacket(up(60));
        taps.push_back({now, platform::monotonic_ms()});
    });
    player.repeat(10);
    press_record();
    ASSERT_GE(TempoDef::Count(1), 3);
    for (int16_t beat = 0; beat < 3; ++beat) {
        constexpr double kMinute = 6'000'000, kRounding = 100;  // in hundredths of a beat
        const int32_t tempo = TIMESIG().RTURatioToBPMValue(TempoDef(1, beat).GetRatio(uSECS));
        const Tap &first = taps[size_t(beat)], &next = taps[size_t(beat) + 1];
        EXPECT_GE(tempo, kMinute / double(next.to - first.from + 1) - kRounding);
        EXPECT_LE(tempo, kMinute / double(next.from - first.to - 1) + kRounding);
    }
    const int16_t last = TempoDef::Count(2) ? 2 : 1;
    EXPECT_NEAR(
        TIMESIG().RTURatioToBPMValue(TempoDef(last, int16_t(TempoDef::Count(last) - 1)).GetRatio(uSECS)),
        9000, 1);
}

TEST_F(RecordingRoom, AToolsCellAStaffsOwnMetreAndAPartCanBeRecorded) {
    const std::vector<Played> kHalves{{0, down(60)}, {1000, up(60)}, {1024, down(62)}, {2000, up(62)}};
    write("2/4 |\ntreble: |\ntreble: |");
    KCPartSpec part;
    part.part = part.InitializeNewPart();
    part.nodes = {{{}, {2}}};
    ASSERT_TRUE(SaveLinkedPartSpecs({part}));
    FLOATS own;
    own.flags = kHasOwnMetre;
    own.SetTimeSig(TIMESIG::of(2, kQuarterNote * 3 / 2));
    own.Save(2, 1);
    STAFFSPEC staff(2);
    staff.staffOptions |= kStaffHasOwnMetre;
    staff.SaveStaffSpec(2);
    NewUpdateMusicView(kUpdateNow);
    const auto start_in = [](int16_t staff) {
        SetCurrentIMT(find_imt(staff, 1, nullptr));
        EngageFlowtake(false);
        platform::run_waiting();
    };
    start = [&] { start_in(2); };
    record(kHalves, 2100);
    EXPECT_THAT(music(), HasSubstr("treble:\ntreble: 4.c4 4.d4"));
    EXPECT_THAT(told.alerts, IsEmpty());

    SplitType = kSplitAtKey;
    start_in(1);
    SplitType = kNoSplit;
    ASSERT_THAT(told.alerts, SizeIs(1));
    EXPECT_THAT(told.alerts[0].text, HasSubstr("different time signatures"));

    GetCurrentMusicView()->SetCurrentOrvenaPart(part.part);
    record({{0, down(64)}, {2000, up(64)}}, 2100);
    GetCurrentMusicView()->SetCurrentOrvenaPart(0);
    EXPECT_THAT(music(), HasSubstr("treble:\ntreble: 2.e4"));
    EXPECT_EQ(support::lost_by_edits(), "");
}

TEST_F(RecordingRoom, TheMidiWindowPlaysItsStaffAlone) {
    write("4/4 |\ntreble: 1c5 | 1d5\nbass: 1e3 | 1f3");
    platform::Timer clock([] {
        const MidiLock lock;
        if (GetPlaybackON()) SetMIDITimer(timeMIDI(false) + 40);
    });
    clock.repeat(1);
    const DialogScripts scripts({[](EDLG window) {
        platform::run_waiting();
        SendDlgMessage(window, WM_COMMAND, command("MIpl"), kMenuCommand);
        press(window, 1);
    }});
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
    midi_window(2, 1, false);
    EXPECT_THAT(ear->keys, ElementsAre(52, 53));
    EXPECT_EQ(GetCurrentOrvenaDocumentDirtyFlag(), kDocumentClean);
}

TEST_F(RecordingRoom, AnythingCanBePlayed) {
    std::mt19937 random(7);
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    std::vector<Played> music;
    for (int i = 0; i < 2000; ++i) {
        MIDIPACKET packet =
            MIDIPACKET::Message(0, uint8_t(below(3) ? kMidiNoteOn + below(16) : 128 + below(128)),
                                uint8_t(below(128)), uint8_t(below(3) * below(64)));
        packet.length = uint8_t(below(3));
        music.push_back({double(below(20000)), packet});
    }
    constexpr int kNotesInMeasure = 10000;
    for (int i = 0; i < kNotesInMeasure; ++i)
        music.push_back(
            {20480 + i * 0.4, i % 2 ? up(uint8_t(40 + i / 2 % 40)) : down(uint8_t(40 + i / 2 % 40))});
    record(music, 24500);
    EXPECT_EQ(support::lost_by_edits(), "");
    EXPECT_THAT(this->music(), SizeIs(Gt(1000)));
    ASSERT_TRUE(open(save_as("noise.tqs")));
    program.picture("noise");
}

}  // namespace
