#include "engine/playback/settings/output_channels.h"

#include <strings.h>

#include <bitset>
#include <vector>

#include "engine/graphics/fonts/typed_text.h"
#include "engine/playback/midi/packet.h"
#include "engine/playback/settings/new_instruments.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/records/playback_tags.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/text/staff_names.h"
#include "texts/304-messages.h"
#include "texts/4600-edits.h"

namespace {

struct NumberedOutput : OUTPUTCHANNEL {
    int16_t number;
    bool is_played;  // by a staff

    NumberedOutput(int16_t number, bool is_played) : number(number), is_played(is_played) {
        LoadOUTPUTCHANNEL(number);
    }
    bool has_channel() const { return virtChan >= 0 && virtChan < kVirtualChannels; }
};

// Those that the staves play through, top to bottom; then the others that exist.
std::vector<NumberedOutput> outputs_by_use() {
    std::vector<NumberedOutput> outputs;
    std::bitset<kRoutes> listed;
    for (const PlaybackSlot slot : PlaybackSlots()) {
        if (slot.track != kStaffTrack || slot.staff == kTapTempoStaff) continue;
        const auto spec = KC_StaffPlaySpec::of_staff(slot.staff);
        for (int entry = 0; entry < kSoundingEntries; ++entry) {
            const int16_t route = spec.GetOutputRoute(entry);
            if (route < 0 || route >= kRoutes || listed[size_t(route)]) continue;
            listed.set(size_t(route));
            outputs.emplace_back(int16_t(route + 1), true);
        }
    }
    for (int16_t number = 1; number <= kRoutes; ++number)
        if (!listed[size_t(number - 1)] && OutputChannel::Exist(number)) outputs.emplace_back(number, false);
    return outputs;
}

std::bitset<kVirtualChannels> played_channels(const std::vector<NumberedOutput>& outputs) {
    std::bitset<kVirtualChannels> played;
    for (const NumberedOutput& output : outputs)
        if (output.is_played && output.has_channel()) played.set(size_t(output.virtChan));
    return played;
}

std::string stored_instrument_name(std::string_view name) {
    return ToDocumentText(name).substr(0, OutputChannel::kLongestName);
}

// A stored name has only the letters of documents. The staff that it was taken from has all of them.
std::string with_all_letters(const std::string& name, int16_t instrument) {
    if (name.find('?') == std::string::npos) return name;
    for (const PlaybackSlot slot : PlaybackSlots()) {
        if (slot.track != kStaffTrack) continue;
        if (KC_StaffPlaySpec::of_staff(slot.staff).GetOutputRoute(0) != instrument) continue;
        const std::string of_staff = GetStaffName(slot.staff, 0, kStaffTrack);
        if (stored_instrument_name(of_staff) == stored_instrument_name(name)) return of_staff;
    }
    return name;
}

}  // namespace

bool OUTPUTCHANNEL::LoadOUTPUTCHANNEL(int16_t number) {
    return LoadOther(kOutputChannelTag, uint16_t(number), 0, this);
}
void OUTPUTCHANNEL::SaveOUTPUTCHANNEL(int16_t number) const {
    SaveOther(kOutputChannelTag, uint16_t(number), 0, this);
}

std::string OutputChannel::GetName() const { return FromDocumentText(name_); }
void OutputChannel::SetName(std::string_view name) { name_ = stored_instrument_name(name); }

bool OutputChannel::LoadOutputChannel(int16_t number) {
    if (!Exist(number)) return false;
    name_ = LoadStringFromOthers(kOutputChannelNameTag, uint16_t(number), 0).substr(0, kLongestName);
    LoadOUTPUTCHANNEL(number);
    return true;
}

void OutputChannel::SaveOutputChannel(int16_t number) const {
    char name[kLongestName + 1] = {};
    name_.copy(name, kLongestName);
    SaveArrayToOthers(kOutputChannelNameTag, uint16_t(number), 0, name, sizeof name);
    SaveOUTPUTCHANNEL(number);
}

bool OutputChannel::Exist(int16_t number) {
    return number >= 1 && number <= kRoutes && ExistOther(kOutputChannelNameTag, uint16_t(number));
}

void OutputChannel::Delete(int16_t number) {
    for (const int16_t tag : {kOutputChannelTag, kOutputChannelNameTag})
        DeleteOthersMultiple(tag, uint16_t(number));
}

void OutputChannel::DeleteAll() {
    for (const int16_t tag : {kOutputChannelTag, kOutputChannelNameTag}) SweepDeleteOthers(tag);
}

int16_t OutputChannel::GetNextAvailOutputChannel() {
    return int16_t(GetNewOthersCmper(kOutputChannelNameTag, 1, INT16_MAX, true));
}

