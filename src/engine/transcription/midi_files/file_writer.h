#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/playback/packets/play_packet.h"
#include "engine/transcription/midi_files/options.h"

class PlaybackState;

enum WRITEMIDITYPE : int32_t {
    kSavedAsMidi = 0,
    kPlainMidi = 1,      // a track for each instrument, no markers
    kPracticeMidi = 2,   // the same under other tags, and each track says what it is for
    kMidiWithMaster = 3  // the same as the plain one, with the master's reverb
};

struct MidiFilePlan {
    WRITEMIDITYPE type = kSavedAsMidi;
    MidiFileType format = kTrackForEachInstrument;
    bool sendPatches = true;
    bool timeCode = true;  // the music begins where the document's time code does
    int32_t tempo = 0;     // RTUtoODU at the start
    bool tempoChanges = true;
    std::multimap<int16_t, std::string> markers{};                     // by measure
    std::function<std::string(int16_t virtual_channel)> deviceName{};  // empty: unknown

    // Of kPracticeMidi.
    int arrangements = 0;
    bool generalMidi = false;
};

// The bytes of a Standard MIDI File, for the packets of a whole run over the current document. The state is
// that before the first of them.
std::string MakeMidiFile(std::vector<PLAYPACKET> packets, PlaybackState& state, const MidiFilePlan& plan);
