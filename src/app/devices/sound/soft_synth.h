#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/playback/midi/packet.h"
#include "engine/utility/errors.h"

class BundleSynth;
class ORVENAFILE;
struct SynthOrder;

// What a person has set for the internal sound.
struct SoftSynthSettings {
    static constexpr int16_t kFullVolume = 256, kMostExtraLatency = 2000;

    bool inUse = true;         // else the General MIDI sounds play
    int16_t volume = 127;      // of 256
    int16_t extraLatency = 0;  // ms
    std::string outputName;    // empty: the system's default
};
inline SoftSynthSettings gSoftSynthSettings;

// A hold on the one synthesizer that plays the selected SoundFont; it goes with the last of them. Without it
// every call answers false, 0 or nothing. All but TransmitPacketToOS belong to the main thread, holding no
// MidiLock.
class SOFTSYNTH_DEV {
public:
    SOFTSYNTH_DEV();
    ~SOFTSYNTH_DEV();
    SOFTSYNTH_DEV(const SOFTSYNTH_DEV&) = delete;
    SOFTSYNTH_DEV& operator=(const SOFTSYNTH_DEV&) = delete;

    // Makes the synthesizer unless it is there, and tells the person what is wrong with the SoundFont.
    bool ISOFTSYNTH_DEV();
    // The same without a word, and only where it can be heard.
    bool MakeForListening();
    static SynthOrder OrderForListening();
    // What MakeForListening has kept to itself; each thing once.
    static void TellOfSoundFont();

    // Loads the selected one. When that fails the old one plays on.
    bool SetSoundFont();

    bool Enable();
    void Disable();
    int32_t GetSourceVolume() const;
    bool SetSourceVolume(int32_t volume);
    // A place among GetOutputSources.
    int32_t GetOutputSource() const;
    bool SetOutputSource(int32_t index);
    std::vector<std::string> GetOutputSources() const;
    static int32_t GetExtraLatency();
    static void SetExtraLatency(int32_t ms);

    bool TransmitPacketToOS(const MIDIPACKET& packet);

    // A MIDINameDocument of the SoundFont's presets, in a temporary file that serves until the SoundFont
    // changes.
    ORVENA_ERROR GetMidnamNameDoc(ORVENAFILE& file);

    // Null while there is none.
    static BundleSynth* synth();
};

// Gives a synthesizer the output and the volume of gSoftSynthSettings.
void ApplySoftSynthSettings(BundleSynth& synth);
