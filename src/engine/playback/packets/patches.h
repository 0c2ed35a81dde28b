#pragma once

#include <string>
#include <vector>

#include "engine/playback/midi/queues.h"
#include "engine/records/midi_patch.h"

// "C0 1, C32 2, PC 1"
std::string GetTmxPatchText(const TMX_PATCH& patch);

// The messages that choose the sound, at most three; flags, time, position and channel are the model's.
inline constexpr int kMostPatchMessages = 3;
std::vector<MIDIPACKET> PatchMessages(const TMX_PATCH& patch, const MIDIPACKET& model);
// False at the first one that the queue refuses.
bool Xmit(MidiQueue queue, const TMX_PATCH& patch, const MIDIPACKET& model);
