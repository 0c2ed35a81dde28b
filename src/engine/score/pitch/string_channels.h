#pragma once

#include <cstdint>

// A guitar synthesizer sends each string on a MIDI channel of its own. These settings of the program say
// which; strings count from 1, channels from 0.

inline constexpr int kStringsWithChannels = 24;

bool GetUseTabMidiChannels();
void SetUseTabMidiChannels(bool use);

int16_t GetMidiStringChannel(int16_t string);   // -1 for a string that there isn't
int16_t GetMidiChannelString(int16_t channel);  // the first one that has it; -1: none
void SetMidiChannelString(int16_t string, int16_t channel);
// Not in use, and each string has the channel of its place.
void ResetTabMidiChannels();
