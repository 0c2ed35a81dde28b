#pragma once

// Holds the one mutex that guards the play packets, the running state of a performance, the MIDI queues and
// the MIDI system. It nests. The calls on queues and on the MIDI system take it themselves: hold it to make
// several of them one step, and never while waiting, showing a dialog, or opening and closing a device.
class MidiLock {
public:
    MidiLock();
    ~MidiLock();
    MidiLock(const MidiLock&) = delete;
    MidiLock& operator=(const MidiLock&) = delete;
};
