#pragma once

#include <cstdint>

// Of another recognition program's files the only thing that is known: how they begin.
struct MidiScanDocument {
    static constexpr uint32_t MidiScan1Chunk = 0x4D4E4401, MidiScan11Chunk = 0x4D4E440B,
                              SwappedMidiScanChunk = 0x4D4E4458;
    static constexpr bool IsMidiScanTag(uint32_t tag) {
        return tag == MidiScan1Chunk || tag == MidiScan11Chunk || tag == SwappedMidiScanChunk;
    }
};
