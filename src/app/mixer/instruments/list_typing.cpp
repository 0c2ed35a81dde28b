#include "app/mixer/instruments/list_typing.h"

#include <cstdlib>
#include <optional>

#include "app/devices/sound/fader_scale.h"
#include "app/dialogs/range_alert.h"
#include "app/mixer/instruments/instrument_list.h"
#include "app/shell/playback_asks.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"
#include "texts/10231-ranges.h"

namespace {

bool is_level(ListColumn column) {
    return column == kVolumeColumn || column == kPanColumn || column == kReverbColumn;
}

PlayController controller_of(ListColumn column) {
    return column == kVolumeColumn ? kVolumeController
           : column == kPanColumn  ? kPanController
                                   : kReverbController;
}

bool is_track_volume(const ListRow& row, ListColumn column) {
    return column == kVolumeColumn && row.is_audio_track();
}

// Nothing unless all of the text is a number within the bounds.
std::optional<int16_t> number_within(const std::string& text, int16_t low, int16_t high) {
    char* end;
    const long number = std::strtol(text.c_str(), &end, 10);
    if (text.empty() || *end || number < low || number > high) return {};
    return int16_t(number);
}

// In millibels.
std::optional<int16_t> track_volume_in(std::string text) {
    if (text == "-" || text.starts_with("-i") || text.starts_with("-I")) return kNoSoundmB;
    char* end;
    const double level = std::strtod(LocalToDecimal(text).c_str(), &end) * 100;
    if (text.empty() || *end || !(level < kLoudestmB + 1)) return {};
    return level < kSoftestmB ? kNoSoundmB : int16_t(level);
}

}  // namespace

bool IsTypedColumn(ListColumn column) {
    return is_level(column) || column == kInstrumentColumn || column == kChannelColumn ||
           column == kProgramColumn || column == kRecordChannelColumn;
}

std::string_view CharactersOfCell(const ListRow& row, ListColumn column) {
    if (column == kInstrumentColumn) return "";
    return is_track_volume(row, column) ? "0123456789-.,iInNfF" : "0123456789";  // also "-inf"
}

bool CanTypeInCell(const ListRow& row, ListColumn column) {
    if (GetPlaybackIsActive() && !is_level(column) && column != kProgramColumn) return false;
    if (column == kRecordChannelColumn)
        return !row.is_audio_track() &&
               gPlaySpecHandler.GetRecordVirtChannel(row.slot, row.entry) != kRecordsNothing;
    if (row.is_audio_track()) return column == kVolumeColumn || column == kPanColumn;
    return row.has_instrument() && !row.is_further_use;
}

bool IsTypedTextValid(const ListRow& row, ListColumn column, const std::string& text) {
    if (column == kInstrumentColumn) {
        const int32_t fault = text.empty()                                       ? 1103
                              : InstrumentRecords::HasName(text, row.instrument) ? 1102
                                                                                 : 0;
        return !fault || (platform::show_alert(platform::alert(fault)), false);
    }
    if (is_track_volume(row, column)) {
        if (track_volume_in(text)) return true;
        return TmxMessageBox(nullptr, kOkBox, kRangeOfDecibels), false;
    }
    if (is_level(column)) {
        if (number_within(text, 0, kHighestMidiValue)) return true;
        return AlertGenericRange(nullptr, 0, kHighestMidiValue, kRangeOfLevels), false;
    }
    if (number_within(text, 1, 128)) return true;
    if (column == kProgramColumn) return TmxMessageBox(nullptr, kOkBox, kProgramOutOfRange), false;
    return AlertGenericRange(nullptr, 1, 128, kRangeOfChannels), false;
}

void StoreTypedCell(const ListRow& row, ListColumn column, const std::string& text) {
    const int16_t number = int16_t(std::atoi(text.c_str()));
    if (column == kInstrumentColumn) {
        InstrumentRecords::StoreName(row.instrument, text);
        gPlaySpecHandler.Init();
    } else if (column == kChannelColumn) {
        gPlaySpecHandler.SetInstVirtChannel(row.instrument, number - 1);
    } else if (column == kProgramColumn) {
        TMX_PATCH patch = gPlaySpecHandler.GetInstPatch(row.instrument);
        patch.SetPatchPC(uint8_t(number - 1));
        gPlaySpecHandler.SetInstPatch(row.instrument, patch);
    } else if (column == kRecordChannelColumn) {
        if (number - 1 != gPlaySpecHandler.GetRecordVirtChannel(row.slot, row.entry))
            gPlaySpecHandler.SetRecordVirtChannel(row.slot, row.entry, int16_t(number - 1));
    } else if (row.is_audio_track()) {
        gPlaySpecHandler.SetStaffLevel(row.slot, controller_of(column),
                                       is_track_volume(row, column) ? *track_volume_in(text) : number);
    } else {
        gPlaySpecHandler.SetChannelLevel(gPlaySpecHandler.GetInstVirtChannel(row.instrument),
                                         controller_of(column), number);
    }
}
