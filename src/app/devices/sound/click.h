#pragma once

#include <memory>

#include "app/devices/midi/devices.h"

// The metronome's own output: one recorded sound, higher or lower by the key, one stroke at a time.
class SOUND_MGR_OUT_DEV final : public MIDI_OUT_DEV {
public:
    SOUND_MGR_OUT_DEV();
    ~SOUND_MGR_OUT_DEV() override;

    // The main thread, holding no MidiLock. Without its channel the click is silent.
    bool AllocChannel();
    void DisposeChannel();

    void TurnOffAllNotes() override { TurnOffLoggedNotes(); }

private:
    class Channel;

    bool TransmitPacketToOS(const MIDIPACKET& packet) override;

    std::unique_ptr<Channel> channel_;
};
