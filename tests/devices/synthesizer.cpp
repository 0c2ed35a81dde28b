// The bundle's synthesizer, with its sound fetched by the test.
#include <gmock/gmock.h>

#include "app/devices/sound/bundle.h"
#include "app/devices/sound/soft_synth.h"
#include "app/devices/sound/sound_font.h"
#include "engine/containers/audio_buffer.h"
#include "engine/utility/files/file_object.h"
#include "support/sound_server.h"
#include "wavbox/frame_clock.h"

namespace {

using support::peak_of;
using testing::HasSubstr;
using Messages = std::vector<wavbox::Message>;
using Samples = std::vector<float>;

constexpr uint8_t kOff = 0x80, kOn = 0x90, kControl = 0xB0, kProgram = 0xC0;

class Synthesizer : public testing::Test {
protected:
    ~Synthesizer() override { bundle.FreeSoftSynth(synth); }

    void send(const Messages& messages, int after_ms = 0) {
        for (const wavbox::Message message : messages)
            EXPECT_EQ(
                bundle.SendSoftSynthMessage(synth, uint32_t(int64_t(moment) + after_ms), message.packed()),
                wavbox::kDone);
    }
    Samples render(int ms) {
        zuLib::zuAudioBuffer buffer(ms * kSoundRate / 1000 / 64 * 64, 2, kSoundRate);
        output.source->render(buffer, moment);
        moment += buffer.frames() * 1000.0 / kSoundRate;
        return {buffer[0].begin(), buffer[0].end()};
    }
    // Of a key after these messages, on their channel.
    Samples sound_of(const Messages& messages, uint8_t key) {
        const uint8_t channel = messages.back().channel;
        send(messages);
        send({{channel, kOn, key, 64}});
        const Samples sound = render(100);
        send({{channel, kControl, 120, 0}});
        render(1500);
        return sound;
    }
    static bool alike(const Samples& a, Samples b) {
        for (size_t at = 0; at < a.size(); ++at) b[at] -= a[at];
        return peak_of(b) < peak_of(a) / 4;
    }

