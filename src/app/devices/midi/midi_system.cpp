#include "app/devices/midi/midi_system.h"

#include <algorithm>

#include "app/devices/microphone/pitch_input.h"
#include "app/devices/midi/thru.h"
#include "app/devices/sound/click.h"
#include "app/devices/sound/internal_sound.h"
#include "app/shell/commands/key_state.h"
#include "engine/playback/midi/lock.h"

namespace {

constexpr int kFeedingMs = 8, kPitchPollMs = 8, kSpaceBarPollMs = 2;
constexpr uint8_t kSpaceBarKey = 60, kSpaceBarVelocity = 60;

}  // namespace

MIDI_SYS::MIDI_SYS(MidiSystemID id)
    : id_(id), space_bar_timer_([this] { PollSpaceBar(); }), thread_([this] { return DoBackgroundTasks(); }) {
    auto click = std::make_unique<SOUND_MGR_OUT_DEV>();
    click_ = click.get();
    AddOutput(std::move(click));
    pitch_device_ = MakePitchRecDevice(*this);
}

MIDI_SYS::~MIDI_SYS() = default;

void MIDI_SYS::AddOutput(std::unique_ptr<MIDI_OUT_DEV> device) {
    const MidiLock lock;
    outputs_.push_back(std::move(device));
}

void MIDI_SYS::AddInput(std::unique_ptr<MIDI_IN_DEV> device) { inputs_.push_back(std::move(device)); }

bool MIDI_SYS::HasInputs() const {
    return uses_pitch_rec_ ||
           std::ranges::any_of(inputs_, [](const auto& input) { return input->base >= 0; });
}

bool MIDI_SYS::IsInputConnected() const {
    return uses_pitch_rec_ || std::ranges::any_of(inputs_, [](const auto& input) {
               return input->base >= 0 && input->CheckConnection() == MIDI_DEV::kConnected;
           });
}

bool MIDI_SYS::IsOutputConnected() const {
    return std::ranges::any_of(outputs_, [this](const auto& output) {
        return output.get() != click_ && output->base >= 0 &&
               output->CheckConnection() == MIDI_DEV::kConnected;
    });
}

// ---- starting and stopping

void MIDI_SYS::StartMIDI(bool run_clock) {
    const bool inside = IsInternalSoundAllocated();
    ResetInternalSound();
    // Notes of MIDI thru would never be ended by the other output.
    if (active_ && inside != sounds_inside_) AllNotesOff(false, false);
    {
        const MidiLock lock;
        sounds_inside_ = inside;
    }
    if (outside_.mode == kSyncToTaps && ExternalSyncTapUseSpaceBar) space_bar_timer_.repeat(kSpaceBarPollMs);
    Activate();
    if (run_clock) RunClock(true);
}

void MIDI_SYS::StopMIDI() {
    space_bar_timer_.stop();
    if (IsMidiEchoOn()) return;
    Deactivate();
    const MidiLock lock;
    sounds_inside_ = false;
}

void MIDI_SYS::Activate() {
    if (active_) return Reset();
    if (!sounds_inside_) CheckDeviceConnections(MIDI_DEV::kFoundMissing);
    {
        const MidiLock lock;
        active_ = true;
        Reset();
    }
    if (uses_pitch_rec_) SwitchPitchRec(true);
}

void MIDI_SYS::Deactivate() {
    if (!active_) return;
    if (polls_pitch_rec_) SwitchPitchRec(false);
    const MidiLock lock;
    active_ = false;
    AllNotesOff(false, false);
    RunClock(false);
}

void MIDI_SYS::Reset() {
    const MidiLock lock;
    for (const MidiQueue queue : {kMusicQueue, kClickQueue}) SendWaitingNoteOffs(queue);
    for (const MidiQueue queue : {kInputQueue, kTapQueue}) zeroQueue(queue);
    SetMIDITimer(0);
    outside_.Rest();
}

void MIDI_SYS::SetUsePitchRec(bool use) {
    uses_pitch_rec_ = use;
    if (active_ && use != polls_pitch_rec_) SwitchPitchRec(use);
}

void MIDI_SYS::SwitchPitchRec(bool on) {
    if (on) EnablePitchRec(true);
    {
        const MidiLock lock;
        polls_pitch_rec_ = on;
    }
    if (!on) EnablePitchRec(false);
    Wake();
}

void MIDI_SYS::AllNotesOff(bool all_notes, bool full) {
    const auto silence = [&](VIRTUAL_OUT_DEV& device) {
        all_notes ? device.TurnOffAllNotes() : device.TurnOffLoggedNotes();
        device.SendNoteOffChannelMsg(full);
    };
    if (!sounds_inside_)
        for (const auto& output : outputs_) silence(*output);
    else
        silence(*click_);
    if (VIRTUAL_OUT_DEV* inside = GetInternalSoundDevice(); inside && (sounds_inside_ || all_notes))
        silence(*inside);
}

// ---- time

int32_t MIDI_SYS::OwnTime() const {
    // After 24 days it wraps around, as its 32 bits must.
    return clock_origin_ ? int32_t(platform::monotonic_ms() - *clock_origin_) : stopped_time_;
}

void MIDI_SYS::RunClock(bool run) {
    const MidiLock lock;
    if (run == IsClockRunning()) return;
    stopped_time_ = OwnTime();
    clock_origin_ = run ? std::optional(platform::monotonic_ms() - stopped_time_) : std::nullopt;
    Wake();
}

void MIDI_SYS::SetSyncMode(PlaySyncMode mode) {
    outside_.mode = mode;
    Wake();
}

