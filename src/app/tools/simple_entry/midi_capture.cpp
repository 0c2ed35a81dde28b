#include "app/tools/simple_entry/midi_capture.h"

#include <algorithm>
#include <utility>

#include "app/tools/simple_entry/asks.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/queues.h"
#include "engine/score/entries/entry.h"
#include "platform/clock_thread.h"

bool KCMidiHandler::StartMIDI() {
    constexpr int16_t kInputSlots = 512;
    uint16_t slots, waiting;
    if (started_ && IsMidiClockRunning() && reportMQ(kInputQueue, slots, waiting)) return true;
    allocMIDI(kInputQueue, kInputSlots);
    syncMIDI(kSyncSendsClock);
    started_ = startMIDI(true);
    if (!started_) freeMIDI(kInputQueue);
    return started_;
}

void KCMidiHandler::StopMIDI() {
    keys_.clear();
    // A performance that has begun meanwhile goes on.
    if (!std::exchange(started_, false) || HasMidiFeeder()) return;
    stopMIDI();
    freeMIDI(kInputQueue);
}

void KCMidiHandler::FlushMIDI() {
    keys_.clear();
    if (started_) zeroQueue(kInputQueue);
}

std::optional<PlayedChord> KCMidiHandler::CaptureMidiChord() {
    // Read before the queue is, so that no key slips in between.
    const int64_t now = platform::monotonic_ms();
    bool next_has_begun = false;
    for (MIDIPACKET packet; started_ && Rcv(packet, true); Rcv(packet)) {
        if (!packet.starts_note()) continue;
        if (keys_.empty()) {
            first_time_ = packet.time;
            const int64_t age = std::clamp<int64_t>(int64_t(MidiInputTime()) - packet.time, 0, kChordMs);
            closes_at_ = platform::monotonic_ms() + kChordMs - age;
        }
        next_has_begun = std::abs(int64_t(packet.time) - first_time_) > kChordMs;
        if (next_has_begun) break;
        keys_.emplace(packet.data1, packet.virtChan);
    }
    if (keys_.empty() || (!next_has_begun && now <= closes_at_)) return {};
    while (std::ssize(keys_) > kMostNotes) keys_.erase(std::prev(keys_.end()));
    return std::exchange(keys_, {});
}
