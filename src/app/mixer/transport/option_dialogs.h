#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

// Modal dialogs; each answers whether it ended with OK.

bool MetronomeOptionsDialog(WindowRef parent);
bool ReceiveSyncDialog(WindowRef parent);

// ---- of recording; no command opens these two

inline bool MIDIclick = true;  // its click is sent as MIDI
bool ClickOutputDialog(WindowRef parent);

struct MidiInputFilter {
    enum Controllers : int16_t { kNoControllers, kAllControllers, kListedControllers };
    bool notes = true, programs = true, wheel = true;
    Controllers controllers = kAllControllers;
};
inline MidiInputFilter MINfilter;
inline uint8_t theseMCNTLRS[4] = {};
bool InputFilterDialog(WindowRef parent);