// Movies keep no time of their own: they play by this clock.
int32_t MIDI_SYS::GetMIDITime() const {
    const int32_t own = OwnTime();
    return outside_.Leads() ? outside_.TimeAt(own) : own;
}

void MIDI_SYS::SetMIDITimer(int32_t time) {
    base_time_ = LastTimeRTU = time;
    next_feeding_ = 0;
    if (SyncCountsODU(outside_.mode))
        outside_.SetTime(ODU(time), OwnTime());
    else if (IsClockRunning())
        clock_origin_ = platform::monotonic_ms() - time;
    else
        stopped_time_ = time;
    Wake();
}

void MIDI_SYS::SetFeeder(void (*feed)()) {
    feed_ = feed;
    next_feeding_ = 0;
    Wake();
}

// Answers when it has something to do again.
std::optional<int64_t> MIDI_SYS::DoBackgroundTasks() {
    const MidiLock lock;
    if (!active_) return {};
    const int64_t now = platform::monotonic_ms();
    std::optional<int64_t> next;
    const auto not_after = [&next](int64_t time) { next = std::min(next.value_or(time), time); };

    if (polls_pitch_rec_ && pitch_device_) PitchRecReceive(*pitch_device_), not_after(now + kPitchPollMs);
    if (feed_) {
        if (now >= next_feeding_) next_feeding_ = now + kFeedingMs, feed_();
        not_after(next_feeding_);
    }
    const auto due = outside_.IsAwaited() ? DeQXmit(kThruQueue) : DeQXmit();
    // Only of the own clock is it known when it will get there.
    if (due && IsClockRunning()) not_after(outside_.Leads() ? now + 1 : *clock_origin_ + *due);
    return next;
}

// ---- packets

bool MIDI_SYS::TransmitPacketNow(const MIDIPACKET& packet) {
    if (packet.virtChan == kInternalClickChannel) return click_->TransmitPacket(packet, false);
    const bool sent = std::ranges::all_of(
        outputs_, [&](const auto& output) { return output->TransmitPacket(packet, sounds_inside_); });
    if (!sounds_inside_) return sent;
    VIRTUAL_OUT_DEV* inside = GetInternalSoundDevice();
    return inside && inside->TransmitPacket(packet, false);
}

void MIDI_SYS::ReceivePacket(MIDIPACKET packet, const MIDI_IN_DEV* source) {
    const int32_t now = OwnTime();
    const OutsideClock::Verdict verdict = outside_.Hear(packet, now);
    if (verdict.needs_time) RunClock(true);
    if (outside_.Leads()) Wake();
    if (!verdict.is_input) return;

    const bool recognised = source && source == pitch_device_.get();
    const int64_t age = recognised ? int64_t(packet.time) - gPitchRecTimeOffset : gMidiInLatency;
    packet.time = saturated<int32_t>(GetMIDITime() - age);
    packet.position = PositionAt(kMusicQueue, packet.time);
    EnQM(kInputQueue, packet, true);
    const int16_t echo = EchoChannelOf(packet, source);
    if (!IsMidiEchoOn()) return;
    packet.time = kMidiNow;
    packet.position = 0;
    packet.virtChan = echo;
    // A burst outruns the clock thread, and what gave way might be the end of a note.
    if (RoomInQueue(kThruQueue) == 0) DeQXmit(kThruQueue);
    EnQM(kThruQueue, packet, true);
}

int16_t MIDI_SYS::EchoChannelOf(const MIDIPACKET& packet, const MIDI_IN_DEV* source) {
    const int16_t echo = GetMidiEchoVirtChannel(packet.virtChan);
    const bool is_pedal = packet.command() == kMidiController && packet.data1 == kSustainPedal;
    if (!is_pedal && !packet.starts_note() && !packet.ends_note()) return echo;
    const Held held{source, packet.virtChan, is_pedal, packet.data1};
    // Pedals tell each movement; while one is down it stays where it went down.
    if (is_pedal && packet.data2 > 0) return held_.try_emplace(held, echo).first->second;
    if (packet.starts_note()) return held_[held] = echo;
    const auto ended = held_.extract(held);
    return ended ? ended.mapped() : echo;
}

void MIDI_SYS::ReleaseKeysOf(const MIDI_IN_DEV& source) {
    const MidiLock lock;
    for (const auto& [held, echo] : std::map(held_))
        if (held.source == &source)
            ReceivePacket(
                MIDIPACKET::Message(held.channel, held.is_pedal ? kMidiController : kMidiNoteOff, held.key),
                &source);
}

void MIDI_SYS::PollSpaceBar() {
    const bool down = GetTamsorKeyState(TMXMODKEY_SPACE);
    if (down == std::exchange(space_bar_down_, down)) return;
    const MidiLock lock;
    ReceivePacket(
        MIDIPACKET::Message(0, down ? kMidiNoteOn : kMidiNoteOff, kSpaceBarKey, down ? kSpaceBarVelocity : 0),
        nullptr);
}

const MIDI_OUT_DEV* MIDI_SYS::OutputWithID(int32_t device) const {
    const auto found =
        std::ranges::find_if(outputs_, [&](const auto& output) { return output->id == device; });
    return found == outputs_.end() ? nullptr : found->get();
}

const MIDI_OUT_DEV* MIDI_SYS::OutputOfChannel(int16_t channel) const {
    const auto found =
        std::ranges::find_if(outputs_, [&](const auto& output) { return output->Serves(channel); });
    return found == outputs_.end() ? nullptr : found->get();
}