    const Brightplay::WAVBOX hold;
    const Brightplay::WAVBOX::Functions& bundle = *hold.Initialize();
    wavbox::CustomOutput output;
    void* synth =
        bundle.InitSoftSynthCustom(SoundFontSelect::DefaultSoundFont().c_str(), kSoundRate, &output);
    double moment = 4294967296.0 - 50;  // the clock is about to wrap around
};

TEST_F(Synthesizer, ANoteSoundsAtItsTimeAndIsWellHeard) {
    bundle.SetSoftSynthParameter(synth, wavbox::kSynthVolume, SoftSynthSettings().volume);
    send({{127, kOn, 69, 64}}, 100);
    const Samples sound = render(400);
    const auto onset = std::ranges::find_if(sound, [](float sample) { return std::abs(sample) > 1e-5; });
    EXPECT_NEAR(double(onset - sound.begin()) * 1000 / kSoundRate, 104, 4);  // the piano is a little slow
    EXPECT_NEAR(support::pitch_of({onset, onset + 8000}), 440, 4);
    EXPECT_GT(20 * std::log10(peak_of(sound)), -24);
}

TEST_F(Synthesizer, AnOrchestraStaysUnderFullScale) {
    for (uint8_t voice = 0; voice < 60; ++voice)
        send({{voice, kProgram, uint8_t(40 + voice % 24)},
              {voice, kControl, 7, 127},
              {voice, kOn, uint8_t(36 + voice), 127}});
    EXPECT_THAT(peak_of(render(500)), testing::AllOf(testing::Gt(0.5), testing::Lt(1)));
}

TEST_F(Synthesizer, BanksChooseBetweenDrumsAndMelody) {
    const Samples piano = sound_of({{0, kProgram, 0}}, 38), drum = sound_of({{9, kProgram, 0}}, 38);
    ASSERT_FALSE(alike(piano, drum));
    const std::pair<Messages, const Samples&> kCases[] = {
        {{{41, kControl, 7, 100}}, drum},
        {{{1, kControl, 0, 120}, {1, kControl, 32, 0}, {1, kProgram, 0}}, drum},
        {{{1, kProgram, 0}}, piano},
        {{{25, kControl, 0, 121}, {25, kControl, 32, 0}, {25, kProgram, 0}}, piano},
        {{{2, kControl, 0, 121}, {2, kControl, 32, 77}, {2, kProgram, 0}}, piano},  // a bank that it lacks
        {{{57, kProgram, 99}}, drum},
    };
    for (const auto& [messages, sound] : kCases)
        EXPECT_TRUE(alike(sound, sound_of(messages, 38))) << int(messages[0].channel);
}

TEST_F(Synthesizer, TheMasterReverbHasALevelAndARoom) {
    const auto tail = [&](uint8_t room, uint8_t level) {
        send({{0, kControl, 99, 0},
              {0, kControl, 98, 4},
              {0, kControl, 6, 0},
              {0, kControl, 38, room},
              {0, kControl, 12, level}});
        send({{20, kOn, 60, 100}});
        send({{20, kControl, 120, 0}}, 100);
        render(600);
        return peak_of(render(2000));
    };
    const float dry = tail(4, 0), small_room = tail(0, 127), hall = tail(4, 127);
    EXPECT_GT(hall, 2 * dry);
    EXPECT_GT(hall, 2 * small_room);
}

TEST_F(Synthesizer, AFileThatIsNoWholeSoundFontChangesNothing) {
    const FSSpec cut = platform::temporary_folder() / "cut.sf2";
    std::filesystem::copy_file(SoundFontSelect::DefaultSoundFont(), cut);
    std::filesystem::resize_file(cut, 100000);
    for (const FSSpec& path : {cut, platform::temporary_folder(), FSSpec("/no/such.sf2")}) {
        EXPECT_EQ(bundle.InitSoftSynth(path.c_str(), kSoundRate), nullptr);
        EXPECT_EQ(bundle.LoadSoftSynthBank(synth, 0, path.c_str()), wavbox::kUnreadableSoundFont);
    }
    send({{0, kOn, 60, 64}});
    EXPECT_GT(peak_of(render(100)), 0.01);

    // A good one takes its place while a note sounds.
    EXPECT_EQ(bundle.LoadSoftSynthBank(synth, 0, SoundFontSelect::DefaultSoundFont().c_str()), wavbox::kDone);
    EXPECT_GT(peak_of(sound_of({{0, kOff, 60, 0}}, 62)), 0.01);
    EXPECT_EQ(bundle.LoadSoftSynthBank(synth, wavbox::kEverySlot, nullptr), wavbox::kDone);
    EXPECT_LT(peak_of(sound_of({{0, kProgram, 0}}, 62)), 0.001);
}

TEST(FrameClock, KeepsFramesEvenThroughBurstsAndFollowsABreak) {
    wavbox::FrameClock clock(1000);
    for (int block = 0; block < 300; ++block) {
        const double lateness = block % 3 == 0 ? 8 : block % 3 == 1 ? 3 : 0;
        const double moment = clock.advance(5, 1000 + 5 * block + lateness);
        if (block > 2) {
            ASSERT_NEAR(moment, 1000 + 5 * block, 0.01);
        }
    }
    double lag = 0;
    for (int block = 300; block < 450; ++block) lag = 1100 + 5 * block - clock.advance(5, 1100 + 5 * block);
    EXPECT_NEAR(lag, 0, 0.01);
}

TEST(PatchNames, ListTheSoundFontsBanksAndAFailedFileIsNotKept) {
    const FSSpec font = platform::temporary_folder() / "Flutes & Co.sf2";
    std::filesystem::create_symlink(SoundFontSelect::DefaultSoundFont(), font);
    SoundFontSelect::SetSoundFontFileRep(font);
    SOFTSYNTH_DEV device;
    ORVENAFILE file;
    platform::refuse_file_step = [](platform::FileStep step, const FSSpec&) {
        return step == platform::FileStep::kWrite ? std::make_error_code(std::errc::no_space_on_device)
                                                  : std::error_code();
    };
    EXPECT_NE(device.GetMidnamNameDoc(file), 0);
    platform::refuse_file_step = {};
    ASSERT_EQ(device.GetMidnamNameDoc(file), 0);
    SoundFontSelect::SetToDefaultSoundFont();

    std::string text;
    platform::read_file(file.GetFullPath(), text);
    EXPECT_THAT(text, HasSubstr("\t\t\t<PatchBank Name=\"Flutes &amp; Co\" >\r\t\t\t\t<PatchNameList>\r"
                                "\t\t\t\t\t<Patch Number=\"1\" Name =\""));
    EXPECT_THAT(text, HasSubstr("Co : Bank 128\" >\r\t\t\t\t<MIDICommands>\r"
                                "\t\t\t\t\t<ControlChange Control=\"0\" Value=\"120\" />\r"
                                "\t\t\t\t\t<ControlChange Control=\"32\" Value=\"0\" />\r"));
    EXPECT_THAT(text, testing::Not(HasSubstr("N/A")));
    EXPECT_THAT(text, testing::EndsWith("\t</MasterDeviceNames>\r</MIDINameDocument>\r"));
}

}  // namespace
