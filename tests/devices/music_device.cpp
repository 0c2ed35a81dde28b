// Instrument plug-ins and audio clips, with their sound fetched by the test.
#include <gmock/gmock.h>

#include "app/devices/host/audio_file.h"
#include "app/devices/host/music_device_host.h"
#include "devices/wave_file.h"
#include "support/sound_server.h"

namespace {

using platform::Instrument;
using support::peak_of;
using support::pitch_of;

uint32_t id_of(const std::string& name) {
    const auto& all = platform::installed_instruments();
    const auto found = std::ranges::find(all, name, &platform::InstalledInstrument::name);
    return found == all.end() ? 0 : found->id;
}

class MusicDevice : public testing::Test {
protected:
    std::vector<float> render(int frames) {
        std::vector<float> sound;
        for (; frames > 0; frames -= Instrument::kMostFrames) {
            zuLib::zuAudioBuffer buffer(std::min(frames, Instrument::kMostFrames), 2, kSoundRate);
            host.render(buffer, moment);
            moment += buffer.frames() * 1000.0 / kSoundRate;
            sound.insert(sound.end(), buffer[0].begin(), buffer[0].end());
        }
        return sound;
    }

    MusicDeviceHost host;
    double moment = 4294967296.0 - 50;  // the clock is about to wrap around
};

TEST_F(MusicDevice, AVirtualChannelReachesTheInstrumentOfItsBankOnTime) {
    host.Put(2, Instrument::start(id_of("MDA DX10"), kSoundRate));
    EXPECT_FALSE(host.MIDIEvent(31, kMidiNoteOn, 69, 100));
    EXPECT_FALSE(host.MIDIEvent(128, kMidiNoteOn, 69, 100));
    EXPECT_TRUE(host.MIDIEvent(35, kMidiNoteOn, 69, 100, uint32_t(int64_t(moment) + 100)));
    const std::vector<float> sound = render(kSoundRate / 2);
    const auto onset = std::ranges::find_if(sound, [](float sample) { return std::abs(sample) > 1e-5; });
    EXPECT_NEAR(double(onset - sound.begin()) * 1000 / kSoundRate, 100, 2);
    EXPECT_NEAR(pitch_of({onset, onset + 8000}), 440, 4);
    EXPECT_FALSE(host.MIDIEvent(kEveryChannel, kMidiController, 7, 127));  // the other banks are empty
    host.AllNotesOff();
    render(5 * kSoundRate);
    EXPECT_LT(peak_of(render(1000)), 1e-5);
}

TEST_F(MusicDevice, ASystemExclusiveMessageOfAnyLengthIsTakenOrRefused) {
    host.Put(0, Instrument::start(id_of("MDA DX10"), kSoundRate));
    const std::vector<uint8_t> message(8192, 0x11);
    for (int round = 0; round < 3; ++round) {
        int taken = 0;
        while (host.SysEx(5, message)) ++taken;
        EXPECT_EQ(taken, 4);
        render(100);
    }
    EXPECT_FALSE(host.SysEx(5, std::vector<uint8_t>(8193)));
    EXPECT_FALSE(host.SysEx(20, {message.data(), 5}));
}

TEST(Mixing, PanAndVolume) {
    struct Case {
        PanMode mode;
        float pan, volume, left, right;  // of a left channel of 1 and a right one of 0.5
    };
    constexpr Case kCases[] = {
        {PanMode::kBalance, 0, 1, 1, 0.5},          {PanMode::kBalance, 0.5, 1, 0.5, 0.5},
        {PanMode::kBalance, -0.5, 1, 1, 0.25},      {PanMode::kCrossFeed, 0.5, 1, 0.5, 1},
        {PanMode::kCrossFeed, -0.5, 1, 1.25, 0.25}, {PanMode::kSpread, 0.5, 1, 0.5, 0.75},
        {PanMode::kSpread, -0.5, 1, 1.5, 0.25},     {PanMode::kBalance, 0, 0.5, 0.125, 0.0625},
    };
    for (const Case& each : kCases) {
        zuLib::zuAudioBuffer buffer(1, 2, kSoundRate);
        buffer[0][0] = 1, buffer[1][0] = 0.5;
        PanBehavior pan;
        pan.SetPanMode(each.mode), pan.SetPan(each.pan);
        pan.ApplyPanToBuffer(buffer);
        VolumeBehavior volume;
        volume.SetVolume(each.volume);
        volume.ApplyVolumeToBuffer(buffer);
        EXPECT_EQ(std::pair(buffer[0][0], buffer[1][0]), std::pair(each.left, each.right))
            << int(each.mode) << ' ' << each.pan;
    }
}

TEST_F(MusicDevice, AnAudioClipBeginsAndEndsWithinABuffer) {
    std::vector<int16_t> ramp;  // each frame is its own number, in 1024ths
    for (int frame = 1; frame <= 2000; ++frame) ramp.push_back(int16_t(std::min(frame, 1023) * 32));
    const auto open = [&](const char* name, uint32_t rate) {
        auto file = ReadAudioFile(write_wave_file(testing::TempDir() + name, ramp, rate));
        while (!file->IsReady()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return file;
    };
    using Clip = AudioFileSchema::AudioFileClip;
    host.audio.SetClips({std::make_shared<Clip>(open("ramp.wav", kSoundRate), 1, 300, 1000)});
    EXPECT_EQ(peak_of(render(512)), 0);
    host.audio.Run(true);
    const std::vector<float> sound = render(3 * 512);
    for (const auto& [frame, expected] :
         {std::pair(299, 0.0), {300, 1.0}, {512, 213.0}, {1299, 1000.0}, {1300, 0.0}})
        EXPECT_EQ(sound[size_t(frame)] * 1024, expected) << frame;

    // One that was recorded at half the rate lasts twice as long; a mute one isn't heard, but goes on.
    const auto slow = std::make_shared<Clip>(open("slow.wav", kSoundRate / 2), 1, 0, 4000);
    host.audio.SetClips({slow});
    EXPECT_EQ(render(101)[100] * 1024, 51);
    slow->audible = false;
    EXPECT_EQ(peak_of(render(100)), 0);
    slow->audible = true;
    EXPECT_EQ(render(100)[99] * 1024, 151);
}

}  // namespace
