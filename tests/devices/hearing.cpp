// What the whole program lets a sound server hear.
#include <gmock/gmock.h>

#include <fstream>

#include "devices/hearing.h"

#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/devices/sound/bundle.h"
#include "app/devices/sound/sound_font.h"
#include "app/shell/current_tool.h"
#include "app/shell/documents/document.h"
#include "engine/containers/audio_buffer.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/audition.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/playback.h"
#include "platform/clock_thread.h"
#include "platform/event_loop.h"
#include "platform/windows/menus.h"

namespace {

using platform::command;
using support::Recording;

TEST_F(Hearing, TypedNotesSoundOnEitherInternalOutput) {
    Recording recording;
    open_score();
    EXPECT_EQ(key_after("A", recording), 69);

    // The flute has no overtones to speak of, and holds a note that is never ended.
    InstrumentRecords::StoreInstSettings(0, 17, TMX_PATCH(kProgramOnly, 73));
    program.choose(command("ISQt"));
    EXPECT_EQ(program.state_of(command("ISQt")), "checked");
    EXPECT_EQ(key_after("C", recording), 72);
    EXPECT_TRUE(sounds(recording, [&] { program.type("D"); }));
    UOrvenaMidiPlayer::DestroyInstance();
    EXPECT_TRUE(recording.falls_silent());

    for (const platform::Command silencer : {command("SClP"), command("ISPo")}) {
        program.choose(silencer);
        program.type("E");
        EXPECT_THAT(recording.next_sound(1, 150).samples, testing::IsEmpty()) << silencer;
        program.choose(command("SClP"));
    }
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());
}

TEST_F(Hearing, WhatWasTypedIsPlayedAndTypingGoesOn) {
    Recording recording;
    open_score();
    EXPECT_EQ(key_after("A", recording), 69);
    ASSERT_TRUE(sounds(recording, [] {
        ASSERT_TRUE(AllocInternalSound());
        EXPECT_TRUE(playback({.end = {1, 512}, .sendPatches = false}));
        FreeInternalSound();
    }));
    EXPECT_EQ(recording.next_key(120), 69);
    EXPECT_EQ(key_after("C", recording), 72);
}

TEST_F(Hearing, AMidiKeyboardIsHeardWithEveryTool) {
    auto system = std::make_unique<MIDI_SYS>(kMidiPorts);
    auto* keyboard = new MIDI_IN_DEV(*system, "", 2, 0);
    system->AddInput(std::unique_ptr<MIDI_IN_DEV>(keyboard));
    InstallMIDISystem(std::move(system));
    Recording recording;
    open_score();
    for (const TMXTOOLID tool : {TTID_Selection, TTID_SimpleEntry, TTID_Selection}) {
        SetCurrentTool(tool);
        platform::run_until(OrvenaMidiPlayerIsInitialized);
        EXPECT_TRUE(
            sounds(recording, [&] { keyboard->ReceivePacket(MIDIPACKET::Message(0, kMidiNoteOn, 69, 90)); }));
        EXPECT_EQ(recording.next_key(120), 69);
        keyboard->ReceivePacket(MIDIPACKET::Message(0, kMidiNoteOff, 69, 0));
    }
}

TEST_F(Hearing, AServerThatDiesAndComesBackIsHeardAgain) {
    open_score();
    {
        Recording recording;
        EXPECT_EQ(key_after("A", recording), 69);
        program.type("B");
        server.kill();
    }
    program.type("A B A");
    server.start();
    Recording recording;
    for (int tries = 0; tries < 150 && recording.next_sound(1, 100).samples.empty(); ++tries)
        program.type("A");
    EXPECT_EQ(key_after("A", recording), 69);
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());
}

