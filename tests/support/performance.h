#pragma once

#include <string>
#include <vector>

#include "engine/playback/midi/packet.h"
#include "engine/playback/run/play_request.h"
#include "engine/score/marks/expressions.h"

namespace support {

// All that a run of the current document puts on the music queue, without waiting for the clock.
std::vector<MIDIPACKET> performed(const PlayRequest& request = {}, bool* ran_to_end = nullptr);

// A line for each message of the music: milliseconds, channel, message. What sets the channels up is left
// out.
//
//     0 0 on g4 64
//     937 0 off g4
//     1250 0 b0 7 60
std::string performance_text(const PlayRequest& request = {});

// The notes alone, as they begin: "g4 0-937, a4 938-1249". A velocity other than 64 follows as " v80", a
// channel other than 0 as " /1". One that doesn't end has no end.
std::string notes_text(const PlayRequest& request = {});
std::string notes_text(const std::vector<MIDIPACKET>& packets);

// Answers the number of a new text expression, which is put into a measure: on one staff, or on all (0).
int16_t add_playing_expression(const ExprPlay& play, int16_t measure, int16_t position = 0,
                               int16_t staff = 0);

}  // namespace support
