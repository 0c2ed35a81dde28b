#include "app/devices/microphone/pitch_input.h"

#include "app/devices/microphone/pitch_rec.h"
#include "app/devices/midi/midi_system.h"
#include "app/shell/life/preferences.h"
#include "engine/playback/midi/lock.h"

namespace {

constexpr int16_t kUsualSource = INT16_MIN;

std::unique_ptr<Brightplay::PitchRec> gpRec;  // changed under the MidiLock
int16_t gInputSource = kUsualSource;

// Only stored.
int16_t gPitchRecVirtChannel = 0;
int16_t gAudioInputReverbType = 2, gAudioInputReverbLevel = 0, gAudioOutputSource = kUsualSource;
bool gAudioPlayThru = false;
int32_t gAudioRecordingLatency = 0;

constexpr int32_t kLongestRecognition = 100000;  // ms

const Preferences kMicrophoneSettings{
    Preference(636, gPitchRecVirtChannel),
    Preference(638, gMidiNoteRangeMin).within(0, 127),
    Preference(640, gMidiNoteRangeMax).within(0, 127),
    Preference(948, gInputSource),
    Preference(
        956, -gPitchRecTimeOffset, [] { return -gPitchRecTimeOffset; },
        [](int32_t ms) { gPitchRecTimeOffset = -ms; })
        .wide()
        .within(-kLongestRecognition, kLongestRecognition),
    Preference(960, gAudioInputReverbType),
    Preference(962, gAudioInputReverbLevel),
    Preference(964, gAudioOutputSource),
    Preference(966, gAudioPlayThru),
    Preference(968, gAudioRecordingLatency).wide(),
};

// The one before goes with the argument, after the lock.
void set_recogniser(std::unique_ptr<Brightplay::PitchRec> recogniser) {
    const MidiLock lock;
    gpRec.swap(recogniser);
}

bool is_listening() { return gpRec && gpRec->IsActive(); }

}  // namespace

bool InitializePitchRecService() {
    if (gpRec) return true;
    auto recogniser = std::make_unique<Brightplay::PitchRec>();
    if (!recogniser->Initialize(kSoundRate)) return false;
    if (gInputSource >= 0) recogniser->SetInputSource(gInputSource);
    recogniser->EnableVoiceRec(false);
    recogniser->EnablePitchBend(false);
    set_recogniser(std::move(recogniser));
    return true;
}

void DisposePitchRecService() { set_recogniser(nullptr); }

void EnablePitchRec(bool on) {
    if (on ? InitializePitchRecService() : gpRec != nullptr) gpRec->Enable(on);
}

std::unique_ptr<MIDI_IN_DEV> MakePitchRecDevice(MIDI_SYS& owner) {
    return std::make_unique<MIDI_IN_DEV>(owner, "Pitch Rec", 0, int16_t(0));
}

void PitchRecReceive(MIDI_IN_DEV& device) {
    if (!is_listening()) return;
    while (const std::optional<MIDIPACKET> heard = gpRec->GetMessage()) {
        const bool is_note = heard->starts_note() || heard->ends_note();
        if (!is_note || (heard->data1 >= gMidiNoteRangeMin && heard->data1 <= gMidiNoteRangeMax))
            device.ReceivePacket(*heard);
    }
}

std::string PitchRecInputName() {
    if (!is_listening()) return {};
    const std::vector<std::string> names = gpRec->GetInputSources();
    const size_t source = size_t(std::max(gpRec->GetInputSource(), 0));
    return source < names.size() ? names[source] : std::string();
}

int32_t PitchRecLevel() { return is_listening() ? gpRec->GetMeterLevel() : 0; }
