#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>

#include "app/devices/host/instrument_editor.h"
#include "app/devices/host/music_device_host.h"
#include "engine/playback/midi/packet.h"
#include "platform/event_loop.h"

// What a bank holds.
struct BankInfo {
    uint32_t plug_in = 0;  // an id of platform::installed_instruments; 0: the bank is empty
    std::string name;
};

// The instrument plug-ins that the document in front sounds through. The internal sound leaves their channels
// to them. Banks count from 1 to 8, and any other number is an empty bank that can't be filled. Main thread
// only.
//
// This edition makes none, and then all documents keep what they say of their plug-ins.
class VirtualInstrumentHost {
public:
    VirtualInstrumentHost();
    ~VirtualInstrumentHost();

    // Puts an instrument on a bank, as a preset has it or as it comes, and notes that in the document. False,
    // and the bank is empty, when it isn't installed or doesn't start.
    bool SetTargetUnit(int bank, uint32_t plug_in, const std::string& preset = {});
    BankInfo GetBankInfo(int bank) const;
    // All that is set in the bank's instrument.
    std::string GetPreset(int bank) const;

    int GetLatency(int bank) const;  // ms
    int DetermineMaxPluginLatency() const;
    // True for an empty bank, which is ready for anything.
    bool SetOfflineRender(int bank, bool offline) const;
    void UseReverb(bool use);

    bool CanShowBankEditWindow(int bank) const { return instrument(bank) != nullptr; }
    void ShowBankEditWindow(int bank, InstrumentEditor::Kind kind = InstrumentEditor::kOwn);
    void CloseAllVirtualInstrumentEditWindows();
    InstrumentEditor* editor(int bank) const { return is_bank(bank) ? banks_[bank].editor.get() : nullptr; }

    MusicDeviceHost& device() const { return *device_; }

    // The document in front is another one, or its records are others.
    void FollowDocument();
    // It closes, and takes the windows of its instruments along.
    void DocumentClosing(int16_t document);
    // Audio clips are as mute as their tracks.
    void FollowTracks();

private:
    struct Bank {
        std::string preset;  // as it stands in the document
        bool dirty = false;  // the instrument was set since
        std::unique_ptr<InstrumentEditor> editor;
    };

    static bool is_bank(int bank) { return bank >= 1 && bank <= kSoundBanks; }
    platform::Instrument* instrument(int bank) const {
        return is_bank(bank) ? device_->instrument(bank - 1) : nullptr;
    }
    bool fill(int bank, uint32_t plug_in, const std::string& preset);
    void store_presets();

    int16_t document_ = 0;  // whose presets the banks have
    std::unique_ptr<MusicDeviceHost> device_ = std::make_unique<MusicDeviceHost>();
    std::array<Bank, kSoundBanks + 1> banks_;  // 0 is the reverb, which is on when it has a preset
    platform::Timer storing_;
};

// Null while there is none. Off the main thread only under the MidiLock.
VirtualInstrumentHost* GetRegisteredVirtualInstrumentHost();
// The one before goes.
void RegisterVirtualInstrumentHost(std::unique_ptr<VirtualInstrumentHost> host);

// ---- The host's calls for those who don't know whether there is one. Without it they do nothing, and answer
// false or an empty text.

// Of the instrument to which a virtual channel leads.
std::string GetVirtualInstrumentNameForVirtualChannel(int16_t channel);
bool CanPopEditWindowByVirtualChannel(int16_t channel);
void PopEditWindowByVirtualChannel(int16_t channel);

void SetUseReverb(bool use);
// Under the MidiLock: leaves the packet to the instrument on its channel, if there is one.
bool SendToVirtualInstrument(const MIDIPACKET& packet);
