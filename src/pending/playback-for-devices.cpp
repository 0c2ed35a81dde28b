#include "engine/playback/midi/asks.h"

// There is no MIDI system yet: nothing starts, and nothing is sent.
bool HaveMIDISystem() { return false; }
bool OKToSend() { return false; }
int32_t timeMIDI(bool) { return 0; }
bool MidiClockCountsODU() { return false; }
void SetMIDITimer(int32_t) {}
int32_t GetMIDITimerBaseTime() { return 0; }
void SetMidiFeeder(void (*)()) {}
void WakeMidiClock() {}
bool TransmitPacketNow(const MIDIPACKET&) { return false; }
void StartMovieWithMusic(int32_t) {}
bool startMIDI(bool) { return false; }
bool stopMIDI() { return true; }
void syncMIDI(PlaySyncMode) {}
void killMIDI(bool) {}
void panic() {}
void DoSyncMIDISystem() {}
void CheckMIDIConnections(bool) {}
bool IsMidiEchoOn() { return false; }
bool MIDIEchoStart() { return false; }
bool MIDIEchoStop() { return true; }
void OpenInternalClickSound() {}
void CloseInternalClickSound() {}
MidiSystemID GetCurrentMIDISystemID(bool) { return kNoMidiPorts; }
bool GetVirtualChannel(int16_t&, DeviceChannel) { return false; }
bool GetFirstDeviceIDForVirtChan(int16_t, DeviceChannel&) { return false; }
bool VirtChanMapsToDeviceID(int16_t, int32_t, int16_t&) { return false; }
bool GetInternalSpeakerPlayback() { return false; }
void SetInternalSpeakerPlayback(bool) {}
bool AllocInternalSound() { return false; }
void FreeInternalSound() {}
void InitInternalSound() {}
bool IsInternalSoundAllocated() { return false; }
void SetInternalSoundPatches(std::span<const TMX_PATCH, kVirtualChannels>) {}
