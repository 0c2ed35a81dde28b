#pragma once

#include <cstdint>

#include "engine/playback/midi/asks.h"

class VIRTUAL_OUT_DEV;

// The output that the program brings with it: the synthesizer with the person's SoundFont, or the General
// MIDI sounds. It stays loaded from one use to the next. Its other calls stand in
// engine/playback/midi/asks.h.

// The keys that the General MIDI sounds and the click play.
constexpr bool IsInternalSoundKey(uint8_t key) { return key >= 24 && key <= 107; }

// Switches it on, with the settings as they are now.
void ResetInternalSound();
void ExitInternalSound();

// Null while there is none. Off the main thread only under the MidiLock.
VIRTUAL_OUT_DEV* GetInternalSoundDevice();
