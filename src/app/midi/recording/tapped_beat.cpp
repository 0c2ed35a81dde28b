#include "app/midi/recording/tapped_beat.h"

#include <algorithm>
#include <utility>

#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/queues.h"
#include "engine/transcription/settings.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/29620-recording.h"

TappedBeat::TappedBeat(int16_t first_measure) : first_measure_(first_measure) {
    constexpr int16_t kInputSlots = 512;
    allocMIDI(kInputQueue, kInputSlots);
    syncMIDI(kSyncNone);
    ready_ = startMIDI(true);
    if (!ready_) TmxMessageBox(nullptr, kExclamationSign, kMidiNotStarted);
}

TappedBeat::~TappedBeat() {
    if (ready_) stopMIDI();
    freeMIDI(kInputQueue);
}

void TappedBeat::follow(Take& take, const Heard& heard) {
    for (MIDIPACKET packet; Rcv(packet);) {
        const auto* state = std::ranges::find_if(
            FlowTapStates, [&](const FLOWMARKS& sign) { return TestFlowTap(packet, sign, true); });
        if (UseFlowTapStates && state != std::end(FlowTapStates)) {
            next_worth_ = state->beatLength;
            StandardQuantResolution = state->resolution;
        } else if (TestFlowTap(packet, flowtap, true)) {
            tap(packet.time);
            place_waiting(take, heard);
        } else if (last_) {
            waiting_.push_back(packet);
        }
    }
}

void TappedBeat::finish(Take& take, const Heard& heard) {
    follow(take, heard);
    if (before_) place_waiting(take, heard);
}

void TappedBeat::tap(int32_t milliseconds) {
    const ODU worth(std::exchange(worth_, next_worth_));
    before_ = last_;
    last_ = {milliseconds, before_ ? before_->position + worth : ODU()};
}

ODU TappedBeat::position_at(int32_t milliseconds) const {
    if (!before_) return 0;
    const int64_t interval = std::max<int64_t>(int64_t(last_->milliseconds) - before_->milliseconds, 1),
                  since = int64_t(milliseconds) - before_->milliseconds;
    return before_->position + ODU(since * (last_->position - before_->position).value / interval);
}

void TappedBeat::place_waiting(Take& take, const Heard& heard) {
    for (; !waiting_.empty(); waiting_.pop_front()) {
        const ODU time = position_at(waiting_.front().time);
        if (take.expects_nothing()) take.expect(first_measure_, 0);
        while (!take.at(time)) take.expect(int16_t(take.last().measure + 1), take.last().end);
        heard(time, waiting_.front());
    }
}

ODU TappedBeat::now() const { return last_ ? last_->position : ODU(); }
