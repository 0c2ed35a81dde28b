#pragma once

#include <cstdint>

#include "engine/playback/midi/packet.h"
#include "engine/records/flow_marks.h"

// How a person's playing is recorded. No dialog shows these: they stand in the settings file. SplitType, of
// record_settings.h, says whether it goes to one staff, two or many.

enum FlowSync : int16_t {
    kOwnBeat = 0,       // of the music that plays, of the click, or without both of a person's taps
    kOutsideClock = 1,  // a MIDI clock drives the click
    kRecordTempo = 2,   // taps lead the music, and their tempo is what is recorded
};
enum FlowStart : int16_t { kStartsWithTrigger = 1, kStartsWithAnyEvent = 2, kStartsAtOnce = 3 };

inline bool FT_PLAYING = true;   // the other staves are heard
inline bool FT_CLICKING = true;  // without them, there is at least a click
inline FlowSync FlowExternalSync = kOwnBeat;
inline FlowStart FlowStartSignal = kStartsAtOnce;
inline bool FlowRefresh = true;  // what is played shows at once
inline int16_t FlowChannel = 0;  // records this virtual channel, from 1, alone; 0: all of them
inline int16_t FlowTempo = 96;   // quarters a minute, in place of the document's own tempo
inline bool FlowUseTempo = false;

inline FLOWMARKS flowtap;           // a tap, while nobody else gives the beat
inline FLOWMARKS bTrig;             // starts a recording, if FlowStartSignal says so
inline FLOWMARKS FlowTapStates[3];  // change what a tap is worth, from the next one on
inline bool UseFlowTapStates = false;

// Recording into the tap-tempo staff asks for taps, whatever the setting says.
FlowSync RecordingSync();
// Whether flowtap alone gives the beat.
bool IsBeatTapped();

// Whether a message is the sign. As a tap it must match exactly, also in being pressed or released.
bool TestFlowTap(const MIDIPACKET& packet, const FLOWMARKS& sign, bool exactly);
