#include "app/devices/sound/soft_synth.h"

#include <algorithm>
#include <utility>

#include "app/devices/notices.h"
#include "app/devices/sound/bundle_synth.h"
#include "app/devices/sound/patch_names.h"
#include "app/devices/sound/sound_font.h"
#include "app/shell/life/start_up.h"
#include "engine/playback/midi/lock.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10254-sound-fonts.h"

namespace {

// The clock thread reads the first two under the MidiLock.
std::unique_ptr<BundleSynth> shared_synth;
int32_t shared_extra_latency = 0;
int holds_on_synth = 0;
int32_t untold_sound_font_trouble = 0;  // a text

ORVENAFILE patch_name_file;

// The one before goes with the argument, after the lock.
void share_synth(std::unique_ptr<BundleSynth> synth) {
    const MidiLock lock;
    shared_synth.swap(synth);
}

void forget_patch_names() {
    if (patch_name_file.OrvenaFileExists()) patch_name_file.DeleteOrvenaFile();
    patch_name_file.Clear();
}

bool make_shared_synth(const SynthOrder& order) {
    std::optional<SynthDelivery> delivery;
    while (!delivery) {
        if (shared_synth) return true;
        delivery = DeliverSynth(order);
    }
    untold_sound_font_trouble = 0;
    if (delivery->soundFontFailed) {
        SoundFontSelect::SetToDefaultSoundFont();
        untold_sound_font_trouble = delivery->synth                       ? kChosenSoundFontUnread
                                    : SoundFontSelect::IsValidSoundFont() ? kStandardSoundFontUnread
                                                                          : kNoSoundFont;
    }
    share_synth(std::move(delivery->synth));
    return shared_synth != nullptr;
}

const StartUpStep kSoftSynthEnds(Stage::kSettings, {}, [] {
    gSoftSynthSettings = {};
    untold_sound_font_trouble = 0;
    forget_patch_names();
});

}  // namespace

SOFTSYNTH_DEV::SOFTSYNTH_DEV() { ++holds_on_synth; }

SOFTSYNTH_DEV::~SOFTSYNTH_DEV() {
    if (--holds_on_synth == 0) share_synth(nullptr);
}

BundleSynth* SOFTSYNTH_DEV::synth() { return shared_synth.get(); }

SynthOrder SOFTSYNTH_DEV::OrderForListening() {
    return {SoundFontSelect::GetSoundFontFileRep(), SoundFontSelect::DefaultSoundFont(), true};
}

bool SOFTSYNTH_DEV::MakeForListening() { return make_shared_synth(OrderForListening()); }

bool SOFTSYNTH_DEV::ISOFTSYNTH_DEV() {
    make_shared_synth({SoundFontSelect::GetSoundFontFileRep(), SoundFontSelect::DefaultSoundFont()});
    TellOfSoundFont();
    return shared_synth != nullptr;
}

void SOFTSYNTH_DEV::TellOfSoundFont() {
    if (const int32_t text = std::exchange(untold_sound_font_trouble, 0))
        TmxMessageBox(nullptr, kStopSign, text);
}

bool SOFTSYNTH_DEV::SetSoundFont() {
    if (!shared_synth || !shared_synth->Load(SoundFontSelect::GetSoundFontFileRep())) return false;
    forget_patch_names();
    notices::midi_outputs_changed();
    return true;
}

bool SOFTSYNTH_DEV::Enable() { return shared_synth && shared_synth->Set(wavbox::kSynthOn, true); }

void SOFTSYNTH_DEV::Disable() {
    if (shared_synth) shared_synth->Set(wavbox::kSynthOn, false);
}

int32_t SOFTSYNTH_DEV::GetSourceVolume() const {
    return shared_synth ? shared_synth->Get(wavbox::kSynthVolume) : 0;
}
bool SOFTSYNTH_DEV::SetSourceVolume(int32_t volume) {
    return shared_synth && shared_synth->Set(wavbox::kSynthVolume, volume);
}

int32_t SOFTSYNTH_DEV::GetOutputSource() const {
    return shared_synth ? shared_synth->Get(wavbox::kSynthOutput) : 0;
}
bool SOFTSYNTH_DEV::SetOutputSource(int32_t index) {
    return shared_synth && shared_synth->Set(wavbox::kSynthOutput, index);
}

std::vector<std::string> SOFTSYNTH_DEV::GetOutputSources() const {
    return shared_synth ? shared_synth->OutputNames() : std::vector<std::string>();
}

int32_t SOFTSYNTH_DEV::GetExtraLatency() { return shared_extra_latency; }

void SOFTSYNTH_DEV::SetExtraLatency(int32_t ms) {
    const MidiLock lock;
    shared_extra_latency = ms;
}

bool SOFTSYNTH_DEV::TransmitPacketToOS(const MIDIPACKET& packet) {
    const MidiLock lock;
    return shared_synth && shared_synth->Send(packet, shared_extra_latency);
}

ORVENA_ERROR SOFTSYNTH_DEV::GetMidnamNameDoc(ORVENAFILE& file) {
    static FSSpec named_sound_font;
    if (!patch_name_file.OrvenaFileExists() || named_sound_font != SoundFontSelect::GetSoundFontFileRep()) {
        forget_patch_names();
        ISOFTSYNTH_DEV();
        if (const ORVENA_ERROR error = CreateMidnamNameDoc(patch_name_file, synth()))
            return forget_patch_names(), error;
        named_sound_font = synth() ? SoundFontSelect::GetSoundFontFileRep() : FSSpec();
    }
    file = patch_name_file;
    return 0;
}

void ApplySoftSynthSettings(BundleSynth& synth) {
    const std::string& wanted = gSoftSynthSettings.outputName;
    const std::vector<std::string> names = wanted.empty() ? std::vector<std::string>() : synth.OutputNames();
    const auto found = std::ranges::find(names, wanted);
    synth.Set(wavbox::kSynthOutput, found == names.end() ? 0 : int32_t(found - names.begin()));
    synth.Set(wavbox::kSynthVolume, gSoftSynthSettings.volume);
    SOFTSYNTH_DEV::SetExtraLatency(gSoftSynthSettings.extraLatency);
}
