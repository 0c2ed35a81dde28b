#include "engine/playback/midi/queues.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <thread>
#include <utility>
#include <vector>

#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/lock.h"

namespace {

struct MIDIQUEUE {
    std::vector<MIDIPACKET> slots;
    size_t first = 0, count = 0;

    MidiPlace marked;
    int32_t tempoRatio = 0;  // ODU per ms, 16.16
    ODU tempoPosition;
    int32_t tempoTime = 0;

    MIDIPACKET& operator[](size_t index) { return slots[(first + index) % slots.size()]; }
    size_t room() const { return slots.empty() ? 0 : slots.size() - 1 - count; }
    MIDIPACKET take() {
        const MIDIPACKET oldest = (*this)[0];
        first = (first + 1) % slots.size();
        --count;
        return oldest;
    }
};

std::array<MIDIQUEUE, kMidiQueues> mqarray;
std::deque<MIDIPACKET>* CurrentMidiPacketQueue = nullptr;

bool is_sent_queue(MidiQueue id) { return id >= kStartQueue && id <= kThruQueue; }

void note_marker(MIDIQUEUE& queue, const MIDIPACKET& marker) {
    if (marker.kind() == MIDIPACKET::kPassMarker) queue.marked.pass = int16_t(marker.extra_value());
    if (marker.kind() != MIDIPACKET::kMeasureMarker) return;
    queue.marked.measure = marker.data_word();
    queue.marked.markerOffset = ODU(marker.extra_value());
    queue.marked.markerPosition = queue.tempoPosition = marker.position;
    queue.tempoTime = marker.time;
}

// False for a meta packet that is not the program's own.
bool follow_meta(MIDIQUEUE& queue, const MIDIPACKET& meta, int32_t now) {
    if (meta.data_word() == MIDIPACKET::kTempoMeta) {
        queue.tempoTime = meta.time;
        queue.tempoPosition = meta.position;
        queue.tempoRatio = meta.extra_value();
        return true;
    }
    if (!(meta.flags & MIDIPACKET::kStartFlag)) return false;
    if (meta.data_word() == MIDIPACKET::kMovieStartMeta) StartMovieWithMusic(now);
    return meta.data_word() == MIDIPACKET::kMovieStartMeta ||
           meta.data_word() == MIDIPACKET::kPlaybackStartMeta;
}

void send_due_packets(MIDIQUEUE& queue, int32_t now) {
    while (queue.count && queue[0].time <= now) {
        MIDIPACKET packet = queue.take();
        if (packet.time == kMidiNow) packet.time = now;
        if (packet.is_marker())
            note_marker(queue, packet);
        else if (!packet.is_clock_placeholder() &&
                 !(packet.status == kMidiMeta && follow_meta(queue, packet, now)))
            TransmitPacketNow(packet);
    }
}

// The counts of the queues that XmitEmpty waits for.
std::array<size_t, 5> unsent_counts() {
    const MidiLock lock;
    return {mqarray[kMusicQueue].count, mqarray[kClickQueue].count, mqarray[kTimeCodeQueue].count,
            mqarray[kMovieQueue].count, mqarray[kThruQueue].count};
}

}  // namespace

bool allocMIDI(MidiQueue id, int16_t slots) {
    const MidiLock lock;
    mqarray[id] = {};
    mqarray[id].slots.resize(size_t(std::max<int>(slots, 0)));
    return true;
}

bool freeMIDI(MidiQueue id) {
    const MidiLock lock;
    mqarray[id].slots = std::vector<MIDIPACKET>();
    mqarray[id].first = mqarray[id].count = 0;
    return true;
}

void zeroQueue(MidiQueue id) {
    const MidiLock lock;
    if (id >= 0 && id < kMidiQueues) mqarray[id].count = 0;
}

void SendWaitingNoteOffs(MidiQueue queue) {
    const MidiLock lock;
    for (MIDIPACKET packet; DeQM(queue, packet, false);) {
        packet.time = kMidiNow;
        if (packet.ends_note()) TransmitPacketNow(packet);
    }
}

