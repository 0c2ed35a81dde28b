#include "app/devices/host/virtual_instruments.h"

#include <algorithm>
#include <utility>

#include "app/devices/midi/devices.h"
#include "app/devices/sound/internal_sound.h"
#include "app/devices/sound/soft_synth.h"
#include "app/shell/life/start_up.h"
#include "app/shell/notices.h"
#include "engine/playback/midi/lock.h"
#include "engine/playback/notices.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/store/undo/edits.h"
#include "platform/texts.h"

using platform::Instrument;

namespace {

constexpr int kReverbBank = 0;
constexpr char kReverbPreset[] = "reverb";  // any other text will do

std::unique_ptr<VirtualInstrumentHost> registered_host;

int bank_of(int16_t channel) { return channel < 0 ? 0 : channel / kChannelsOfDevice + 1; }

}  // namespace

VirtualInstrumentHost::VirtualInstrumentHost() : storing_([this] { store_presets(); }) {
    device_->StartSoundOut();
    FollowDocument();
}

VirtualInstrumentHost::~VirtualInstrumentHost() { CloseAllVirtualInstrumentEditWindows(); }

// ---- banks

bool VirtualInstrumentHost::SetTargetUnit(int bank, uint32_t plug_in, const std::string& preset) {
    if (!is_bank(bank)) return false;
    const bool filled = fill(bank, plug_in, preset);
    banks_[bank].dirty = filled || !plug_in;  // what the document says of a missing one stays
    store_presets();
    return filled;
}

bool VirtualInstrumentHost::fill(int bank, uint32_t plug_in, const std::string& preset) {
    std::unique_ptr<Instrument> instrument = plug_in ? Instrument::start(plug_in, kSoundRate) : nullptr;
    const bool filled = instrument != nullptr;
    if (filled) {
        if (!preset.empty()) instrument->restore(preset);
        instrument->on_edit = [this, bank] { banks_[bank].dirty = true, storing_.once(0); };
    }
    banks_[bank].editor.reset();
    std::unique_ptr<Instrument> before;  // goes after the lock
    const MidiLock lock;
    // Whoever plays these channels now won't hear of the ends of their notes.
    if (VIRTUAL_OUT_DEV* sound = GetInternalSoundDevice()) sound->TurnOffLoggedNotes();
    before = device_->Put(bank - 1, std::move(instrument));
    return filled;
}

BankInfo VirtualInstrumentHost::GetBankInfo(int bank) const {
    const Instrument* in_bank = instrument(bank);
    return in_bank ? BankInfo{in_bank->id(), in_bank->name()} : BankInfo();
}

std::string VirtualInstrumentHost::GetPreset(int bank) const {
    return instrument(bank) ? instrument(bank)->state() : std::string();
}

int VirtualInstrumentHost::GetLatency(int bank) const {
    return instrument(bank) ? instrument(bank)->latency() * 1000 / kSoundRate : 0;
}

int VirtualInstrumentHost::DetermineMaxPluginLatency() const {
    int most = 0;
    for (int bank = 1; bank <= kSoundBanks; ++bank) most = std::max(most, GetLatency(bank));
    return most;
}

bool VirtualInstrumentHost::SetOfflineRender(int bank, bool offline) const {
    return !instrument(bank) || instrument(bank)->set_offline(offline);
}

void VirtualInstrumentHost::UseReverb(bool use) {
    if (LoadBankPreset(kReverbBank).empty() == use) {
        Edit edit(kUndoNameQuiet);
        SaveBankPreset(kReverbBank, use ? kReverbPreset : "");
        edit.end();
    }
    // A score that is still being made gets its sounds with its window.
    if (document_ == CurrOrvenaDocClass::CurrentOrvenaDocument) FollowDocument();
}

// ---- editors

void VirtualInstrumentHost::ShowBankEditWindow(int bank, InstrumentEditor::Kind kind) {
    if (!instrument(bank)) return;
    const int last = bank * kChannelsOfDevice;
    if (!banks_[bank].editor)
        banks_[bank].editor = std::make_unique<InstrumentEditor>(
            *instrument(bank),
            platform::fill_text(platform::text(10258, 27), {bank, last - kChannelsOfDevice + 1, last}), kind);
    banks_[bank].editor->window().show();
}

void VirtualInstrumentHost::CloseAllVirtualInstrumentEditWindows() {
    for (Bank& bank : banks_) bank.editor.reset();
}

// ---- the document

