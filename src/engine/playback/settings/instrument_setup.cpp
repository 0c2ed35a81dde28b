#include "engine/playback/settings/instrument_setup.h"

#include <algorithm>

#include "engine/playback/midi/packet.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/text/staff_names.h"
#include "engine/utility/texts/general_midi.h"

namespace {

using SetupInstrument = MIDIVirtInstSetupHandler::Instrument;

constexpr size_t kSetupBanks = kVirtualChannels / kChannelsOfDevice;

uint8_t program_of_setup(const SetupInstrument& instrument) { return instrument.patch & 0x7F; }

std::string name_of_staff_or_group(int16_t staff) {
    constexpr uint16_t kWholeScore = 0;
    constexpr NameForm kGivenName{.or_default = false};
    const std::string name = GetStaffName(staff, 0, kAnyTrack, kGivenName);
    return name.empty() ? GetGroupName(kWholeScore, GetNamedGroupOf(kWholeScore, staff), kGivenName) : name;
}

}  // namespace

TMX_PATCH SetupInstrument::midi_patch() const {
    constexpr uint8_t kMelodyBanks = 121;
    const int bank = patch >> 7;
    if (bank <= 0) return {kProgramOnly, program_of_setup(*this)};
    return {kBothBankBytes, program_of_setup(*this), kMelodyBanks, uint8_t((bank - 1) & 0x7F)};
}

std::string SetupInstrument::name() const {
    const std::string given = ofItsOwn ? name_of_staff_or_group(staff) : "";
    if (!given.empty()) return given;
    return NameOfGeneralMidiSound(program_of_setup(*this), drums);
}

int16_t MIDIVirtInstSetupHandler::BankSetupData::FreeChannel(bool drums) const {
    if (std::ssize(slots) >= slotCount) return -1;
    for (int16_t channel = 0; channel < kChannelsOfDevice; ++channel)
        if ((channel == kDrumChannel) == drums &&
            std::ranges::find(slots, channel, &SlotSetupData::channel) == slots.end())
            return channel;
    return -1;
}

bool MIDIVirtInstSetupHandler::AddInstrument(const Instrument& instrument) {
    int16_t number = instrument.ofItsOwn ? -1 : FindShared(instrument);
    if (number < 0) number = Create(instrument);
    if (number < 0) return false;
    last_output_channel_ = number;
    DupLastInstrument(instrument.staff);
    return true;
}

void MIDIVirtInstSetupHandler::DupLastInstrument(int16_t staff) const {
    if (last_output_channel_ < 0) return;
    KC_StaffPlaySpec spec(int16_t(last_output_channel_ - 1));
    spec.SetAllPlayFlags();
    spec.Save(staff);
}

int16_t MIDIVirtInstSetupHandler::FindShared(const Instrument& wanted) const {
    const bool by_patch = wanted.plugIn == kNoPlugIn || wanted.plugIn == kOwnSynthesizer;
    const auto sounds_the_same = [&](const Instrument& other) {
        if (other.plugIn != wanted.plugIn || other.drums != wanted.drums) return false;
        return by_patch
                   ? other.patch == wanted.patch
                   : other.slotText == wanted.slotText || other.slotText == GetStrippedName(wanted.slotText);
    };
    for (const BankSetupData& bank : banks_)
        for (const SlotSetupData& slot : bank.slots)
            if (sounds_the_same(slot.instrument)) return slot.outputChannel;
    return -1;
}

int16_t MIDIVirtInstSetupHandler::Create(const Instrument& instrument) {
    const int16_t number = OutputChannel::GetNextAvailOutputChannel();
    if (number < 1 || number > kRoutes) return -1;
    auto bank = std::ranges::find_if(banks_, [&](const BankSetupData& it) {
        return it.plugIn == instrument.plugIn && it.FreeChannel(instrument.drums) >= 0;
    });
    if (bank == banks_.end()) {
        if (banks_.size() == kSetupBanks) return -1;
        bank = banks_.insert(banks_.end(), {instrument.plugIn, std::max(instrument.slotCount, 1)});
    }
    const int16_t channel = bank->FreeChannel(instrument.drums);
    bank->slots.push_back({channel, number, instrument});

    OutputChannel output;
    output.virtChan = int16_t((bank - banks_.begin()) * kChannelsOfDevice + channel);
    output.SetTmxPatch(instrument.midi_patch());
    output.SetName(instrument.name());
    output.SaveOutputChannel(number);
    return number;
}

std::string GetStrippedName(std::string name) {
    name.erase(0, name.rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}