TEST_F(Hearing, ABrokenSoundFontGivesWayAndOnlyPlaybackSaysSo) {
    const FSSpec broken = program.home() / "broken.sf2";
    std::ofstream(broken) << "RIFF....sfbk";
    SaveSoundFontPrefAlias(broken);
    program.restart();
    Recording recording;
    open_score();
    EXPECT_EQ(key_after("A", recording), 69);
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());

    // A second user comes and goes; the first is still heard.
    for (int run = 0; run < 2; ++run) {
        EXPECT_TRUE(AllocInternalSound());
        FreeInternalSound();
    }
    EXPECT_EQ(alerts.alerts.size(), 1u);
    EXPECT_EQ(key_after("A", recording), 69);
}

TEST_F(Hearing, TheClickHasASoundOfItsOwn) {
    Recording recording;
    OpenInternalClickSound();
    EXPECT_TRUE(sounds(recording, [] {
        Xmit(kSendAtOnce, MIDIPACKET::Message(kInternalClickChannel, kMidiNoteOff, 36, 0));
        Xmit(kSendAtOnce, MIDIPACKET::Message(kInternalClickChannel, kMidiNoteOn, 36, 127));
        Xmit(kSendAtOnce, MIDIPACKET::Message(kInternalClickChannel, kMidiNoteOn, 30, 127));  // one at a time
    }));
    EXPECT_EQ(recording.next_key(40), 81);
    CloseInternalClickSound();
}

// Made beforehand: to the recogniser a sound with breaks is another sound.
std::vector<float> clarinet_playing(const std::vector<int>& keys,
                                    const Brightplay::WAVBOX::Functions& bundle) {
    wavbox::CustomOutput output;
    void* synth =
        bundle.InitSoftSynthCustom(SoundFontSelect::DefaultSoundFont().c_str(), kSoundRate, &output);
    const auto send = [&](wavbox::Message message) {
        bundle.SendSoftSynthMessage(synth, 1, message.packed());
    };
    std::vector<float> sound;
    send({0, kMidiProgram, 71});
    for (const int key : keys) {
        send({0, kMidiNoteOn, uint8_t(key), 90});
        zuLib::zuAudioBuffer note(kSoundRate / 5, 2, kSoundRate);
        output.source->render(note, 1);
        sound.insert(sound.end(), note[0].begin(), note[0].end());
        send({0, kMidiController, 120, 0});
    }
    bundle.FreeSoftSynth(synth);
    return sound;
}

TEST_F(Hearing, AScaleComesBackFromTheRecogniser) {
    const Brightplay::WAVBOX hold;
    const auto& bundle = *hold.Initialize();
    void* recogniser = bundle.InitPitchRec(kSoundRate);
    ASSERT_EQ(bundle.SetPRecParameter(recogniser, wavbox::kRecogniserOn, true), wavbox::kDone);

    const std::vector<int> scale{48, 60, 62, 64, 65, 67, 69, 71, 72, 84};
    server.play(clarinet_playing(scale, bundle));
    std::vector<int> heard;
    for (const int64_t end = platform::monotonic_ms() + 60000;
         heard.size() < scale.size() && platform::monotonic_ms() < end;) {
        uint32_t bits = 0;
        if (bundle.GetPRecMessage(recogniser, nullptr, &bits) != wavbox::kDone)
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        const auto message = wavbox::Message::unpacked(bits);
        if (message.command == kMidiNoteOn && (heard.empty() || heard.back() != message.data1))
            heard.push_back(message.data1);
    }
    EXPECT_EQ(heard, scale);
    bundle.FreePitchRec(recogniser);
}

TEST(WithoutSound, NotesAreEnteredAndNoSoundFontIsLoaded) {
    const platform::AlertRecorder alerts;
    support::Program program;
    Document::OpenDocument({}, kNewFromDefaultFile);
    program.choose(command("ToSE"));
    program.type("A B");
    program.choose(command("NtOf"));
    EXPECT_TRUE(OrvenaMidiPlayerIsInitialized());
    EXPECT_FALSE(AllocInternalSound());
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());
}

}  // namespace