void VirtualInstrumentHost::FollowDocument() {
    if (document_ != CurrOrvenaDocClass::CurrentOrvenaDocument)
        for (Bank& bank : banks_) bank.dirty = false;
    document_ = CurrOrvenaDocClass::CurrentOrvenaDocument;
    for (int number = 0; number <= kSoundBanks; ++number) {
        std::string preset = LoadBankPreset(uint16_t(number));
        Bank& bank = banks_[number];
        if (preset == bank.preset) continue;
        bank.preset = std::move(preset);
        if (number == kReverbBank)
            device_->uses_reverb = !bank.preset.empty();
        else if (device_->Restore(number - 1, bank.preset)) {
            if (bank.editor) bank.editor->ShowValues();
        } else if (const uint32_t plug_in = Instrument::of_state(bank.preset); plug_in || instrument(number))
            fill(number, plug_in, bank.preset);
    }
    FollowTracks();
}

void VirtualInstrumentHost::DocumentClosing(int16_t document) {
    if (document == document_) CloseAllVirtualInstrumentEditWindows();
}

void VirtualInstrumentHost::FollowTracks() {
    const KC_PlaySpecHandler& tracks = gPlaySpecHandler;
    for (const auto& clip : device_->audio.clips())
        for (int16_t slot = 0; slot < tracks.CountSlots(); ++slot)
            if (tracks.GetIUTrackType(slot) == kAudioTrack &&
                tracks.GetStaffNumFromStaffIndex(slot) == clip->staff)
                clip->audible =
                    !tracks.GetStaffMute(slot) && (!tracks.ScanForSolo() || tracks.GetStaffSolo(slot));
}

void VirtualInstrumentHost::store_presets() {
    if (document_ != CurrOrvenaDocClass::CurrentOrvenaDocument) return;
    Edit edit(kUndoNameQuiet);
    for (int number = 1; number <= kSoundBanks; ++number) {
        Bank& bank = banks_[number];
        if (!std::exchange(bank.dirty, false)) continue;
        bank.preset = GetPreset(number);
        SaveBankPreset(uint16_t(number), bank.preset);
    }
    edit.end();
}

// ---- the one that is registered

VirtualInstrumentHost* GetRegisteredVirtualInstrumentHost() { return registered_host.get(); }

void RegisterVirtualInstrumentHost(std::unique_ptr<VirtualInstrumentHost> host) {
    const MidiLock lock;
    registered_host.swap(host);
}

std::string GetVirtualInstrumentNameForVirtualChannel(int16_t channel) {
    return registered_host ? registered_host->GetBankInfo(bank_of(channel)).name : std::string();
}

bool CanPopEditWindowByVirtualChannel(int16_t channel) {
    return registered_host && registered_host->CanShowBankEditWindow(bank_of(channel));
}

void PopEditWindowByVirtualChannel(int16_t channel) {
    if (registered_host) registered_host->ShowBankEditWindow(bank_of(channel));
}

void SetUseReverb(bool use) {
    if (registered_host) registered_host->UseReverb(use);
}

bool SendToVirtualInstrument(const MIDIPACKET& packet) {
    return registered_host && registered_host->device().TransmitPacket(packet);
}

namespace {

template <void (VirtualInstrumentHost::*act)()>
void tell_host() {
    if (registered_host) (registered_host.get()->*act)();
}

const Listener kHostFollowsWindow(notices::window_selected, Turn::kPalettes,
                                  tell_host<&VirtualInstrumentHost::FollowDocument>);
const Listener kHostFollowsUndo(notices::records_restored, Turn::kPalettes,
                                tell_host<&VirtualInstrumentHost::FollowDocument>);
const Listener kHostHearsOfClosing(notices::document_closes, Turn::kPalettes, [](int16_t document) {
    if (registered_host) registered_host->DocumentClosing(document);
});
const Listener kHostFollowsTracks(notices::play_setting_changed, Turn::kPalettes,
                                  [](const PlaySettingChange&) {
                                      tell_host<&VirtualInstrumentHost::FollowTracks>();
                                  });
const Listener kHostFollowsOutput(notices::playback_called, Turn::kEngine, [] {
    if (registered_host) registered_host->device().StartSoundOut();
});
const Listener kClipsPlay(notices::playback_starts, Turn::kEngine, [](MEASPOINT, int16_t, ODU) {
    tell_host<&VirtualInstrumentHost::FollowTracks>();
    if (registered_host) registered_host->device().PlayAudio(true);
});
const Listener kClipsRest(notices::playback_ends, Turn::kEngine, [] {
    if (registered_host) registered_host->device().PlayAudio(false);
});

const StartUpStep kHostGoes(Stage::kPalettes, {}, [] { RegisterVirtualInstrumentHost(nullptr); });

}  // namespace
