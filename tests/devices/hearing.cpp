// What the whole program lets a sound server hear.
#include <gmock/gmock.h>

#include <fstream>

#include "app/devices/sound/bundle.h"
#include "app/devices/sound/sound_font.h"
#include "app/shell/documents/document.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/audition.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/run/playback.h"
#include "platform/clock_thread.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/sound_server.h"

namespace {

using platform::command;
using support::Recording;

class Hearing : public testing::Test {
protected:
    void open_score() {
        Document::OpenDocument({}, kNewFromDefaultFile);
        program.choose(command("ToSE"));
    }
    double pitch_after(const std::string& keys, Recording& recording) {
        EXPECT_TRUE(recording.falls_silent());
        program.type(keys);
        return recording.next_pitch(120);
    }

    support::SoundServer server;
    platform::AlertRecorder alerts;
    support::Program program;
};

TEST_F(Hearing, TypedNotesSoundOnEitherInternalOutput) {
    Recording recording;
    open_score();
    EXPECT_NEAR(pitch_after("A", recording), 440, 5);

    // The flute has no overtones to speak of, and holds a note that is never ended.
    InstrumentRecords::StoreInstSettings(0, 17, TMX_PATCH(kProgramOnly, 73));
    program.choose(command("ISQt"));
    EXPECT_EQ(program.state_of(command("ISQt")), "checked");
    EXPECT_NEAR(pitch_after("C", recording), 523, 6);
    EXPECT_TRUE(recording.falls_silent());
    program.type("D");
    EXPECT_FALSE(recording.next_sound(1).samples.empty());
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
    EXPECT_NEAR(pitch_after("A", recording), 440, 5);
    EXPECT_TRUE(recording.falls_silent());
    ASSERT_TRUE(AllocInternalSound());
    EXPECT_TRUE(playback({.end = {1, 512}, .sendPatches = false}));
    FreeInternalSound();
    EXPECT_NEAR(recording.next_pitch(120), 440, 5);
    EXPECT_NEAR(pitch_after("C", recording), 523, 6);
}

TEST_F(Hearing, AServerThatDiesAndComesBackIsHeardAgain) {
    open_score();
    {
        Recording recording;
        EXPECT_NEAR(pitch_after("A", recording), 440, 5);
        program.type("B");
        server.kill();
    }
    program.type("A B A");
    server.start();
    Recording recording;
    for (int tries = 0; tries < 150 && recording.next_sound(1, 100).samples.empty(); ++tries)
        program.type("A");
    EXPECT_NEAR(pitch_after("A", recording), 440, 5);
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());
}

TEST_F(Hearing, ABrokenSoundFontGivesWayAndOnlyPlaybackSaysSo) {
    const FSSpec broken = program.home() / "broken.sf2";
    std::ofstream(broken) << "RIFF....sfbk";
    SaveSoundFontPrefAlias(broken);
    program.restart();
    Recording recording;
    open_score();
    EXPECT_NEAR(pitch_after("A", recording), 440, 5);
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());

    // A second user comes and goes; the first is still heard.
    for (int run = 0; run < 2; ++run) {
        EXPECT_TRUE(AllocInternalSound());
        FreeInternalSound();
    }
    EXPECT_EQ(alerts.alerts.size(), 1u);
    EXPECT_NEAR(pitch_after("A", recording), 440, 5);
}

TEST_F(Hearing, TheClickHasASoundOfItsOwn) {
    Recording recording;
    OpenInternalClickSound();
    Xmit(kSendAtOnce, MIDIPACKET::Message(kInternalClickChannel, kMidiNoteOn, 36, 127));
    Xmit(kSendAtOnce, MIDIPACKET::Message(kInternalClickChannel, kMidiNoteOn, 30, 127));  // one at a time
    EXPECT_NEAR(recording.next_pitch(40), 3600 / 4, 20);
    CloseInternalClickSound();
}

TEST_F(Hearing, AScaleComesBackFromTheRecogniser) {
    const Brightplay::WAVBOX hold;
    const auto& bundle = *hold.Initialize();
    void* recogniser = bundle.InitPitchRec(kSoundRate);
    ASSERT_EQ(bundle.SetPRecParameter(recogniser, wavbox::kRecogniserOn, true), wavbox::kDone);
    ASSERT_TRUE(AllocInternalSound());
    startMIDI(false);

    // Each note is held until something is heard, so that a busy machine only takes longer.
    const std::vector<int> scale{48, 60, 62, 64, 65, 67, 69, 71, 72, 84};
    std::vector<int> heard;
    Xmit(kSendAtOnce, MIDIPACKET::Message(0, kMidiProgram, 71));
    for (const int key : scale) {
        Xmit(kSendAtOnce, MIDIPACKET::Message(0, kMidiNoteOn, uint8_t(key), 90));
        for (const size_t before = heard.size(), end = platform::monotonic_ms() + 5000;
             heard.size() == before && size_t(platform::monotonic_ms()) < end;) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            uint32_t bits = 0;
            bundle.GetPRecMessage(recogniser, nullptr, &bits);
            const auto message = wavbox::Message::unpacked(bits);
            if (message.command == kMidiNoteOn && (heard.empty() || heard.back() != message.data1))
                heard.push_back(message.data1);
        }
        Xmit(kSendAtOnce, MIDIPACKET::Message(0, kMidiController, 120, 0));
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
