#pragma once

#include <cstdint>
#include <span>

#include "engine/playback/settings/output_channels.h"

struct MIDI_NOTE {
    uint8_t key = 0, velocity = 0;
};

// Lets notes sound for a moment, with the sounds of the current document. A dialog may hold a player of its
// own. It starts MIDI when it has something to play, stays silent without an output, and leaves a running
// performance alone.
class UOrvenaMidiPlayer {
public:
    static constexpr int32_t NoteDuration = 200;  // ms

    UOrvenaMidiPlayer() = default;
    ~UOrvenaMidiPlayer();
    UOrvenaMidiPlayer(const UOrvenaMidiPlayer&) = delete;
    UOrvenaMidiPlayer& operator=(const UOrvenaMidiPlayer&) = delete;

    // That of note entry.
    static UOrvenaMidiPlayer& GetInstance();
    static void DestroyInstance();
    // A new one, whose sounds begin to load.
    static void ReinitInstance();

    // Takes the output and sets up its channels now, not at the first note.
    void Init();
    void StartMidi();
    void StopMidi();

    // For notes that come by MIDI thru: the output is held, and the channel has its sound. False: it can't
    // play.
    bool MakeReady(int16_t channel);

    // Channel -1: nothing sounds.
    void PlayMidiNote(int16_t channel, uint8_t key, uint8_t velocity);
    void PlayMidiNotes(int16_t channel, std::span<const MIDI_NOTE> notes);
    void ArpegMidiNotes(int16_t channel, std::span<const MIDI_NOTE> notes);

private:
    void SendPatch(int16_t channel, TMX_PATCH patch);

    bool has_asked_for_sound_ = false, uses_internal_sound_ = false;
    bool owns_queue_ = false, started_ = false;
    ChannelPatchTable patches_;  // as the output has them
};

bool OrvenaMidiPlayerIsInitialized();
