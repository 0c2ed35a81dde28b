#include "app/devices/midi/midi_system.h"

#include <gmock/gmock.h>

#include <chrono>
#include <cstdio>
#include <thread>

#include "app/devices/midi/system_choice.h"
#include "app/devices/midi/thru.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/preferences.h"
#include "engine/playback/midi/audition.h"
#include "engine/playback/midi/lock.h"
#include "engine/score/pitch/transposition.h"
#include "engine/score/staves/staff.h"
#include "engine/store/undo/edits.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/score_text.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Lines = std::vector<std::string>;

MIDIPACKET note(int16_t channel, uint8_t key, int32_t time = kMidiNow) {
    return MIDIPACKET::Message(channel, kMidiNoteOn, key, 64, time);
}

MIDIPACKET system_message(uint8_t status, uint8_t data1 = 0, uint8_t data2 = 0) {
    return MIDIPACKET::Message(kEveryChannel, status, data1, data2);
}

class ListeningOutput : public MIDI_OUT_DEV {
public:
    ListeningOutput(int32_t id, int16_t base) : MIDI_OUT_DEV("", id, base) {}

    // Status and first byte of notes and system messages, as in "94 60"; they are forgotten.
    Lines take() {
        const MidiLock lock;
        return std::exchange(heard_, {});
    }
    int32_t last_time = 0;

private:
    bool TransmitPacketToOS(const MIDIPACKET& packet) override {
        if (packet.command() > kMidiNoteOn && packet.is_channel_message()) return true;
        char line[16];
        std::snprintf(line, sizeof line, "%02X %d", packet.status, packet.data1);
        heard_.push_back(line);
        last_time = timeMIDI(false);
        return true;
    }
    Lines heard_;
};

// Outputs for the channels from 0 and from 16, one that only takes the clock, and a keyboard from 32.
class MidiSystem : public testing::Test {
protected:
    MidiSystem() {
        SetInternalSpeakerPlayback(false);
        auto system = std::make_unique<MIDI_SYS>(kMidiPorts);
        for (ListeningOutput* output : {first, second, clocked})
            system->AddOutput(std::unique_ptr<MIDI_OUT_DEV>(output));
        keyboard = new MIDI_IN_DEV(*system, "", 4, 32);
        system->AddInput(std::unique_ptr<MIDI_IN_DEV>(keyboard));
        clocked->passesRealTime = keyboard->passesRealTime = keyboard->passesTimeCode = true;
        InstallMIDISystem(std::move(system));
        allocMIDI(kMusicQueue, 64);
        allocMIDI(kInputQueue, 64);
    }

    support::Program program;
    ListeningOutput* first = new ListeningOutput(1, 0);
    ListeningOutput* second = new ListeningOutput(2, 16);
    ListeningOutput* clocked = new ListeningOutput(3, kUnmappedDevice);
    MIDI_IN_DEV* keyboard;
};

TEST_F(MidiSystem, PacketsFindTheirDevicesAndAStopEndsWhatSounds) {
    for (const MIDIPACKET& packet :
         {note(20, 60), note(20, 60), note(20, 60), note(40, 61), system_message(kMidiClock),
          MIDIPACKET::Message(20, kMidiNoteOn, 60, 0), system_message(kMidiQuarterFrame)})
        EXPECT_TRUE(Xmit(kSendAtOnce, packet));
    EXPECT_THAT(first->take(), IsEmpty());
    EXPECT_THAT(second->take(), ElementsAre("94 60", "94 60", "94 60", "94 60"));
    EXPECT_THAT(clocked->take(), ElementsAre("F8 0"));

    Xmit(kSendAtOnce, note(kEveryChannel, 70));
    EXPECT_EQ(first->take().size(), 16u);
    second->take();
    killMIDI(false);
    killMIDI(false);
    EXPECT_EQ(first->take().size(), 16u);
    EXPECT_THAT(second->take(), testing::AllOf(testing::SizeIs(18), testing::Contains("84 60").Times(2)));

    int16_t channel;
    DeviceChannel place;
    EXPECT_TRUE(GetFirstDeviceIDForVirtChan(20, place));
    EXPECT_EQ(place, (DeviceChannel{kMidiPorts, 2, 4}));
    EXPECT_TRUE(GetVirtualChannel(channel, place) && channel == 20);
    EXPECT_TRUE(GetVirtualChannel(channel, {kSoftSynth, 2, 3}) && channel == 35);
    EXPECT_FALSE(GetVirtualChannel(channel, {kSoftSynth, 8, 0}));
    EXPECT_FALSE(GetVirtualChannel(channel, {kMidiPorts, 3, 0}));
    EXPECT_FALSE(VirtChanMapsToDeviceID(20, 1, channel));
}

