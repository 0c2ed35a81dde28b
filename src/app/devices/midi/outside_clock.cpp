#include "app/devices/midi/outside_clock.h"

#include <algorithm>
#include <utility>

#include "engine/playback/midi/queues.h"
#include "engine/playback/time/midi_time_code.h"

namespace {

constexpr int64_t kTicksOfQuarter = 24, kTicksOfSongBeat = 6;
constexpr int64_t kOduOfQuarter = kQuarterNote.value;
constexpr uint8_t kEighthTapKey = 59, kQuarterTapKey = 60, kHalfTapKey = 62;

bool is_tap_key(uint8_t key) {
    return ExternalSyncTapStaff != kTapsByKey || key == kEighthTapKey || key == kQuarterTapKey ||
           key == kHalfTapKey;
}

MIDIPACKET meta_packet(uint8_t kind) {
    MIDIPACKET meta;
    meta.status = kMidiMeta, meta.data1 = kind, meta.length = 2;
    return meta;
}

}  // namespace

int32_t OutsideClock::TimeAt(int32_t now) const {
    if (mode == kSyncToTimeCode) return TimeOfCode(now);
    const int64_t interval = state_ == kRunning ? int64_t(last_tick_) - previous_tick_ : 0;
    const int64_t since = int64_t(now) - last_tick_;
    // The music never runs ahead of a tick that is late.
    const auto at_tick = [](int64_t ticks) { return ticks * kOduOfQuarter / kTicksOfQuarter; };
    if (mode == kSyncToClock)
        return saturated<int32_t>(
            std::min(at_tick(ticks_) + (interval ? at_tick(since) / interval : 0), at_tick(ticks_ + 1) - 1));
    const ODU into_beat =
        interval ? std::min(ODU(since * previous_beat_.value / interval), beat_ - 1) : ODU();
    return (tap_position_ + into_beat).value;
}

// The messages that tell a frame take as long as two of them.
int32_t OutsideClock::TimeOfCode(int32_t now) const {
    if (!last_frame_.IsCompleteMessage()) return 0;
    const auto until_next = int32_t(2000 / FramesPerSecond(last_frame_.type));
    return last_frame_.GetTime() + int32_t(std::clamp<int64_t>(int64_t(now) - last_tick_, 0, until_next - 1));
}

void OutsideClock::SetTime(ODU time, int32_t now) {
    ticks_ = first_tick_ = int32_t(time.value * kTicksOfQuarter / kOduOfQuarter);
    if (time == 0) tap_position_ = 0;
    last_tick_ = previous_tick_ = now;
}

OutsideClock::Verdict OutsideClock::Hear(const MIDIPACKET& packet, int32_t now) {
    switch (packet.status) {
        case kMidiNoteOn:
        case kMidiNoteOff:
            if (mode != kSyncToTaps || !is_tap_key(packet.data1)) return {};
            if (packet.starts_note()) Tap(packet.data1, now);
            return {.is_input = false, .needs_time = packet.starts_note()};
        case kMidiQuarterFrame:
            if (mode == kSyncToTimeCode) HearQuarterFrame(packet, now);
            return {.is_input = false, .needs_time = mode == kSyncToTimeCode};
        case kMidiSystemExclusive:
        case kMidiActiveSensing:
            return {.is_input = false};
        default:
            return mode == kSyncToClock ? HearClock(packet, now) : Verdict{packet.status != kMidiClock};
    }
}

OutsideClock::Verdict OutsideClock::HearClock(const MIDIPACKET& packet, int32_t now) {
    switch (packet.status) {
        case kMidiSongPosition:
            ticks_ = int32_t(first_tick_ +
                             kTicksOfSongBeat * ((packet.data2 & 0x7F) << 7 | (packet.data1 & 0x7F)));
            last_tick_ = previous_tick_ = now;
            break;
        case kMidiClock:
            if (state_ == kRunning) Tick(now), ++ticks_;
            if (state_ == kStarted) state_ = kRunning, last_tick_ = previous_tick_ = now;
            return {.is_input = false};
        case kMidiStart:
            state_ = kStarted;
            ticks_ = first_tick_;
            last_tick_ = previous_tick_ = now;
            return {.needs_time = true};
        case kMidiContinue:
            state_ = kStarted;
            break;
        case kMidiStop:
            state_ = kWaiting;
            break;
    }
    return {};
}

void OutsideClock::HearQuarterFrame(const MIDIPACKET& packet, int32_t now) {
    growing_frame_.SetFromMTCMessage(packet.data1);
    if (growing_frame_.IsCompleteMessage()) last_frame_ = std::exchange(growing_frame_, {}), Tick(now);
}

void OutsideClock::Tap(uint8_t key, int32_t now) {
    const bool first = state_ == kWaiting;
    if (first) state_ = kStarted, taps_to_count_in_ = ExternalSyncTapCountoffTaps;
    const ODU worth = WorthOfTap(key);
    if (state_ == kRunning) {
        ReportTempo(now);
        tap_position_ += beat_;
    } else if (taps_to_count_in_-- <= 0) {
        state_ = kRunning;
    }
    Tick(now);
    previous_beat_ = std::exchange(beat_, worth);
    if (!first) return;

    EnQM(kInputQueue, meta_packet(MIDIPACKET::kMovieStartMeta), true);
    previous_beat_ = worth;
    previous_tick_ =
        now - (state_ == kRunning ? scaled(worth.value, ExternalSyncTapInitialODUtoRTU, 65536) : 0);
}

// With a tap staff: the distance from the start of its next note to that of the one after.
ODU OutsideClock::WorthOfTap(uint8_t key) const {
    if (ExternalSyncTapStaff == kTapsByKey)
        return key == kEighthTapKey ? kQuarterNote / 2 : key == kHalfTapKey ? kQuarterNote * 2 : kQuarterNote;
    if (PacketsInQueue(kTapQueue) <= 2 || (state_ == kStarted && taps_to_count_in_ > 0)) return kQuarterNote;
    MIDIPACKET start, end, next;
    DeQM(kTapQueue, start, false);
    DeQM(kTapQueue, end, false);
    DeQM(kTapQueue, next, true);
    return next.position == start.position ? kQuarterNote / 2 : next.position - start.position;
}

void OutsideClock::ReportTempo(int32_t now) const {
    constexpr int64_t kMsOfMinute = 60000, kTempoOfTwinTaps = 120000, kLargestTempo = 0xFFFFFF;
    const int64_t interval = int64_t(now) - last_tick_;
    const int64_t bpm =
        interval ? std::max<int64_t>(beat_.value * kMsOfMinute / (interval * kOduOfQuarter), 1) : 0;
    const int64_t microseconds =
        interval ? std::min(1000 * kMsOfMinute / bpm, kLargestTempo) : kTempoOfTwinTaps;

    MIDIPACKET tempo = meta_packet(MIDIPACKET::kTempoMeta);
    tempo.time = tap_position_.value;
    tempo.length = 5;
    tempo.data2 = 3;
    for (int byte = 0; byte < 3; ++byte) tempo.extra[byte] = uint8_t(microseconds >> 8 * (2 - byte));
    EnQM(kInputQueue, tempo, true);
}
