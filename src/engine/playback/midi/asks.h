#pragma once

#include <cstdint>
#include <span>

#include "engine/playback/midi/packet.h"
#include "engine/playback/midi/sync.h"
#include "engine/records/midi_patch.h"

// ---- app/devices: the MIDI system. Without one these do nothing, and answer false or 0.

// -- Any thread

bool HaveMIDISystem();
bool OKToSend();
// The MIDI clock: ms, or ODU while it follows a clock or taps. `reset` sets it to 0 first.
int32_t timeMIDI(bool reset);
bool MidiClockCountsODU();
bool IsMidiClockRunning();
void SetMIDITimer(int32_t time);
int32_t GetMIDITimerBaseTime();

// From now on the clock thread calls `feed` every 8 ms, under the MidiLock, while the system is started. Null
// ends that: without a feeder the thread sleeps until a queued packet is due.
void SetMidiFeeder(void (*feed)());
bool HasMidiFeeder();
// Makes the clock thread look at the queues again.
void WakeMidiClock();
bool TransmitPacketNow(const MIDIPACKET& packet);
// The movie's start packet has fallen due.
void StartMovieWithMusic(int32_t now);

// -- The main thread, holding no MidiLock

// Empties the input, music, click and tap queues and sets the clock to 0; it counts only with `run_clock`.
bool startMIDI(bool run_clock);
// Ends the sounding notes, unless MIDI thru keeps the system going.
bool stopMIDI();
void syncMIDI(PlaySyncMode mode);
// Drops what waits to be sent and ends the sounding notes; `full` also takes back effects and reverb.
void killMIDI(bool full);
// Ends every note everywhere, also those that the program didn't start.
void panic();
void DoSyncMIDISystem();
void CheckMIDIConnections(bool alert);

bool IsMidiEchoOn();
bool MIDIEchoStart();
bool MIDIEchoStop();

// The sound of kInternalClickChannel.
void OpenInternalClickSound();
void CloseInternalClickSound();

enum MidiSystemID : int16_t {
    kMidiSystemNotChosen = -1,
    kNoMidiPorts = 0,
    kGeneralMidiSounds = 5,  // an internal output
    kMidiPorts = 6,
    kSoftSynth = 7,  // an internal output
    kHostedInstruments = 102,
};
// With `consult_playback` it is the internal output while the music goes there.
MidiSystemID GetCurrentMIDISystemID(bool consult_playback);

// Where a virtual channel leads.
struct DeviceChannel {
    MidiSystemID system = kMidiSystemNotChosen;
    int32_t device = 0;
    int16_t channel = 0;
    bool operator==(const DeviceChannel&) const = default;
};
bool GetVirtualChannel(int16_t& virtual_channel, DeviceChannel of);
bool GetFirstDeviceIDForVirtChan(int16_t virtual_channel, DeviceChannel& out);
bool VirtChanMapsToDeviceID(int16_t virtual_channel, int32_t device, int16_t& channel);

// Whether the music goes to the internal sound instead of the ports.
bool GetInternalSpeakerPlayback();
void SetInternalSpeakerPlayback(bool on);

// The internal sound counts its users: each true answer wants one FreeInternalSound. Allocate before
// startMIDI.
bool AllocInternalSound();
bool AllocInternalSoundQuietly();  // tells the person of no trouble with the SoundFont
// Soon it begins to load in the background, if the music goes there, so that its first user needn't wait.
void PrepareInternalSound();
void FreeInternalSound();
void InitInternalSound();
bool IsInternalSoundAllocated();
// One for each virtual channel.
void SetInternalSoundPatches(std::span<const TMX_PATCH, kVirtualChannels> patches);
