#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/records/midi_patch.h"

// Gives the staves of a new score their instruments: one handler serves one run of the wizard. It fills the
// eight banks of sixteen channels in turn, and keeps each one's tenth channel for drums.
class MIDIVirtInstSetupHandler {
public:
    static constexpr uint32_t kNoPlugIn = 0xFFFFFFFF;
    static constexpr uint32_t kOwnSynthesizer = 0x42505353;  // "BPSS"

    struct Instrument {
        int16_t staff = 0;
        // Below 128 a General MIDI program; each further 128 count one bank of General MIDI 2, from its
        // first.
        int16_t patch = 0;
        bool drums = false;
        // It is named after its staff or group and shares no channel; else after its sound.
        bool ofItsOwn = false;

        // A bank belongs to one plug-in, which has so many channels and knows its sounds by a text.
        uint32_t plugIn = kNoPlugIn;
        int slotCount = 16;
        std::string slotText = {};

        TMX_PATCH midi_patch() const;
        std::string name() const;
    };

    // Stores the instrument and routes the staff to it. False, with nothing stored, when no channel is left.
    bool AddInstrument(const Instrument& instrument);
    // Routes a staff as the last one was: the lower staves of a piano or an organ.
    void DupLastInstrument(int16_t staff) const;

private:
    struct SlotSetupData {
        int16_t channel;  // within the bank
        int16_t outputChannel;
        Instrument instrument;
    };
    struct BankSetupData {
        uint32_t plugIn;
        int slotCount;
        std::vector<SlotSetupData> slots = {};

        // -1: none.
        int16_t FreeChannel(bool drums) const;
    };

    // These answer the number of an output channel, or -1.
    int16_t FindShared(const Instrument& instrument) const;
    int16_t Create(const Instrument& instrument);

    std::vector<BankSetupData> banks_;
    int16_t last_output_channel_ = -1;
};

// Without its folders and its ending.
std::string GetStrippedName(std::string name);
