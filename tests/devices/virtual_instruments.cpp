// A document that sounds through instrument plug-ins, in the whole program.
#include "app/devices/host/virtual_instruments.h"

#include <atomic>
#include <thread>

#include "app/devices/host/audio_file.h"
#include "devices/hearing.h"
#include "devices/wave_file.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/run/playback.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/score/performance/bank_presets.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/files/file_dialogs.h"
#include "platform/robot.h"
#include "support/support.h"

namespace {

uint32_t id_of(const std::string& name) {
    const auto& all = platform::installed_instruments();
    const auto found = std::ranges::find(all, name, &platform::InstalledInstrument::name);
    return found == all.end() ? 0 : found->id;
}

constexpr float kOctaveHigher = 0.65f;  // of DX10's control

class VirtualInstruments : public Hearing {
protected:
    VirtualInstruments() { RegisterVirtualInstrumentHost(std::make_unique<VirtualInstrumentHost>()); }
    VirtualInstrumentHost& host() { return *GetRegisteredVirtualInstrumentHost(); }

    // All staves play on this virtual channel.
    void open_score_on(int16_t channel) {
        open_score();
        InstrumentRecords::StoreInstSettings(0, channel, TMX_PATCH(kProgramOnly, 0));
    }
    platform::Control& setting_of(int bank, const std::string& control) {
        const auto& form = static_cast<platform::Form&>(host().editor(bank)->window().content());
        int16_t item = 2;
        while (form.item(item)->text() != control) item += 3;
        return *form.item(item + 1);
    }
};

TEST_F(VirtualInstruments, WhatAPersonSetsIsKeptInTheDocument) {
    support::Recording recording;
    open_score_on(35);
    EXPECT_FALSE(host().SetTargetUnit(3, 12345));
    EXPECT_EQ(key_after("A", recording), 69);  // by the internal sound

    ASSERT_TRUE(host().SetTargetUnit(3, id_of("MDA DX10")));
    EXPECT_TRUE(CanPopEditWindowByVirtualChannel(35));
    EXPECT_EQ(GetVirtualInstrumentNameForVirtualChannel(35), "MDA DX10");
    EXPECT_TRUE(host().SetOfflineRender(2, true));
    EXPECT_FALSE(host().SetOfflineRender(3, true));  // it can't tell the difference
    host().ShowBankEditWindow(3, InstrumentEditor::kControls);
    Document& document = *GetCurrentDocument();
    document.SetModified(false);
    const auto drag_octave = [&](float from, float to) {
        const platform::Control& octave = setting_of(3, "Octave");
        const platform::Rect bounds = octave.bounds();
        const auto at = [&](float part) {
            return platform::Point{std::lerp(bounds.left, bounds.right, part),
                                   (bounds.top + bounds.bottom) / 2};
        };
        platform::robot::drag(octave.form(), at(from), at(to));
        platform::run_waiting();
        return octave.value();
    };
    const int higher = drag_octave(0.5f, kOctaveHigher);
    EXPECT_TRUE(document.IsModified());
    host().editor(3)->window().content().picture().save(support::picture_path("instrument-controls"));
    Edit edit(1);
    SaveBankPreset(8, "of another plug-in");
    edit.end();
    EXPECT_LT(drag_octave(kOctaveHigher, 0.2f), higher);
    TamsorUndo();
    EXPECT_EQ(setting_of(3, "Octave").value(), higher);
    host().CloseAllVirtualInstrumentEditWindows();
    EXPECT_EQ(key_after("A", recording), 81);
}

TEST_F(VirtualInstruments, ADocumentOpensWithTheSoundItWasSavedWith) {
    open_score_on(35);
    ASSERT_TRUE(host().SetTargetUnit(3, id_of("MDA DX10")));
    SetUseReverb(true);
    platform::Instrument& instrument = *host().device().instrument(2);
    const auto& controls = instrument.controls();
    instrument.edit(std::ranges::find(controls, "Octave", &platform::InstrumentControl::name)->port,
                    kOctaveHigher);
    platform::run_waiting();
    const std::string preset = LoadBankPreset(3);
    ASSERT_EQ(platform::Instrument::of_state(preset), id_of("MDA DX10"));

    // The same for one that isn't installed, and for a preset of another system.
    std::string missing = preset;
    for (size_t at; (at = missing.find("DX10")) != missing.npos;) missing.replace(at, 4, "DX99");
    SaveBankPreset(1, missing);
    SaveBankPreset(2, "<?xml version=\"1.0\"?><plist/>");
    const FSSpec path = program.home() / "score.tqs";
    platform::replace_file_dialogs(
        [path](const platform::FileQuestion&) { return platform::FileAnswer{{path}}; });
    ASSERT_TRUE(GetCurrentDocument()->SaveToFile(kSaveAs));
    open_score();
    EXPECT_EQ(host().GetBankInfo(3).plug_in, 0u);

    Document::OpenDocument(ORVENAFILE(path), kOpenFile);
    program.choose(platform::command("ToSE"));
    EXPECT_EQ(host().GetPreset(3), preset);
    EXPECT_TRUE(host().device().uses_reverb);
    support::Recording recording;
    EXPECT_EQ(key_after("A", recording), 81);  // the room answers
    // The banks that stay empty keep their presets, and the internal sound plays them.
    EXPECT_EQ(host().GetBankInfo(1).plug_in, 0u);
    EXPECT_EQ(LoadBankPreset(1), missing);
    EXPECT_EQ(LoadBankPreset(2), "<?xml version=\"1.0\"?><plist/>");
    InstrumentRecords::StoreInstSettings(0, 3, TMX_PATCH(kProgramOnly, 0));
    EXPECT_EQ(key_after("A", recording), 69);
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());
}

