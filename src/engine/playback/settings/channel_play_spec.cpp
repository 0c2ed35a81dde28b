#include "engine/playback/settings/channel_play_spec.h"

#include <algorithm>
#include <utility>

#include "engine/playback/midi/queues.h"
#include "engine/records/playback_tags.h"
#include "engine/store/tables/others.h"

namespace {

struct StoredControls {
    struct {
        int16_t value;
        uint16_t flags;
    } volume, pan, reverb;
};

constexpr int16_t kUsualReverbType = 2;

MIDIPACKET controller_message(int16_t channel, uint8_t controller, int value) {
    return MIDIPACKET::Message(channel, kMidiController, controller,
                               uint8_t(std::clamp<int>(value, 0, kHighestMidiValue)));
}

// The type is the value of a non-registered parameter.
std::vector<MIDIPACKET> reverb_type_messages(int16_t type) {
    constexpr uint8_t kParameterMSB = 99, kParameterLSB = 98, kDataMSB = 6, kDataLSB = 38,
                      kReverbParameter = 4;
    return {controller_message(0, kParameterMSB, 0), controller_message(0, kParameterLSB, kReverbParameter),
            controller_message(0, kDataMSB, 0), controller_message(0, kDataLSB, type)};
}

void send_changed_setting(MIDIPACKET message) {
    message.flags |= kChangedSettingFlag;
    Xmit(kMusicQueue, message);
}

}  // namespace

bool KC_ChannelPlaySpec::Load(uint16_t number) {
    channel = int16_t(number);
    StoredControls stored;
    if (!LoadOther(kChannelPlaybackTag, number, 0, &stored)) return false;
    volume.value = stored.volume.value, volume.flags = stored.volume.flags;
    pan.value = stored.pan.value, pan.flags = stored.pan.flags;
    reverb.value = stored.reverb.value, reverb.flags = stored.reverb.flags;
    return true;
}

void KC_ChannelPlaySpec::Save(uint16_t number) const {
    const StoredControls stored{
        {volume.value, volume.flags}, {pan.value, pan.flags}, {reverb.value, reverb.flags}};
    SaveOther(kChannelPlaybackTag, number, 0, &stored);
}

KC_MIDIControl* KC_ChannelPlaySpec::control(uint8_t controller) {
    if (controller == kVolumeController) return &volume;
    if (controller == kPanController) return &pan;
    return controller == kReverbController ? &reverb : nullptr;
}

uint8_t KC_ChannelPlaySpec::outgoing_volume(int input, const KC_GlobalPlaySpec* master) const {
    const auto level = [](const KC_MIDIControl& control) {
        return control.is_on() ? control.value : kUnityLevel;
    };
    const int64_t product = int64_t(input == KC_MIDIControl::kNoValue ? kUnityLevel : input) * level(volume) *
                            (master ? level(master->volume) : kUnityLevel);
    return uint8_t(std::clamp<int64_t>(product / (kUnityLevel * kUnityLevel), 0, kHighestMidiValue));
}

std::vector<MIDIPACKET> KC_ChannelPlaySpec::CompileInitialPackets(const KC_GlobalPlaySpec& master) {
    std::vector<MIDIPACKET> messages;
    if (volume.is_on() || master.volume.is_on()) {
        volume.lastOutput = outgoing_volume(volume.lastInput, &master);
        messages.push_back(controller_message(channel, kVolumeController, volume.lastOutput));
    }
    for (const uint8_t controller : {kPanController, kReverbController})
        if (uint8_t value; control(controller)->GetInitialMIDIValue(value))
            messages.push_back(controller_message(channel, controller, value));
    return messages;
}

void KC_ChannelPlaySpec::SendInitialPackets(const KC_GlobalPlaySpec& master) {
    for (const MIDIPACKET& message : CompileInitialPackets(master)) Xmit(kMusicQueue, message);
}

void KC_ChannelPlaySpec::resend_volume(const KC_GlobalPlaySpec& master) {
    const uint8_t value = outgoing_volume(volume.lastInput, &master);
    if (std::exchange(volume.lastOutput, value) != value)
        send_changed_setting(controller_message(channel, kVolumeController, value));
}

void KC_ChannelPlaySpec::UpdateAndSendPackets(uint8_t controller, int16_t value, uint16_t flags,
                                              const KC_GlobalPlaySpec& master) {
    KC_MIDIControl* changed = control(controller);
    if (!changed) return;
    changed->flags = flags;
    if (changed == &volume) {
        volume.value = value;
        resend_volume(master);
    } else if (uint8_t out; changed->UpdateLevelDynamic(value, out)) {
        send_changed_setting(controller_message(channel, controller, out));
    }
}

void KC_ChannelPlaySpec::UpdateAndSendPacketsForMasterChange(const KC_GlobalPlaySpec& master) {
    resend_volume(master);
}

bool KC_ChannelPlaySpec::ProcessMIDICntrlMessage(MIDIPACKET& message, const KC_GlobalPlaySpec* master) {
    if (message.data1 == kPanController) pan.ProcessMIDIValue(message.data2);
    if (message.data1 != kVolumeController) return true;
    volume.lastInput = message.data2;
    message.data2 = outgoing_volume(volume.lastInput, master);
    const bool is_scaled = volume.is_on() || (master && master->volume.is_on());
    return std::exchange(volume.lastOutput, message.data2) != message.data2 || !is_scaled;
}

// ---- The master

KC_GlobalPlaySpec::KC_GlobalPlaySpec() {
    channel = int16_t(kMasterChannel);
    for (KC_MIDIControl* control : {&volume, &pan, &reverb})
        control->flags |= KC_MIDIControl::SF_MASTER_CONTROL;
    Reset();
}

KC_GlobalPlaySpec KC_GlobalPlaySpec::of_document() {
    KC_GlobalPlaySpec master;
    master.Load(kMasterChannel);
    return master;
}

void KC_GlobalPlaySpec::Reset() {
    const auto reset = [](KC_MIDIControl& control, KC_MIDIControl usual) {
        usual.flags |= control.flags & ~KC_MIDIControl::SF_FUNCTION_FLAGS;
        control = usual;
    };
    reset(volume, {kUnityLevel, true, false});
    reset(reverb, {0, true, true});
    pan.value = kUsualReverbType;
}

std::vector<MIDIPACKET> KC_GlobalPlaySpec::CompileMasterMIDIPackets() const {
    if (!reverb.is_on()) return {};
    std::vector<MIDIPACKET> messages = reverb_type_messages(reverb_type());
    messages.push_back(controller_message(0, kReverbLevelController, reverb.value));
    return messages;
}

void KC_GlobalPlaySpec::SendInitialMasterPackets() const {
    for (const MIDIPACKET& message : CompileMasterMIDIPackets()) Xmit(kMusicQueue, message);
}

void KC_GlobalPlaySpec::UpdateChangeMaster(uint8_t controller) const {
    if (controller == kReverbTypeController)
        for (const MIDIPACKET& message : reverb_type_messages(reverb_type())) send_changed_setting(message);
    if (controller == kReverbLevelController)
        send_changed_setting(controller_message(0, kReverbLevelController, reverb.value));
}
