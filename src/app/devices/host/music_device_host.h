#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <span>
#include <string>

#include "app/devices/host/audio_clips.h"
#include "app/devices/host/reverb.h"
#include "app/devices/sound/bundle.h"
#include "engine/containers/lockless_ring.h"
#include "engine/playback/midi/packet.h"
#include "engine/score/performance/bank_presets.h"
#include "platform/instruments/instrument.h"

// Plays up to eight instruments, one for each bank of sixteen virtual channels, and audio clips, all into one
// output. Banks count from 0 here.
class MusicDeviceHost final : public wavbox::SoundSource {
public:
    ~MusicDeviceHost();

    // ---- the main thread, holding no MidiLock

    // Null empties the bank. Answers the one before, which nobody plays any more.
    std::unique_ptr<platform::Instrument> Put(int bank, std::unique_ptr<platform::Instrument> instrument);
    // Gives the instrument there a preset while it plays on. False when the preset isn't for that one.
    bool Restore(int bank, const std::string& preset);
    platform::Instrument* instrument(int bank) const { return instruments_[size_t(bank)].get(); }
    // On the output that the settings name now.
    void StartSoundOut();
    void StopSoundOut();

    // The clips go on from where they stand, or rest.
    void PlayAudio(bool play);

    AudioFileSchema audio;
    std::atomic<bool> uses_reverb = false;

    // ---- under the MidiLock

    // A message for a virtual channel, whose place in its bank the status takes over. kEveryChannel stands
    // for all channels of all banks. `time` is one of the audio bundle; 0: at once. False when it didn't
    // reach an instrument, or not one in every bank.
    bool MIDIEvent(int16_t virtual_channel, uint8_t status, uint8_t data1, uint8_t data2, uint32_t time = 0);
    bool SysEx(int16_t virtual_channel, std::span<const uint8_t> message, uint32_t time = 0);
    void AllNotesOff();
    // Sends it on time. False when no instrument plays its channel.
    bool TransmitPacket(const MIDIPACKET& packet);

    // ---- the audio thread

    // At most Instrument::kMostFrames.
    bool render(zuLib::zuAudioBuffer& buffer, double moment) override;
    void skip() override;

private:
    // One that the queue is too narrow for waits here.
    struct LongMessage {
        std::atomic<bool> waits = false;
        size_t length = 0;
        std::array<uint8_t, 8192> bytes;
    };
    struct Event {
        uint32_t time = 0;
        uint8_t bank = 0, length = 0;
        std::array<uint8_t, 3> bytes{};
        LongMessage* instead = nullptr;

        bool starts_note() const { return (bytes[0] & 0xF0) == 0x90 && bytes[2] > 0; }
    };

    bool plays(int16_t virtual_channel) const;
    bool send(const Event& event);
    void hand_over(const Event& event, int frame);
    void hand_over_due_events(double moment, int frames, float rate);

    Brightplay::WAVBOX hold_;
    const Brightplay::WAVBOX::Functions* bundle_ = hold_.Initialize();
    const Brightplay::WAVBOX::SoundFunctions* sound_ = hold_.InitializeSound();
    void* output_ = nullptr;
    std::string output_name_;

    // The main thread changes them under the MidiLock and with the turn.
    std::array<std::unique_ptr<platform::Instrument>, kSoundBanks> instruments_;
    std::atomic_flag in_use_;

    LocklessRing<Event, 4096> waiting_;
    std::array<LongMessage, 4> long_messages_;
    Reverb reverb_;
};
