#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "app/devices/midi/devices.h"
#include "app/devices/midi/outside_clock.h"
#include "engine/playback/midi/asks.h"
#include "engine/playback/midi/queues.h"
#include "platform/clock_thread.h"
#include "platform/event_loop.h"

class SOUND_MGR_OUT_DEV;

// Other threads read these: change them under a MidiLock.
inline int32_t gMidiInLatency = 0;         // ms by which input is older than it seems
inline int32_t gPitchRecTimeOffset = -60;  // ms
inline constexpr int32_t kLongestInputLatency = 100000;

// The devices, the MIDI clock and the thread that sends what is due. As it stands it has no ports; the system
// with ports derives from it and adds them. The main thread starts and stops it, holding no MidiLock.
class MIDI_SYS {
public:
    explicit MIDI_SYS(MidiSystemID id = kNoMidiPorts);
    virtual ~MIDI_SYS();

    MidiSystemID id() const { return id_; }
    void AddOutput(std::unique_ptr<MIDI_OUT_DEV> device);
    void AddInput(std::unique_ptr<MIDI_IN_DEV> device);
    bool HasInputs() const;  // that notes can come from
    bool IsInputConnected() const;
    bool IsOutputConnected() const;  // to which music can go
    // Of which MIDI_DEV::Connection the person is told.
    virtual void CheckDeviceConnections(int16_t /*alert_bits*/) {}
    SOUND_MGR_OUT_DEV& click() { return *click_; }

    // ---- starting and stopping

    void StartMIDI(bool run_clock);
    void StopMIDI();
    void Activate();
    void Deactivate();
    void SetUsePitchRec(bool use);
    void AllNotesOff(bool all_notes, bool full);

    // ---- any thread, under the MidiLock

    bool IsClockRunning() const { return clock_origin_.has_value(); }
    PlaySyncMode sync_mode() const { return outside_.mode; }
    void SetSyncMode(PlaySyncMode mode);
    int32_t GetMIDITime() const;
    void SetMIDITimer(int32_t time);
    int32_t GetMIDITimerBaseTime() const { return base_time_; }
    void SetFeeder(void (*feed)());
    bool HasFeeder() const { return feed_ != nullptr; }
    void Wake() { thread_.wake(); }

    bool TransmitPacketNow(const MIDIPACKET& packet);
    // `source` is null for the computer's keyboard. From pitch recognition the packet's time is its age in
    // ms.
    void ReceivePacket(MIDIPACKET packet, const MIDI_IN_DEV* source);
    // A keyboard that went away lets go of its keys.
    void ReleaseKeysOf(const MIDI_IN_DEV& source);

    // The first that fits, or null.
    const MIDI_OUT_DEV* OutputWithID(int32_t device) const;
    const MIDI_OUT_DEV* OutputOfChannel(int16_t virtual_channel) const;

protected:
    // The main thread alone changes them.
    std::vector<std::unique_ptr<MIDI_OUT_DEV>> outputs_;
    std::vector<std::unique_ptr<MIDI_IN_DEV>> inputs_;

private:
    // A key or a pedal.
    struct Held {
        const MIDI_IN_DEV* source;
        int16_t channel;
        bool is_pedal;
        uint8_t key;
        auto operator<=>(const Held&) const = default;
    };

    std::optional<int64_t> DoBackgroundTasks();
    int16_t EchoChannelOf(const MIDIPACKET& packet, const MIDI_IN_DEV* source);
    int32_t OwnTime() const;
    void RunClock(bool run);
    void Reset();
    void SwitchPitchRec(bool on);
    void PollSpaceBar();

    const MidiSystemID id_;
    SOUND_MGR_OUT_DEV* click_;  // among the outputs
    std::unique_ptr<MIDI_IN_DEV> pitch_device_;
    // With the channel where each is heard: it ends there, though the person may work elsewhere by then.
    std::map<Held, int16_t> held_;

    bool active_ = false;
    bool sounds_inside_ = false;  // the internal sound takes the music, the ports only what synchronises
    bool uses_pitch_rec_ = false, polls_pitch_rec_ = false;

    std::optional<int64_t> clock_origin_;  // the monotonic ms of MIDI time 0, while the clock runs
    int32_t stopped_time_ = 0, base_time_ = 0;
    OutsideClock outside_;

    void (*feed_)() = nullptr;
    int64_t next_feeding_ = 0;

    platform::Timer space_bar_timer_;
    bool space_bar_down_ = false;

    platform::ClockThread thread_;
};

// Null when none could start. The main thread changes it, under the MidiLock.
inline std::unique_ptr<MIDI_SYS> gMIDISystem;