TEST_F(MidiSystem, TheClockThreadSendsWhatIsDueAndFollowsMarkers) {
    MIDIPACKET marker, tempo;
    marker.set_kind(MIDIPACKET::kMeasureMarker);
    marker.MakeMeasureMarker(300, 512);
    tempo.status = kMidiMeta, tempo.time = 20, tempo.position = 5000;
    tempo.set_data_word(MIDIPACKET::kTempoMeta);
    tempo.set_extra_value(2 << 16);
    SetMidiThruType(kThruOff);  // else the key struck below is heard too, at a moment of its own
    ASSERT_TRUE(startMIDI(true));
    for (const MIDIPACKET& packet : {marker, tempo, note(0, 60, 20), note(0, 62, 60)})
        Xmit(kMusicQueue, packet);
    ASSERT_TRUE(XmitEmpty(true));
    EXPECT_THAT(first->take(), ElementsAre("90 60", "90 62"));
    EXPECT_GE(first->last_time, 60);

    const int32_t before = timeMIDI(false);
    const MidiPlace place = etimeMIDI(kMusicQueue);
    EXPECT_EQ(place.measure, 300);
    EXPECT_EQ(place.markerOffset, 512);
    EXPECT_GE(place.position, 5000 + 2 * (before - 20));
    EXPECT_LE(place.position, 5000 + 2 * (timeMIDI(false) - 20));
    keyboard->ReceivePacket(note(0, 60));
    MIDIPACKET received;
    ASSERT_TRUE(Rcv(received));
    EXPECT_EQ(received.position, 5000 + 2 * (received.time - 20));

    // A new start drops what waits, but leaves no note hanging.
    Xmit(kMusicQueue, note(0, 64, 100000));
    Xmit(kMusicQueue, MIDIPACKET::Message(0, kMidiNoteOff, 62, 0, 100000));
    startMIDI(true);
    EXPECT_THAT(first->take(), ElementsAre("80 62"));

    SetMidiFeeder([] { Xmit(kMusicQueue, note(0, 65)); });
    while (first->take().empty()) std::this_thread::yield();
    SetMidiFeeder(nullptr);
}

TEST_F(MidiSystem, ThruLosesNothingOfABurst) {
    SetMidiThruType(kThruOnFixedChannel);
    {
        const MidiLock clock_thread_waits;
        for (uint8_t key = 0; key < 100; ++key) keyboard->ReceivePacket(note(0, key));
    }
    ASSERT_TRUE(XmitEmpty(true));
    EXPECT_EQ(first->take().size(), 100u);
}

TEST_F(MidiSystem, InputIsStampedAndEchoedAsThruSays) {
    const support::Score score("4/4 C\ntreble: 1c5");
    SetMidiEchoTableVirtChannel(34, 17);
    SetFixedEchoVirtChannel(19);
    SetSmartMidiThruVirtChannel(1, 0, kEveryChannel);
    gMidiInLatency = 7;
    const std::tuple<MIDI_THRU_TYPE, Lines, Lines> kCases[] = {
        {kSmartThru, {"90 60"}, {}}, {kThruByTable, {}, {"91 60"}}, {kThruOnFixedChannel, {}, {"93 60"}}};
    for (const auto& [type, on_first, on_second] : kCases) {
        SetMidiThruType(type);
        keyboard->ReceivePacket(MIDIPACKET::Message(0, kMidiNoteOn | 2, 60, 64));
        keyboard->ReceivePacket(system_message(kMidiActiveSensing));
        ASSERT_TRUE(XmitEmpty(true));
        EXPECT_EQ(first->take(), on_first);
        EXPECT_EQ(second->take(), on_second);
        MIDIPACKET received;
        EXPECT_TRUE(Rcv(received) && received.virtChan == 34 && received.time == -7);
        EXPECT_FALSE(Rcv(received));
    }

    // Held keys end where they sound, also those of a keyboard that is gone.
    SetFixedEchoVirtChannel(20);
    keyboard->ReceivePacket(MIDIPACKET::Message(0, kMidiNoteOff | 2, 60));
    keyboard->ReceivePacket(note(0, 62));
    SetFixedEchoVirtChannel(21);
    gMIDISystem->ReleaseKeysOf(*keyboard);
    ASSERT_TRUE(XmitEmpty(true));
    EXPECT_THAT(second->take(), ElementsAre("83 60", "94 62", "84 62"));

    program.choose(platform::command("MIDt"));
    EXPECT_THAT(second->take(), ElementsAre("81 60"));
    program.restart([] { SaveProgramOptions(); });
    EXPECT_EQ(program.state_of(platform::command("MIDt")), "enabled");
    EXPECT_EQ(GetMidiEchoTableVirtChannel(34), 17);
}

