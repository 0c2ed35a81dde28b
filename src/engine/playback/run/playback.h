#pragma once

#include "engine/playback/run/play_request.h"
#include "engine/playback/time/timing.h"

class MeasureWalk;

// A run performs a stretch of the current document, one run at a time. It changes nothing in it.
//
//     PlayRequest request;
//     request.start = {12, 0};
//     playback(request);
//
// Events are handled while it sounds. OrvenaCallBacks.stopsPlaying is asked again and again whether to stop;
// without it keys and clicks reach nobody, and a click stops. It also stops when another document or part
// becomes current. Under a StMidiCapture nobody could listen: the run then needs no MIDI system and waits for
// no clock.

// Answers when it is over: whether it was played to its end, and its file was written.
bool playback(const PlayRequest& request);

// The same in steps, for who has work of their own between measures.
bool setup_playback(const PlayRequest& request);
MeasureWalk& GetPlaybackWalk();
bool playq_full();    // enough music waits
bool play_measure();  // the first one starts the clock; false when the run can't go on
bool stopPLAY();
// Unless it has failed it waits until all has sounded. Answers as `playback` does.
bool finish_playback(bool failed);

// From setup_playback to finish_playback.
bool GetPlaybackON();
int16_t GetCurrentProcessMeasure();  // is being logged; what sounds is told by etimeMIDI

// Of the last run. Its start point sounds at 0 on the MIDI clock, the count-off before that.
ODU GetCountoffTimeODU();
RTU GetCountoffTimeRTU();
inline RTU ElapsedTimeToStart;  // from the top of the score
