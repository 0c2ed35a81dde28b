#include "app/mixer/instruments/list_cells.h"

#include <memory>
#include <utility>

#include "app/devices/sound/fader_scale.h"
#include "engine/playback/midi/packet.h"
#include "engine/score/frames/layers.h"
#include "engine/utility/texts/general_midi.h"
#include "engine/utility/texts/texts.h"

namespace {

std::string cell_text(int index) { return std::string(platform::text(302, index)); }
std::string value_text(int16_t value) {
    return value == kMixedPlayValue ? cell_text(2) : value < 0 ? cell_text(11) : std::to_string(value);
}
std::string number_from_one(int16_t value) { return value_text(value < 0 ? value : int16_t(value + 1)); }

std::string name_of_row(const ListRow& row) {
    if (row.slot < 0) return cell_text(9);
    const bool is_whole = row.entry == KC_PlaySpecHandler::kWholeStaff;
    if (!row.of_instrument && !is_whole) return std::string(platform::text(301, row.entry + 1));
    return gPlaySpecHandler.GetName(row.slot) + (is_whole ? "" : cell_text(row.entry + 3));
}

std::string track_volume(int16_t millibels) {
    return millibels < kSoftestmB ? "-inf" : platform::fill_text("%.3g", {mB2dB(millibels)});
}

std::string level_text(const ListRow& row, PlayController which) {
    if (row.is_audio_track()) {
        const int16_t level = gPlaySpecHandler.GetStaffLevel(row.slot, which);
        return which == kVolumeController ? track_volume(level) : value_text(level);
    }
    if (!row.has_instrument())
        return value_text(row.instrument == kMixedPlayValue ? kMixedPlayValue : kNoPlayValue);
    return value_text(
        gPlaySpecHandler.GetChannelLevel(gPlaySpecHandler.GetInstVirtChannel(row.instrument), which));
}

ListCell record_button(const ListRow& row) {
    if (!row.can_record()) return {};
    return CellOfButton(kRecordColumn, row.entry == KC_PlaySpecHandler::kWholeStaff
                                           ? gPlaySpecHandler.DeriveStaffRecordSetting(row.slot)
                                           : gPlaySpecHandler.DeriveLayerRecordSetting(row.slot, row.entry));
}

std::string record_channel_text(const ListRow& row) {
    const int16_t channel = gPlaySpecHandler.GetRecordVirtChannel(row.slot, row.entry);
    if (channel == kRecordsNothing) return "";
    return channel == kMixedPlayValue ? cell_text(1) : number_from_one(channel);
}

bool is_for_drums(int16_t channel) { return channel % kChannelsOfDevice == kDrumChannel; }

std::string name_of_sound(int program, int16_t channel) {
    return NameOfGeneralMidiSound(program, is_for_drums(channel));
}

ListCell cell_of_instrument(const ListRow& row, ListColumn column) {
    if (!row.has_instrument()) {
        const bool is_mixed = row.instrument == kMixedPlayValue;
        if (column != kInstrumentColumn) return {value_text(is_mixed ? kMixedPlayValue : kNoPlayValue)};
        return {cell_text(is_mixed ? 1 : 10), {}, true};
    }
    const TMX_PATCH patch = gPlaySpecHandler.GetInstPatch(row.instrument);
    const int16_t channel = gPlaySpecHandler.GetInstVirtChannel(row.instrument);
    switch (column) {
        case kInstrumentColumn:
            return {InstrumentRecords::LoadName(row.instrument), {}, !row.of_instrument};
        case kChannelColumn:
            return {number_from_one(channel)};
        case kBankColumn:
            return {cell_text(patch.GetPatchType() == kProgramOnly ? 11 : 12)};
        case kProgramColumn:
            return {number_from_one(patch.GetPatchPC())};
        default:
            return {name_of_sound(patch.GetPatchPC(), channel), {}, true};
    }
}

}  // namespace

ListRow ListRow::of_staff(int16_t slot, int16_t entry) {
    return {.slot = slot, .entry = entry, .instrument = gPlaySpecHandler.GetStaffInstNum(slot, entry)};
}

bool ListRow::is_audio_track() const {
    return slot >= 0 && gPlaySpecHandler.GetIUTrackType(slot) == kAudioTrack;
}
bool ListRow::can_record() const { return slot >= 0 && !is_audio_track() && entry < kLayers; }
bool ListRow::has_instrument() const { return OutputChannel::Exist(int16_t(instrument + 1)); }

ListCell CellOfButton(ListColumn column, PlayButtonState state) {
    const auto cell = [](int meaning, std::string_view icon) { return ListCell{cell_text(meaning), icon}; };
    switch (state) {
        case kAllMuted:
            return cell(21, "mute-on.svg");
        case kSomeMuted:
            return cell(22, "mute-some.svg");
        case kAllSolo:
            return cell(24, "solo-on.svg");
        case kSomeSolo:
            return cell(25, "solo-some.svg");
        case kRecords:
            return cell(27, "record-on.svg");
        case kSomeLayerRecords:
            return cell(28, "record-some.svg");
        default:
            return column == kMuteColumn   ? cell(20, "mute-off.svg")
                   : column == kSoloColumn ? cell(23, "solo-off.svg")
                                           : cell(26, "record-off.svg");
    }
}

std::vector<std::string> NamesOfSlots() {
    std::vector<std::string> names;
    for (int16_t slot = 0; slot < gPlaySpecHandler.CountSlots(); ++slot)
        names.push_back(gPlaySpecHandler.GetName(slot));
    return names;
}

ListCell CellOfList(const ListRow& row, ListColumn column) {
    switch (column) {
        case kNameColumn:
            return {name_of_row(row)};
        case kMuteColumn:
            return CellOfButton(column, gPlaySpecHandler.GetStaffMute(row.slot, row.entry));
        case kSoloColumn:
            return CellOfButton(column, gPlaySpecHandler.GetStaffSolo(row.slot, row.entry));
        case kVolumeColumn:
            return {level_text(row, kVolumeController)};
        case kPanColumn:
            return {level_text(row, kPanController)};
        case kReverbColumn:
            return {level_text(row, kReverbController)};
        case kRecordColumn:
            return record_button(row);
        case kRecordChannelColumn:
            return row.is_audio_track() ? ListCell() : ListCell{record_channel_text(row)};
        default:
            return row.is_audio_track() || row.is_further_use ? ListCell() : cell_of_instrument(row, column);
    }
}

platform::Menu MenuOfSounds(int chosen, int16_t channel) {
    constexpr int kPrograms = 128, kFamily = 8;
    platform::Menu menu;
    std::string before;
    for (int program = 0; program < kPrograms; ++program) {
        const std::string name = name_of_sound(program, channel);
        if (name.empty() || name == std::exchange(before, name)) continue;  // a drum kit has several programs
        const platform::MenuItem item{
            .code = program + 1,
            .text = platform::fill_text(platform::text(10238, 129), {program + 1, name}),
            .checked = name == name_of_sound(chosen, channel)};
        if (is_for_drums(channel)) {
            menu.items.push_back(item);
            continue;
        }
        if (program % kFamily == 0)
            menu.items.push_back({.text = std::string(platform::text(29530, program / kFamily + 1)),
                                  .submenu = std::make_shared<platform::Menu>()});
        menu.items.back().submenu->items.push_back(item);
        menu.items.back().checked |= item.checked;
    }
    return menu;
}