bool reportMQ(MidiQueue id, uint16_t& capacity, uint16_t& count) {
    const MidiLock lock;
    capacity = uint16_t(mqarray[id].slots.size());
    count = uint16_t(mqarray[id].count);
    return capacity > 0;
}

int PacketsInQueue(MidiQueue id) {
    const MidiLock lock;
    return int(mqarray[id].count);
}

int RoomInQueue(MidiQueue id) {
    const MidiLock lock;
    return int(mqarray[id].room());
}

bool EnQM(MidiQueue id, const MIDIPACKET& packet, bool force) {
    const MidiLock lock;
    MIDIQUEUE& queue = mqarray[id];
    if (!queue.room()) {
        if (!force || !queue.count) return false;
        queue.take();
    }
    queue[queue.count++] = packet;
    if (queue.count == 1 && is_sent_queue(id)) WakeMidiClock();
    return true;
}

bool EnQMInOrder(MidiQueue id, const MIDIPACKET& packet) {
    const MidiLock lock;
    if (!EnQM(id, packet, false)) return false;
    MIDIQUEUE& queue = mqarray[id];
    for (size_t at = queue.count - 1; at > 0 && queue[at - 1].time > packet.time; --at)
        std::swap(queue[at - 1], queue[at]);
    WakeMidiClock();
    return true;
}

bool DeQM(MidiQueue id, MIDIPACKET& packet, bool peek) {
    const MidiLock lock;
    MIDIQUEUE& queue = mqarray[id];
    if (!queue.count) return false;
    packet = peek ? queue[0] : queue.take();
    return true;
}

bool Xmit(MidiQueue id, const MIDIPACKET& packet) {
    const MidiLock lock;
    if (!PreXmit(id, packet)) return true;
    return id == kSendAtOnce ? TransmitPacketNow(packet) : EnQM(id, packet, false);
}

StMidiCapture::StMidiCapture(std::deque<MIDIPACKET>& list) {
    const MidiLock lock;
    before_ = std::exchange(CurrentMidiPacketQueue, &list);
}

StMidiCapture::~StMidiCapture() {
    const MidiLock lock;
    CurrentMidiPacketQueue = before_;
}

std::deque<MIDIPACKET>* GetCurrentMidiPacketQueue() {
    const MidiLock lock;
    return CurrentMidiPacketQueue;
}

bool PreXmit(MidiQueue id, const MIDIPACKET& packet) {
    const MidiLock lock;
    if (!CurrentMidiPacketQueue) return true;
    if (id == kMusicQueue && !packet.is_clock_placeholder()) CurrentMidiPacketQueue->push_back(packet);
    return false;
}

std::optional<int32_t> DeQXmit(std::optional<MidiQueue> only) {
    const MidiLock lock;
    if (!OKToSend()) return {};
    const int32_t now = timeMIDI(false);
    std::optional<int32_t> next;
    for (int id = kStartQueue; id <= kThruQueue; ++id) {
        if (only && id != *only) continue;
        MIDIQUEUE& queue = mqarray[id];
        send_due_packets(queue, now);
        if (queue.count && (!next || queue[0].time < *next)) next = queue[0].time;
    }
    return next;
}

bool XmitEmpty(bool wait) {
    using namespace std::chrono_literals;
    using Clock = std::chrono::steady_clock;
    auto counts = unsent_counts();
    for (auto moved = Clock::now(); OKToSend() && counts != decltype(counts){};) {
        if (!wait || Clock::now() - moved > 5s) return false;
        std::this_thread::sleep_for(2ms);
        if (const auto before = std::exchange(counts, unsent_counts()); before != counts)
            moved = Clock::now();
    }
    return true;
}

MidiPlace etimeMIDI(MidiQueue id) {
    const MidiLock lock;
    MidiPlace place = mqarray[id].marked;
    if (HaveMIDISystem()) place.position = PositionAt(id, timeMIDI(false));
    return place;
}

ODU PositionAt(MidiQueue id, int32_t time) {
    const MidiLock lock;
    const MIDIQUEUE& queue = mqarray[id];
    return MidiClockCountsODU()
               ? ODU(time)
               : ODU(queue.tempoPosition.value + (double(time) - queue.tempoTime) * queue.tempoRatio / 65536);
}