TEST_F(MidiSystem, EnteredNotesSoundAsTheirStaffDoes) {
    Document::OpenDocument({}, kNewFromDefaultFile);
    program.choose(platform::command("ToSE"));
    {
        const StUndoOff off;
        InstrumentRecords::StoreInstSettings(0, 18, {});
        STAFFSPEC clarinet(1);
        clarinet.transposition = STAFF_TRANSPOSITION::by_chromatic(1, 0);
        clarinet.SaveStaffSpec(1);
    }
    program.type("A");
    EXPECT_TRUE(XmitEmpty(true));
    EXPECT_THAT(second->take(), ElementsAre("92 67", "82 67"));

    // A note doesn't wait for the end of the one before, and none is left on.
    UOrvenaMidiPlayer& player = UOrvenaMidiPlayer::GetInstance();
    {
        const MidiLock both_at_once;
        player.ArpegMidiNotes(18, std::vector<MIDI_NOTE>{{60, 64}, {64, 64}});
        player.PlayMidiNote(18, 72, 64);
    }
    DeQXmit();
    UOrvenaMidiPlayer::DestroyInstance();
    const Lines heard = second->take();
    ASSERT_GE(heard.size(), 2u);
    EXPECT_THAT(std::span(heard).first(2), ElementsAre("92 60", "92 72"));
    EXPECT_THAT(heard, testing::IsSupersetOf({"82 60", "82 72"}));
}

TEST_F(MidiSystem, TheMusicWaitsForAnOutsideClock) {
    syncMIDI(kSyncToClock);
    startMIDI(true);
    Xmit(kMusicQueue, note(0, 60, 0));
    Xmit(kMusicQueue, note(0, 62, 1024));
    keyboard->ReceivePacket(system_message(kMidiStart));
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_THAT(first->take(), IsEmpty());
    for (int tick = 0; tick <= 24; ++tick) keyboard->ReceivePacket(system_message(kMidiClock));
    EXPECT_TRUE(XmitEmpty(true));
    EXPECT_THAT(first->take(), ElementsAre("90 60", "90 62"));
}

TEST(OutsideClock, FollowsClockAndTimeCode) {
    OutsideClock clock;
    clock.mode = kSyncToClock;
    clock.Hear(system_message(kMidiSongPosition, 8, 0), 0);
    clock.Hear(system_message(kMidiContinue), 0);
    for (const int32_t now : {100, 120, 140, 160}) clock.Hear(system_message(kMidiClock), now);
    EXPECT_EQ(clock.TimeAt(170), 2048 + 128 + 21);
    clock.Hear(system_message(kMidiClock), 161);  // the one before was held up
    EXPECT_LT(clock.TimeAt(181), 2048 + 5 * 1024 / 24);

    clock.mode = kSyncToTimeCode;
    for (const uint8_t piece : {0x05, 0x10, 0x22, 0x30, 0x41, 0x50, 0x60})
        clock.Hear(system_message(kMidiQuarterFrame, piece), 0);
    EXPECT_EQ(clock.TimeAt(0), 0);
    clock.Hear(system_message(kMidiQuarterFrame, 0x72), 0);  // 25 frames a second
    EXPECT_EQ(clock.TimeAt(0), 62200);
}

TEST(OutsideClock, TapsCountInAndThenGiveTheTempo) {
    const auto staff_before = std::exchange(ExternalSyncTapStaff, kTapsByKey);
    allocMIDI(kInputQueue, 16);
    OutsideClock clock;
    clock.mode = kSyncToTaps;
    EXPECT_TRUE(clock.Hear(note(0, 61), 0).is_input);
    for (const int32_t now : {0, 500, 1000, 1500}) EXPECT_FALSE(clock.Hear(note(0, 60), now).is_input);
    EXPECT_TRUE(clock.IsAwaited());
    clock.Hear(note(0, 62), 2000);
    EXPECT_EQ(clock.TimeAt(2250), 512);
    EXPECT_EQ(clock.TimeAt(9000), 2047);
    for (const int32_t now : {3200, 3200, 900000}) clock.Hear(note(0, 60), now);

    MIDIPACKET start;
    EXPECT_TRUE(Rcv(start) && start.data1 == 0x7F);
    std::vector<std::pair<int, int>> tempos;  // ODU, microseconds
    for (MIDIPACKET tempo; Rcv(tempo);)
        tempos.emplace_back(tempo.time, tempo.extra[0] << 16 | tempo.extra[1] << 8 | tempo.extra[2]);
    EXPECT_THAT(tempos,
                ElementsAre(std::pair(0, 600000), std::pair(2048, 120000), std::pair(3072, 0xFFFFFF)));
    freeMIDI(kInputQueue);
    ExternalSyncTapStaff = staff_before;
}

}  // namespace
