#include "app/devices/midi/system_choice.h"

#include <optional>

#include "app/devices/microphone/pitch_input.h"
#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/thru.h"
#include "app/devices/ports/port_service.h"
#include "app/devices/sound/bundle.h"
#include "app/devices/sound/internal_sound.h"
#include "app/shell/life/preferences.h"
#include "app/shell/life/start_up.h"
#include "app/tools/simple_entry/midi_entry.h"
#include "engine/playback/midi/audition.h"
#include "engine/playback/midi/lock.h"
#include "platform/windows/alerts.h"

namespace {

constexpr int kRetiredSystemAlert = 32307, kNoServiceAlert = 32308, kPortsFailedAlert = 32311;
constexpr int16_t kRetiredMidiSystem = 2;  // only in stored settings

struct StandingQueue {
    MidiQueue queue;
    int16_t slots;
};
constexpr StandingQueue kStandingQueues[] = {
    {kTimeCodeQueue, 500}, {kMovieQueue, 2}, {kStartQueue, 500}, {kThruQueue, 32}, {kTapQueue, 64}};

// Keeps the bundle bound between one user and the next.
std::optional<Brightplay::WAVBOX> standing_bundle;

void choose_first_system() {
    gCoreMIDIService = std::make_unique<COREMIDI_SERVICE>();
    gLaunchMIDISetupDialogAtAppStartup = gPrefMIDISystemID == kMidiSystemNotChosen;
    if ((gLaunchMIDISetupDialogAtAppStartup || gPrefMIDISystemID == kMidiPorts) && gCoreMIDIService->SignIn())
        return void(gPrefMIDISystemID = kMidiPorts);
    if (gPrefMIDISystemID == kNoMidiPorts) return;
    // That isn't chosen for good: where ports are there later, they are used.
    const int16_t missing = std::exchange(gPrefMIDISystemID, kMidiSystemNotChosen);
    if (missing == kMidiPorts || missing == kRetiredMidiSystem)
        platform::show_alert(platform::alert(missing == kMidiPorts ? kNoServiceAlert : kRetiredSystemAlert));
}

constexpr int16_t kStoredSendsClock = 1, kStoredSendsTimeCode = 2;

void set_stored_sync(int16_t bits) {
    MidiSyncMode = PlaySyncMode((bits & kStoredSendsClock ? kSyncSendsClock : 0) |
                                (bits & kStoredSendsTimeCode ? kSyncSendsTimeCode : 0));
}

const Preferences kMidiSystemSettings{
    Preference(
        192, 0, [] { return int16_t(SyncSendsClock(MidiSyncMode) ? kStoredSendsClock : 0); },
        set_stored_sync),
    Preference(194, gPrefMIDISystemID),
    Preference(634, gUsePitchRec),
    Preference(704, gMidiInLatency).wide().within(-kLongestInputLatency, kLongestInputLatency),
};

const StartUpStep kMidiLife(Stage::kEngine, InitMIDI, ExitMIDI);

}  // namespace

bool InitMIDI() {
    for (const auto [queue, slots] : kStandingQueues) allocMIDI(queue, slots);
    standing_bundle.emplace();
    choose_first_system();
    return SetMIDISystem(gPrefMIDISystemID);
}

void ExitMIDI() {
    InstallMIDISystem(nullptr);
    DisposePitchRecService();
    for (int16_t queue = 0; queue < kMidiQueues; ++queue) freeMIDI(MidiQueue(queue));
    ExitInternalSound();
    gCoreMIDIService.reset();
    standing_bundle.reset();
}

bool MIDISystemAvailable(MidiSystemID id) { return id == kMidiPorts && platform::MidiService::join(); }

bool SetMIDISystem(MidiSystemID id) {
    InstallMIDISystem(nullptr);
    InstallMIDISystem(id == kNoMidiPorts || id == kMidiSystemNotChosen ? std::make_unique<MIDI_SYS>()
                      : id == kMidiPorts                               ? MakePortSystem()
                                                                       : nullptr);
    if (!gMIDISystem && id == kMidiPorts) platform::show_alert(platform::alert(kPortsFailedAlert));
    return gMIDISystem != nullptr;
}

void InstallMIDISystem(std::unique_ptr<MIDI_SYS> system) {
    if (gMIDISystem) {
        UOrvenaMidiPlayer::DestroyInstance();
        MIDIEchoStop();
        gMIDISystem->Deactivate();
    }
    {
        const MidiLock lock;
        gMIDISystem.swap(system);
    }
    system.reset();
    if (gMIDISystem) gMIDISystem->SetUsePitchRec(gUsePitchRec);
    if (UseMidiThru()) MIDIEchoStart();
    UpdateMidiEntry();
}
