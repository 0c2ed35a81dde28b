#include "app/devices/sound/internal_sound.h"

#include "app/devices/host/virtual_instruments.h"
#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/devices/notices.h"
#include "app/devices/sound/bundle_synth.h"
#include "app/devices/sound/soft_synth.h"
#include "app/devices/sound/sound_font.h"
#include "app/shell/commands/commands.h"
#include "app/shell/life/preferences.h"
#include "engine/playback/midi/audition.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/packets/patches.h"

namespace {

// It has all virtual channels, and takes nothing that synchronises.
class INTERNALSOUND_OUT_DEV : public VIRTUAL_OUT_DEV {
public:
    virtual bool IsSoftSynth() const = 0;
    virtual bool Alloc() = 0;
    virtual BundleSynth& synth() = 0;

    bool TransmitPacket(const MIDIPACKET& packet, bool sync_only) final {
        if (sync_only || !packet.is_channel_message()) return true;
        if (packet.virtChan >= 0)
            return packet.virtChan < kVirtualChannels && TransmitChannelizedPacket(packet, packet.virtChan);
        for (int16_t channel = 0; channel < kVirtualChannels; ++channel)
            if (!TransmitChannelizedPacket(packet, channel)) return false;
        return true;
    }

private:
    int16_t CountChannels() const final { return kVirtualChannels; }
    bool TransmitPacketToOS(const MIDIPACKET& packet) final {
        return SendToVirtualInstrument(packet) || TransmitPacketToSynth(packet);
    }
    virtual bool TransmitPacketToSynth(const MIDIPACKET& packet) = 0;
};

class INTERNALSOUND_SOFTSYNTH_OUT_DEV final : public INTERNALSOUND_OUT_DEV {
    bool IsSoftSynth() const override { return true; }
    bool Alloc() override { return hold_.MakeForListening(); }
    BundleSynth& synth() override { return *SOFTSYNTH_DEV::synth(); }
    bool TransmitPacketToSynth(const MIDIPACKET& packet) override { return hold_.TransmitPacketToOS(packet); }

    SOFTSYNTH_DEV hold_;
};

SynthOrder general_midi_order() {
    return {SoundFontSelect::DefaultSoundFont(), SoundFontSelect::DefaultSoundFont(), true};
}

// The General MIDI sounds: the default SoundFont without its banks, and a wheel that bends by an octave.
class INTERNALSOUND_QT_OUT_DEV final : public INTERNALSOUND_OUT_DEV {
    bool IsSoftSynth() const override { return false; }
    BundleSynth& synth() override { return *synth_; }

    bool Alloc() override {
        constexpr uint8_t kBendsAnOctave[][2] = {{101, 0}, {100, 0}, {6, 12}};  // registered parameter 0
        std::optional<SynthDelivery> delivery;
        while (!delivery) delivery = DeliverSynth(general_midi_order());
        synth_ = std::move(delivery->synth);
        const MidiLock lock;
        if (!synth_) return false;
        for (const auto [controller, value] : kBendsAnOctave)
            TransmitPacket(MIDIPACKET::Message(kEveryChannel, kMidiController, controller, value), false);
        return true;
    }

    bool TransmitPacketToSynth(const MIDIPACKET& packet) override {
        if (Heeds(packet)) synth_->Send(packet, SOFTSYNTH_DEV::GetExtraLatency());
        return true;
    }

    static bool Heeds(const MIDIPACKET& packet) {
        switch (packet.command()) {
            case kMidiNoteOn:
            case kMidiNoteOff:
                return IsInternalSoundKey(packet.data1);
            case kMidiController:
                return packet.data1 != kBankSelectMSB && packet.data1 != kBankSelectLSB;
            default:
                return packet.command() != kMidiKeyPressure;
        }
    }

