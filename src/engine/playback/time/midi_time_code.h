#pragma once

#include <array>

#include "engine/playback/time/timing.h"
#include "engine/utility/texts/time_code.h"

double FramesPerSecond(SMPTE_TIME_TYPE type);

// At the frame's own rate, within a day. `add_start`: counted from where the document's time code begins.
void SetFromTime(MTCFrame& frame, RTU time, bool add_start);

// The first byte has the rate above the hours.
void SetFromMTCFullFrameMessage(MTCFrame& frame, uint8_t hours, uint8_t minutes, uint8_t seconds,
                                uint8_t frames);
std::array<uint8_t, 10> MakeMTCFullFrameMessage(const MTCFrame& frame);

// Eight messages, four to a frame, tell the frame in which the first of them lies.
class QuarterFrames {
public:
    // The first one is due at `offset` on the MIDI clock, and tells the time code `start`.
    QuarterFrames(SMPTE_TIME_TYPE type, RTU start, RTU offset) : start_(start), offset_(offset) {
        frame_.type = type;
    }

    // Queues those that are due by now, as far as there is room; answers when the next one is.
    RTU GenerateMTCPackets(RTU now);

private:
    RTU start_, offset_;
    int64_t index_ = 0;
    MTCFrame frame_;
};
