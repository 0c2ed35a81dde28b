#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"
#include "engine/playback/midi/packet.h"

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

// What their Listen buttons do with the input that waits. The first answers whether it has heard enough.
struct CLICK_OUT_LISTEN_DATA {
    int16_t count = 0;
    MIDIPACKET messages[2] = {};
};
bool ClickOutListenProc(CLICK_OUT_LISTEN_DATA& heard);
void InputFilterListenProc(EDLG dialog);