    std::unique_ptr<BundleSynth> synth_;
};

std::unique_ptr<INTERNALSOUND_OUT_DEV> gpInternalSound;  // only ever one that is allocated
int internal_sound_users = 0;
bool InternalSpeakerPlayback = true;
bool gShareChannels = true;  // only stored

// The one before goes with the argument, after the lock.
void set_internal_sound(std::unique_ptr<INTERNALSOUND_OUT_DEV> device) {
    const MidiLock lock;
    gpInternalSound.swap(device);
}

bool has_chosen_sound() {
    return gpInternalSound && gpInternalSound->IsSoftSynth() == gSoftSynthSettings.inUse;
}

void order_chosen_sound() {
    if (!InternalSpeakerPlayback || has_chosen_sound()) return;
    if (!gSoftSynthSettings.inUse)
        OrderSynth(general_midi_order());
    else if (!SOFTSYNTH_DEV::synth())
        OrderSynth(SOFTSYNTH_DEV::OrderForListening());
}
std::optional<platform::Timer> preparation;

CommandRule speaker_choice(Command code, bool on, bool soft_synth) {
    return {
        .code = code,
        .run =
            [=] {
                UOrvenaMidiPlayer::DestroyInstance();
                gSoftSynthSettings.inUse = soft_synth;
                SetInternalSpeakerPlayback(on);
            },
        .checked =
            [=] { return InternalSpeakerPlayback == on && (!on || gSoftSynthSettings.inUse == soft_synth); }};
}

const Commands kSpeakerCommands{
    speaker_choice(command("ISPo"), false, false),
    speaker_choice(command("ISQt"), true, false),
    speaker_choice(command("ISSs"), true, true),
    {.code = command("NtOf"), .run = panic},
};

const Preferences kSpeakerSettings{
    Preference(710, true, GetInternalSpeakerPlayback, SetInternalSpeakerPlayback),
    Preference(886, gShareChannels),
};

}  // namespace

bool GetInternalSpeakerPlayback() { return InternalSpeakerPlayback; }

void SetInternalSpeakerPlayback(bool on) {
    InternalSpeakerPlayback = on;
    if (!gMIDISystem) return;
    if (!on) {
        ExitInternalSound();
        SetMIDISystem(gPrefMIDISystemID);
    }
    notices::midi_outputs_changed();
}

void PrepareInternalSound() {
    constexpr int kAfterFirstPicture = 150;  // ms
    if (!preparation) preparation.emplace(order_chosen_sound);
    preparation->once(kAfterFirstPicture);
}

bool AllocInternalSoundQuietly() {
    if (preparation) preparation->stop();
    if (!has_chosen_sound()) {
        set_internal_sound(nullptr);
        std::unique_ptr<INTERNALSOUND_OUT_DEV> device;
        if (gSoftSynthSettings.inUse)
            device = std::make_unique<INTERNALSOUND_SOFTSYNTH_OUT_DEV>();
        else
            device = std::make_unique<INTERNALSOUND_QT_OUT_DEV>();
        if (!device->Alloc()) return false;
        set_internal_sound(std::move(device));
    }
    ++internal_sound_users;
    return true;
}

bool AllocInternalSound() {
    const bool allocated = AllocInternalSoundQuietly();
    SOFTSYNTH_DEV::TellOfSoundFont();
    return allocated;
}

void FreeInternalSound() {
    if (internal_sound_users > 0 && --internal_sound_users == 0 && gpInternalSound)
        gpInternalSound->synth().Set(wavbox::kSynthOn, false);
}

void InitInternalSound() { ResetInternalSound(); }

void ResetInternalSound() {
    if (!gpInternalSound) return;
    ApplySoftSynthSettings(gpInternalSound->synth());
    gpInternalSound->synth().Set(wavbox::kSynthOn, true);
}

void ExitInternalSound() {
    UOrvenaMidiPlayer::DestroyInstance();
    preparation.reset();
    CancelSynthOrder();
    set_internal_sound(nullptr);
    internal_sound_users = 0;
}

bool IsInternalSoundAllocated() { return gpInternalSound != nullptr; }

VIRTUAL_OUT_DEV* GetInternalSoundDevice() { return gpInternalSound.get(); }

void SetInternalSoundPatches(std::span<const TMX_PATCH, kVirtualChannels> patches) {
    const MidiLock lock;
    for (int16_t channel = 0; gpInternalSound && channel < kVirtualChannels; ++channel)
        for (const MIDIPACKET& message :
             PatchMessages(patches[channel], MIDIPACKET::Message(channel, kMidiProgram, 0)))
            gpInternalSound->TransmitPacket(message, false);
}
