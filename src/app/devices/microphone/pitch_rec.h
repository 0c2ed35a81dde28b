#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "app/devices/sound/bundle.h"
#include "engine/playback/midi/packet.h"

namespace Brightplay {

// The audio bundle's recogniser of pitches. Until it is initialised all calls answer false, 0 or nothing.
// IsActive, GetMessage and GetMeterLevel are for any one thread; the rest is the main thread's.
class PitchRec {
public:
    ~PitchRec() { Free(); }

    // False without the bundle, or without a sound input.
    bool Initialize(int32_t rate);
    // The microphone is open only meanwhile.
    bool Enable(bool on);
    bool IsActive() const { return enabled_; }

    // The oldest that waits; its time is its age in ms.
    std::optional<MIDIPACKET> GetMessage();
    int32_t GetMeterLevel() const { return Get(wavbox::kRecogniserLevel); }  // 0 to 127

    std::vector<std::string> GetInputSources() const;
    // A place among them; -1: none was chosen.
    int32_t GetInputSource() const { return source_; }
    bool SetInputSource(int32_t source);

    int32_t GetMicVolume() const { return Get(wavbox::kRecogniserVolume); }  // of 256
    bool SetMicVolume(int32_t volume) { return Set(wavbox::kRecogniserVolume, volume); }
    bool GetPlayThru() const { return Get(wavbox::kRecogniserPlaysThrough); }
    bool SetPlayThru(bool on) { return Set(wavbox::kRecogniserPlaysThrough, on); }
    void SetA_Frequency(int32_t hz) { Set(wavbox::kRecogniserPitchOfA, hz); }
    void EnableVoiceRec(bool on) { Set(wavbox::kRecogniserHearsVoice, on); }
    void EnablePitchBend(bool on) { Set(wavbox::kRecogniserSendsBends, on); }
    void SetNoteOffThreshold(int32_t level) { Set(wavbox::kRecogniserOffThreshold, level); }
    void SetWaveType(int32_t type) { Set(wavbox::kRecogniserWaveType, type); }

private:
    bool Set(wavbox::RecogniserParameter parameter, int32_t value);
    int32_t Get(wavbox::RecogniserParameter parameter) const;
    void Free();

    WAVBOX hold_;
    const WAVBOX::Functions* bundle_ = nullptr;
    void* handle_ = nullptr;
    int32_t source_ = -1;
    std::atomic<bool> enabled_ = false;
};

}  // namespace Brightplay
