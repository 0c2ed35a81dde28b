#pragma once

#include "engine/playback/run/performance.h"

// From play packets to MIDI packets. Where the clock thread can reach the performance, hold a MidiLock.

// Does what a packet says, and moves the performance's time on to it. With `transmit` its messages are
// queued, due `offset` earlier than the timing says. False, and nothing has changed, when they find no room.
bool XmitPlayPacket(Performance& performance, const PLAYPACKET& packet, bool transmit, RTU offset = 0);

// Queues the MIDI clocks up to a position that are due by then. Whether all of them are out.
bool PlaceMidiClocks(PLAYBACK_STUFF& timing, ODU through, int32_t due_by, RTU offset = 0);
// Start, Stop and the like, for all devices at once.
MIDIPACKET RealTimeMessage(MidiStatus status);
// The tempo, for those who follow the music queue.
MIDIPACKET TempoMetaPacket(const PLAYBACK_STUFF& timing, int32_t time);

// Sends the packets that are due by a time of the MIDI clock, as far as there is room.
void PlacePacketsOnMIDIQueue(Performance& performance, int32_t due_by, ODU before = ODU::max());
// Takes those before a position without sending them.
void plintproc(Performance& performance, ODU before);
// Ends the notes that sound.
void ReleaseHeldNotes(Performance& performance);
