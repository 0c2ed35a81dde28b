// How soon and how evenly the program is heard by a sound server of its own, and what sound and silence cost.
#include <fluidsynth.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <memory>
#include <stdexcept>

#include "app/devices/sound/bundle.h"
#include "app/devices/sound/sound_font.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "engine/containers/audio_buffer.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/queues.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/bench.h"
#include "support/sound_server.h"

namespace {

using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

void wait_in_event_loop(int ms) {
    bool over = false;
    platform::Timer timer([&] { over = true; });
    timer.once(ms);
    platform::run_until([&] { return over; });
}

double key_to_sound(support::Recording& recording) {
    recording.falls_silent();
    const auto pressed = Clock::now();
    platform::robot::press_key('A');
    platform::run_waiting();
    const support::Recording::Sound sound = recording.next_sound(1);
    if (sound.samples.empty()) throw std::logic_error("The note was not heard.");
    return Milliseconds(sound.arrived - pressed).count();
}

// The ms by which the worst of some even beats misses its place.
double unevenness(support::Recording& recording) {
    constexpr int kBeats = 16, kBeatMs = 203, kWoodBlock = 76;
    constexpr double kFramesOfMs = support::kRecordingRate / 1000.0;
    recording.falls_silent();
    for (int32_t beat = 0, start = timeMIDI(false) + 100; beat < kBeats; ++beat)
        Xmit(kMusicQueue,
             MIDIPACKET::Message(kDrumChannel, kMidiNoteOn, kWoodBlock, 100, start + beat * kBeatMs));
    const std::vector<float> sound = recording.next_sound(kBeats * kBeatMs).samples;
    if (sound.empty()) throw std::logic_error("The beats were not heard.");
    const auto loud = [half = support::peak_of(sound) / 2](float sample) { return std::abs(sample) > half; };
    std::vector<double> misses;
    for (int beat = 0; beat < kBeats; ++beat) {
        const auto from = sound.begin() + std::max(int((beat - 0.2) * kBeatMs * kFramesOfMs), 0);
        misses.push_back(double(std::find_if(from, sound.end(), loud) - sound.begin()) / kFramesOfMs -
                         beat * kBeatMs);
    }
    return (std::ranges::max(misses) - std::ranges::min(misses)) / 2;
}

double processor_ms_of_idle_second() {
    const std::clock_t before = std::clock();
    wait_in_event_loop(1000);
    return double(std::clock() - before) * 1000 / CLOCKS_PER_SEC;
}

void listen_to_the_program() {
    const support::SoundServer server;
    InitApp();
    Document::OpenDocument({}, kNewFromDefaultFile);
    wait_in_event_loop(1000);
    {
        support::Recording recording;
        bench::report("key to recorded sound, the first", key_to_sound(recording), 60);
        bench::report("key to recorded sound, the next", key_to_sound(recording), 60);
        wait_in_event_loop(5000);
        bench::report("key to recorded sound, after a rest", key_to_sound(recording), 60);
        bench::report("beats off their place", unevenness(recording), 2);
    }
    wait_in_event_loop(5000);
    bench::report("processor time of an idle second", processor_ms_of_idle_second(), 10);
    ExitApp();
}

// Forty strings, held for a tenth of a second.
void compare_rendering() {
    constexpr int kVoices = 40, kStrings = 48, kBlock = 256, kBlocks = 17;
    const std::string font = SoundFontSelect::DefaultSoundFont();
    const auto buffer = std::make_shared<zuLib::zuAudioBuffer>(kBlock, 2, kSoundRate);

    static const Brightplay::WAVBOX hold;
    const auto& bundle = *hold.Initialize();
    wavbox::CustomOutput output;
    void* ours = bundle.InitSoftSynthCustom(font.c_str(), kSoundRate, &output);

    fluid_settings_t* settings = new_fluid_settings();
    fluid_settings_setint(settings, "synth.midi-channels", kVirtualChannels);
    fluid_synth_t* bare = new_fluid_synth(settings);
    fluid_synth_sfload(bare, font.c_str(), true);

    for (uint8_t voice = 0; voice < kVoices; ++voice) {
        const uint8_t key = 40 + voice;
        bundle.SendSoftSynthMessage(ours, 1, wavbox::Message{0, kMidiProgram, kStrings}.packed());
        bundle.SendSoftSynthMessage(ours, 1, wavbox::Message{0, kMidiNoteOn, key, 90}.packed());
        fluid_synth_program_change(bare, 0, kStrings);
        fluid_synth_noteon(bare, 0, key, 90);
    }
    bench::compare(
        "rendering forty voices",
        [=] {
            for (int block = 0; block < kBlocks; ++block) output.source->render(*buffer, 1);
        },
        [=] {
            for (int block = 0; block < kBlocks; ++block)
                fluid_synth_write_float(bare, kBlock, (*buffer)[0].data(), 0, 1, (*buffer)[1].data(), 0, 1);
        },
        1.2);
}

BENCHES {
    listen_to_the_program();
    compare_rendering();
}

}  // namespace
