#pragma once

#include "engine/playback/midi/packet.h"
#include "engine/playback/time/timing.h"
#include "engine/records/playback_options.h"

// The metronome. Its settings are options of the document: CountoffBars, ClickWhenPlaying and their
// neighbours.

// A row of the click tables: channel, duration and both messages.
FLOWCLICK& FlowClick(FLOWCLICK_TYPE kind, FLOWCLICK_DATA_TYPE set);
int16_t GetRuntimeClickVirtChannel(FLOWCLICK_TYPE kind, FLOWCLICK_DATA_TYPE set);
// These leave time and channel alone.
void MakeClickOn(MIDIPACKET& packet, FLOWCLICK_TYPE kind, FLOWCLICK_DATA_TYPE set);
void MakeClickOff(MIDIPACKET& packet, FLOWCLICK_TYPE kind, FLOWCLICK_DATA_TYPE set);
bool GetSendClickOffMidiMessage(FLOWCLICK_DATA_TYPE set);

int16_t GetRuntimeCountoffBars(bool recording);
bool GetRuntimeShouldBeClicking(bool recording);
void ResetClickGlobals();

// The cursor follows the music, and the window the cursor.
inline bool ScrollingPlaybackOverride = true;

// The clicks of one run, as the settings were at its start: the clock thread reads no options.
class Metronome {
public:
    Metronome() = default;
    Metronome(int16_t countoff_beats, bool recording);

    // Queues the click of a beat, if it is to have one. Answers how many beats are still to be counted off.
    int16_t beat(int32_t time, RTU length, int16_t number);

private:
    struct Click {
        MIDIPACKET on, off;
        RTU length;
    };
    Click clicks_[kClickTypes];
    bool sends_off_ = false;
    int16_t PlaybackCountoffBeatCount = 0;
    bool PlayMetronomeAfterCountoff = false;
};
