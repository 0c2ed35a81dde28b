#include "engine/playback/time/midi_time_code.h"

#include <cmath>

#include "engine/playback/midi/queues.h"
#include "engine/store/options/option_variables.h"

namespace {

struct FrameRate {
    double real;
    int counted;   // frames to a second of the code
    uint8_t code;  // as MIDI names it
};

FrameRate frame_rate(SMPTE_TIME_TYPE type) {
    constexpr FrameRate kRates[] = {{24, 24, 0}, {25, 25, 1},    {29.97, 30, 2},
                                    {30, 30, 3}, {29.97, 30, 3}, {29.94003, 30, 2}};
    return kRates[size_t(type) < std::size(kRates) ? type : kTimeCode30];
}

// Two numbers are left out at each minute but every tenth.
int64_t with_dropped_numbers(int64_t frame) {
    constexpr int kTenMinutes = 17982, kFullMinute = 1800, kShortMinute = 1798;
    const int64_t within = frame % kTenMinutes;
    return frame + frame / kTenMinutes * 18 +
           (within < kFullMinute ? 0 : (within - kFullMinute) / kShortMinute * 2 + 2);
}

constexpr int kRateShift = 5;

uint8_t hours_and_rate(const MTCFrame& frame) {
    return uint8_t(frame_rate(frame.type).code << kRateShift | frame.hours);
}

}  // namespace

double FramesPerSecond(SMPTE_TIME_TYPE type) { return frame_rate(type).real; }

void SetFromTime(MTCFrame& frame, RTU time, bool add_start) {
    constexpr int kSecondsOfDay = 24 * 60 * 60;
    const FrameRate rate = frame_rate(frame.type);
    const int64_t day = std::llround(rate.real * kSecondsOfDay);
    int64_t number = std::llround(rate.real * (double(time.value) + (add_start ? SMPTEStartTime : 0)) / 1000);
    number = (number % day + day) % day;
    if (frame.type == kTimeCode29_97Drop) number = with_dropped_numbers(number);
    const auto seconds = int32_t(number / rate.counted);
    frame.SetFromData(seconds / 3600, seconds / 60 % 60, seconds % 60, int32_t(number % rate.counted),
                      frame.type);
}

void SetFromMTCFullFrameMessage(MTCFrame& frame, uint8_t hours, uint8_t minutes, uint8_t seconds,
                                uint8_t frames) {
    frame.SetFromData(hours & 0x1F, minutes, seconds, frames, SMPTE_TIME_TYPE(hours >> kRateShift & 3));
}

std::array<uint8_t, 10> MakeMTCFullFrameMessage(const MTCFrame& frame) {
    return {kMidiSystemExclusive,
            0x7F,
            0x7F,
            1,
            1,
            hours_and_rate(frame),
            frame.minutes,
            frame.seconds,
            frame.frames,
            kMidiEndOfExclusive};
}

RTU QuarterFrames::GenerateMTCPackets(RTU now) {
    for (;; ++index_) {
        const RTU since(double(index_) * 1000 / (4 * FramesPerSecond(frame_.type)));
        const RTU due = offset_ + since;
        if (due > now) return due;
        const int piece = int(index_ % 8);
        if (piece == 0) SetFromTime(frame_, start_ + since, false);
        const uint8_t figures[] = {frame_.frames, frame_.seconds, frame_.minutes, hours_and_rate(frame_)};
        const int nibble = figures[piece / 2] >> piece % 2 * 4 & 0x0F;
        MIDIPACKET packet =
            MIDIPACKET::Message(kEveryChannel, kMidiQuarterFrame, uint8_t(piece << 4 | nibble), 0, due.value);
        packet.length = 1;
        if (!Xmit(kTimeCodeQueue, packet)) return due;
    }
}