int16_t OutputChannel::NextAvailableVirtChannel(bool drum) {
    const auto played = played_channels(outputs_by_use());
    for (int16_t channel = 0; channel < kVirtualChannels; ++channel)
        if (!played[size_t(channel)] && (channel % kChannelsOfDevice == kDrumChannel) == drum) return channel;
    return 0;
}

int16_t OutputChannel::FindByPatch(const TMX_PATCH& patch) {
    const std::vector<NumberedOutput> outputs = outputs_by_use();
    const auto played = played_channels(outputs);
    for (const NumberedOutput& output : outputs)
        if (output.patch == patch &&
            (output.is_played || (output.has_channel() && !played[size_t(output.virtChan)])))
            return output.number;
    return -1;
}

int16_t OutputChannel::FindByChannel(int16_t channel) {
    for (const NumberedOutput& output : outputs_by_use())
        if (output.virtChan == channel) return output.number;
    return -1;
}

TMX_PATCH OutputChannel::LoadChannelPatch(int16_t channel) {
    return channel >= 0 && channel < kVirtualChannels ? LoadAllChannelPatches()[size_t(channel)]
                                                      : TMX_PATCH();
}

ChannelPatchTable OutputChannel::LoadAllChannelPatches() {
    ChannelPatchTable patches;
    const std::vector<NumberedOutput> outputs = outputs_by_use();
    for (auto output = outputs.rbegin(); output != outputs.rend(); ++output)
        if (output->has_channel() && Exist(output->number)) patches[size_t(output->virtChan)] = output->patch;
    return patches;
}

OutputRouteTable LoadOutputChannels() {
    OutputRouteTable table;
    for (int16_t number = 1; number <= kRoutes; ++number)
        table[size_t(number - 1)] =
            OutputChannel::Exist(number) ? NumberedOutput(number, false).virtChan : -1;
    return table;
}

// ---- Instruments

std::string InstrumentRecords::GetDefaultName(int16_t instrument) {
    return HardGetString(kNewInstrumentName) + ' ' + std::to_string(instrument + 1);
}

std::string InstrumentRecords::LoadName(int16_t instrument) {
    OutputChannel output;
    output.LoadOutputChannel(int16_t(instrument + 1));
    const std::string name = output.GetName();
    return name.empty() ? GetDefaultName(instrument) : with_all_letters(name, instrument);
}

bool InstrumentRecords::HasName(std::string_view name, int16_t beside) {
    const std::string stored = FromDocumentText(stored_instrument_name(name));
    for (int16_t instrument = -1; (instrument = FindNextInst(instrument)) >= 0;)
        if (instrument != beside && strcasecmp(LoadName(instrument).c_str(), stored.c_str()) == 0)
            return true;
    return false;
}

void InstrumentRecords::StoreName(int16_t instrument, std::string_view name) {
    const std::string stored = stored_instrument_name(name);
    Edit edit(kUndoRenameInstrument);
    SaveArrayToOthers(kOutputChannelNameTag, uint16_t(instrument + 1), 0, stored.c_str(), stored.size() + 1);
    edit.end();
}

void InstrumentRecords::StoreInstSettings(int16_t instrument, int16_t channel, const TMX_PATCH& patch) {
    NumberedOutput output(int16_t(instrument + 1), false);
    output.virtChan = channel, output.patch = patch;
    output.SaveOUTPUTCHANNEL(output.number);
}

void InstrumentRecords::CreateInst(int16_t instrument, int16_t channel, const TMX_PATCH& patch,
                                   std::string_view name) {
    StoreInstSettings(instrument, channel, patch);
    StoreName(instrument, name);
}

void InstrumentRecords::CreateDefaultInst() { CreateInst(0, 0, {}, GetDefaultName(0)); }

int16_t InstrumentRecords::LoadNumInstruments() {
    int16_t count = 0;
    for (int16_t instrument = -1; (instrument = FindNextInst(instrument)) >= 0;) ++count;
    return count;
}

int16_t InstrumentRecords::FindNextInst(int16_t after) {
    for (int instrument = after + 1; instrument < kRoutes; ++instrument)
        if (OutputChannel::Exist(int16_t(instrument + 1))) return int16_t(instrument);
    return -1;
}

void InitPlaybackOfNewStaff(int16_t staff) {
    const int16_t own = GetAutoInstCreate() ? AutoCreateInst(int16_t(staff - 1)) : int16_t(-1);
    if (own < 0 && !OutputChannel::Exist(1)) InstrumentRecords::CreateDefaultInst();
    KC_StaffPlaySpec(std::max<int16_t>(own, 0)).Save(staff);
}
