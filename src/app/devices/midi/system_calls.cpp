// The calls through which the rest of the program speaks to whichever MIDI system there is.
#include "app/devices/midi/midi_system.h"
#include "app/devices/sound/click.h"
#include "app/devices/sound/soft_synth.h"
#include "app/tools/simple_entry/asks.h"
#include "engine/playback/midi/lock.h"

namespace {

// These have no devices in the system's list: each group of channels counts as one.
bool is_counted_by_groups(MidiSystemID system) {
    return system == kGeneralMidiSounds || system == kSoftSynth || system == kHostedInstruments;
}

}  // namespace

bool HaveMIDISystem() {
    const MidiLock lock;
    return gMIDISystem != nullptr;
}

bool OKToSend() { return HaveMIDISystem(); }

bool HaveMidiInputs() { return gMIDISystem && gMIDISystem->HasInputs(); }

// ---- time

int32_t MidiInputTime() { return saturated<int32_t>(int64_t(timeMIDI(false)) - gMidiInLatency); }

int32_t timeMIDI(bool reset) {
    const MidiLock lock;
    if (reset) SetMIDITimer(0);
    return gMIDISystem && !reset ? gMIDISystem->GetMIDITime() : 0;
}

bool MidiClockCountsODU() {
    const MidiLock lock;
    return gMIDISystem && SyncCountsODU(gMIDISystem->sync_mode());
}

bool IsMidiClockRunning() {
    const MidiLock lock;
    return gMIDISystem && gMIDISystem->IsClockRunning();
}

void SetMIDITimer(int32_t time) {
    const MidiLock lock;
    if (gMIDISystem) gMIDISystem->SetMIDITimer(time);
}

int32_t GetMIDITimerBaseTime() {
    const MidiLock lock;
    return gMIDISystem ? gMIDISystem->GetMIDITimerBaseTime() : 0;
}

void syncMIDI(PlaySyncMode mode) {
    const MidiLock lock;
    if (gMIDISystem) gMIDISystem->SetSyncMode(mode);
}

void SetMidiFeeder(void (*feed)()) {
    const MidiLock lock;
    if (gMIDISystem) gMIDISystem->SetFeeder(feed);
}

bool HasMidiFeeder() {
    const MidiLock lock;
    return gMIDISystem && gMIDISystem->HasFeeder();
}

void WakeMidiClock() {
    const MidiLock lock;
    if (gMIDISystem) gMIDISystem->Wake();
}

// ---- starting, sending and stopping

bool startMIDI(bool run_clock) {
    if (gMIDISystem) gMIDISystem->StartMIDI(run_clock);
    return gMIDISystem != nullptr;
}

bool stopMIDI() {
    if (gMIDISystem) gMIDISystem->StopMIDI();
    return true;
}

bool TransmitPacketNow(const MIDIPACKET& packet) {
    const MidiLock lock;
    return gMIDISystem && gMIDISystem->TransmitPacketNow(packet);
}

void killMIDI(bool full) {
    const MidiLock lock;
    for (const MidiQueue queue :
         {kMusicQueue, kClickQueue, kTimeCodeQueue, kMovieQueue, kStartQueue, kTapQueue})
        zeroQueue(queue);
    if (gMIDISystem) gMIDISystem->AllNotesOff(false, full);
}

void panic() {
    if (gMIDISystem) gMIDISystem->AllNotesOff(true, false);
}

// Every system here sends each packet at once: none has anything to catch up on.
void DoSyncMIDISystem() {}

void CheckMIDIConnections(bool alert) {
    if (gMIDISystem)
        gMIDISystem->CheckDeviceConnections(alert ? MIDI_DEV::kFoundMissing | MIDI_DEV::kStillMissing : 0);
}

void OpenInternalClickSound() {
    if (gMIDISystem) gMIDISystem->click().AllocChannel();
}

void CloseInternalClickSound() {
    if (gMIDISystem) gMIDISystem->click().DisposeChannel();
}

// ---- channels

MidiSystemID GetCurrentMIDISystemID(bool consult_playback) {
    if (consult_playback && GetInternalSpeakerPlayback())
        return gSoftSynthSettings.inUse ? kSoftSynth : kGeneralMidiSounds;
    return gMIDISystem ? gMIDISystem->id() : kNoMidiPorts;
}

bool GetVirtualChannel(int16_t& virtual_channel, DeviceChannel of) {
    virtual_channel = -1;
    if (!gMIDISystem) return false;
    const MIDI_OUT_DEV* output = gMIDISystem->OutputWithID(of.device);
    const int64_t base = is_counted_by_groups(of.system) ? int64_t(of.device) * kChannelsOfDevice
                         : output                        ? output->base
                                                         : kUnmappedDevice;
    if (base < 0 || base + of.channel < 0 || base + of.channel >= kVirtualChannels) return false;
    virtual_channel = int16_t(base + of.channel);
    return true;
}

bool GetFirstDeviceIDForVirtChan(int16_t virtual_channel, DeviceChannel& out) {
    out = {};
    if (!gMIDISystem) return false;
    if (const MidiSystemID system = GetCurrentMIDISystemID(true); is_counted_by_groups(system))
        out = {system, virtual_channel / kChannelsOfDevice, int16_t(virtual_channel % kChannelsOfDevice)};
    else if (const MIDI_OUT_DEV* output = gMIDISystem->OutputOfChannel(virtual_channel))
        out = {system, output->id, int16_t(virtual_channel - output->base)};
    return out.system != kMidiSystemNotChosen;
}

bool VirtChanMapsToDeviceID(int16_t virtual_channel, int32_t device, int16_t& channel) {
    const MIDI_OUT_DEV* output = gMIDISystem ? gMIDISystem->OutputWithID(device) : nullptr;
    const bool maps = output && output->Serves(virtual_channel);
    channel = int16_t(maps ? virtual_channel - output->base : 0);
    return maps;
}