TEST_F(VirtualInstruments, BanksChangeWhileTheyPlay) {
    open_score_on(35);
    support::Recording recording;
    std::atomic<bool> ends = false;
    std::thread player([&] {
        for (uint8_t key = 40; !ends; key = key < 90 ? key + 1 : 40) {
            const MidiLock lock;
            for (const int16_t channel : {int16_t(35), int16_t(3), kEveryChannel})
                host().device().MIDIEvent(channel, kMidiNoteOn, key, 100);
            host().device().MIDIEvent(35, kMidiNoteOff, key, 0);
        }
    });
    const uint32_t choices[] = {id_of("MDA DX10"), id_of("MDA ePiano"), id_of("MDA JX10"), 0};
    for (int round = 0; round < 40; ++round) {
        host().SetTargetUnit(1 + round % 3, choices[round % 4]);
        host().ShowBankEditWindow(1 + round % 2, InstrumentEditor::kControls);
        host().UseReverb(round % 2);
        platform::run_waiting();
    }
    ends = true;
    player.join();
    EXPECT_FALSE(recording.next_sound(10).samples.empty());
}

TEST_F(VirtualInstruments, AudioClipsPlayWithTheMusic) {
    open_score();
    support::Recording recording;
    std::vector<int16_t> tone(kSoundRate);
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = int16_t(8000 * std::sin(2 * M_PI * 660 * double(i) / kSoundRate));
    auto file = ReadAudioFile(write_wave_file(program.home() / "tone.wav", tone, kSoundRate));
    while (!file->IsReady()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    constexpr int kStart = kSoundRate / 2;
    host().device().audio.SetClips(
        {std::make_shared<AudioFileSchema::AudioFileClip>(std::move(file), 1, kStart, kSoundRate)});
    ASSERT_TRUE(AllocInternalSound());
    EXPECT_TRUE(playback({.end = {2, 0}, .sendPatches = false}));
    FreeInternalSound();
    EXPECT_EQ(recording.next_key(120), 76);
}

}  // namespace
