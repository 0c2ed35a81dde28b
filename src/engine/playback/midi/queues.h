#pragma once

#include <cstdint>
#include <deque>
#include <optional>

#include "engine/playback/midi/packet.h"

// The rings between those who make MIDI packets and the clock thread, which sends each when it is due. Any
// thread may call. A queue is sent in the order of its filling, so its producer keeps the times in order.

enum MidiQueue : int16_t {
    kSendAtOnce = -1,  // Xmit: no queue
    kInputQueue = 0,   // all that is received
    kStartQueue = 1,   // the packet that starts playback
    kMusicQueue = 2,   // playback and audition, with markers and tempo
    kClickQueue = 3,
    kTimeCodeQueue = 4,
    kMovieQueue = 5,
    kThruQueue = 6,
    kTapQueue = 7,  // the notes of the tap staff, which tell what a tap is worth; never sent
    kMidiQueues = 8,
};

// An empty queue that holds one packet less than it has slots; with none it refuses every packet.
bool allocMIDI(MidiQueue queue, int16_t slots);
bool freeMIDI(MidiQueue queue);
// Drops what waits.
void zeroQueue(MidiQueue queue);
// The same, but what ends a note is sent at once.
void SendWaitingNoteOffs(MidiQueue queue);
// False, with both 0, when the queue isn't allocated.
bool reportMQ(MidiQueue queue, uint16_t& capacity, uint16_t& count);
// How many packets wait, and how many more it takes.
int PacketsInQueue(MidiQueue queue);
int RoomInQueue(MidiQueue queue);

// False when the queue is full; with `force` the oldest packet gives way instead.
bool EnQM(MidiQueue queue, const MIDIPACKET& packet, bool force);
// Behind those that are due no later: for a producer that can't keep its times in order.
bool EnQMInOrder(MidiQueue queue, const MIDIPACKET& packet);
bool DeQM(MidiQueue queue, MIDIPACKET& packet, bool peek);

// The oldest packet received.
inline bool Rcv(MIDIPACKET& packet, bool peek = false) { return DeQM(kInputQueue, packet, peek); }
// Queues a packet for sending. False when the queue is full or missing, or the device refuses.
bool Xmit(MidiQueue queue, const MIDIPACKET& packet);

// While it lives nothing given to Xmit is queued or sent; the packets for the music queue go into the list.
class StMidiCapture {
public:
    explicit StMidiCapture(std::deque<MIDIPACKET>& list);
    ~StMidiCapture();
    StMidiCapture(const StMidiCapture&) = delete;
    StMidiCapture& operator=(const StMidiCapture&) = delete;

private:
    std::deque<MIDIPACKET>* before_;
};
// Null when nothing is captured.
std::deque<MIDIPACKET>* GetCurrentMidiPacketQueue();
// False when the packet was captured or dropped, and goes no further.
bool PreXmit(MidiQueue queue, const MIDIPACKET& packet);

// Sends what is due in one queue, or in all from the start queue to thru. Answers when the next of their
// packets is due.
std::optional<int32_t> DeQXmit(std::optional<MidiQueue> only = {});

// Whether all has been sent. Waiting blocks, so hold no MidiLock; it gives up when nothing moves for five
// seconds.
bool XmitEmpty(bool wait);

// Where the music of a queue is now, after the markers and tempos that have left it.
struct MidiPlace {
    int16_t measure = 0, pass = 0;  // of the last markers
    ODU markerPosition;             // of the last measure marker, on the performance's time line
    ODU markerOffset;               // within its measure
    ODU position;                   // now; 0 without a MIDI system
};
MidiPlace etimeMIDI(MidiQueue queue);
// Where it is at another time of the MIDI clock, a moment ago or soon.
ODU PositionAt(MidiQueue queue, int32_t time);

// Units of the MIDI clock in a second.
constexpr int32_t resoMIDI() { return 1000; }
