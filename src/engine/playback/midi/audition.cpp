#include "engine/playback/midi/audition.h"

#include <memory>
#include <utility>

#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/midi/queues.h"
#include "engine/playback/packets/patches.h"
#include "engine/playback/settings/channel_play_spec.h"
#include "engine/playback/settings/play_defaults.h"

namespace {

constexpr int16_t kAuditionSlots = 64;

std::unique_ptr<UOrvenaMidiPlayer> OrvenaMidiPlayer;

// A note whose end finds no room isn't begun.
void queue_note(int16_t channel, MIDI_NOTE note, int32_t time) {
    const MidiLock lock;
    if (RoomInQueue(kMusicQueue) < 2) return;
    EnQMInOrder(kMusicQueue, MIDIPACKET::Message(channel, kMidiNoteOn, note.key, note.velocity, time));
    EnQMInOrder(kMusicQueue,
                MIDIPACKET::Message(channel, kMidiNoteOff, note.key, 0,
                                    saturated<int32_t>(int64_t(time) + UOrvenaMidiPlayer::NoteDuration)));
}

}  // namespace

UOrvenaMidiPlayer& UOrvenaMidiPlayer::GetInstance() {
    if (!OrvenaMidiPlayer) OrvenaMidiPlayer = std::make_unique<UOrvenaMidiPlayer>();
    return *OrvenaMidiPlayer;
}

void UOrvenaMidiPlayer::DestroyInstance() { OrvenaMidiPlayer.reset(); }

void UOrvenaMidiPlayer::ReinitInstance() {
    DestroyInstance();
    GetInstance();
    PrepareInternalSound();
}

bool OrvenaMidiPlayerIsInitialized() { return OrvenaMidiPlayer != nullptr; }

UOrvenaMidiPlayer::~UOrvenaMidiPlayer() {
    StopMidi();
    if (owns_queue_ && !HasMidiFeeder()) freeMIDI(kMusicQueue);
    if (uses_internal_sound_) FreeInternalSound();
}

void UOrvenaMidiPlayer::Init() {
    if (HasMidiFeeder()) return;
    if (GetInternalSpeakerPlayback() && !std::exchange(has_asked_for_sound_, true))
        uses_internal_sound_ = AllocInternalSoundQuietly();
    SendWaitingNoteOffs(kMusicQueue);
    owns_queue_ = allocMIDI(kMusicQueue, kAuditionSlots);
    started_ = false;
    StartMidi();
    patches_ = OutputChannel::LoadAllChannelPatches();
    for (int16_t channel = 0; channel < kVirtualChannels; ++channel) SendPatch(channel, patches_[channel]);
}

void UOrvenaMidiPlayer::StartMidi() {
    if (started_ || HasMidiFeeder()) return;
    syncMIDI(kSyncSendsClock);
    started_ = startMIDI(true);
}

void UOrvenaMidiPlayer::StopMidi() {
    if (!std::exchange(started_, false) || HasMidiFeeder()) return;
    SendWaitingNoteOffs(kMusicQueue);
    stopMIDI();
}

void UOrvenaMidiPlayer::SendPatch(int16_t channel, TMX_PATCH patch) {
    patches_[channel] = patch;
    if (uses_internal_sound_ || GetSendPatchesBeforePlay(nullptr, true))
        Xmit(kSendAtOnce, patch, MIDIPACKET::Message(channel, kMidiProgram, 0));
}

// Since the last note another may have used the queue or stopped MIDI, and the instrument may have changed.
bool UOrvenaMidiPlayer::MakeReady(int16_t channel) {
    if (channel < 0 || channel >= kVirtualChannels || HasMidiFeeder()) return false;
    uint16_t slots, waiting;
    if (!started_ || !IsMidiClockRunning() || !reportMQ(kMusicQueue, slots, waiting)) Init();
    if (const TMX_PATCH patch = OutputChannel::LoadChannelPatch(channel); patch != patches_[channel])
        SendPatch(channel, patch);
    return started_;
}

void UOrvenaMidiPlayer::PlayMidiNote(int16_t channel, uint8_t key, uint8_t velocity) {
    if (MakeReady(channel)) queue_note(channel, {key, velocity}, timeMIDI(false));
}

void UOrvenaMidiPlayer::PlayMidiNotes(int16_t channel, std::span<const MIDI_NOTE> notes) {
    if (!MakeReady(channel)) return;
    for (const MIDIPACKET& packet :
         KC_ChannelPlaySpec(uint16_t(channel)).CompileInitialPackets(KC_GlobalPlaySpec::of_document()))
        Xmit(kSendAtOnce, packet);
    const int32_t now = timeMIDI(false);
    for (const MIDI_NOTE note : notes) queue_note(channel, note, now);
}

void UOrvenaMidiPlayer::ArpegMidiNotes(int16_t channel, std::span<const MIDI_NOTE> notes) {
    if (!MakeReady(channel)) return;
    int64_t time = timeMIDI(false);
    for (const MIDI_NOTE note : notes)
        queue_note(channel, note, saturated<int32_t>(std::exchange(time, time + NoteDuration)));
}
