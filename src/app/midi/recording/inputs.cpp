#include "app/midi/recording/inputs.h"

#include <algorithm>

#include "app/midi/recording/settings.h"
#include "app/shell/notices.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/score/frames/layers.h"
#include "engine/transcription/settings.h"

namespace {

void add_staff_by_channels(std::vector<INPUTMAP_INFO>& inputs, int16_t staff) {
    RECORD_SETTING whole, layers[kLayers];
    LoadFlowtakeRecordSettings(staff, whole, layers);
    const auto records = [](const RECORD_SETTING& setting) {
        return setting.records && setting.value >= 0 && setting.value < kVirtualChannels;
    };
    if (records(whole)) return void(inputs.push_back({staff, GetCurrentLayer(), whole.value}));
    for (int16_t layer = 0; layer < kLayers; ++layer)
        if (records(layers[layer])) inputs.push_back({staff, layer, layers[layer].value});
}

// Files don't keep which staff records.
const Listener kFirstStaffRecords(notices::document_opened, Turn::kEngine, [] {
    if (LoadRecordSpec_NonMultiTrackData().staff == 0)
        SaveRecordSpec_NonMultiTrackData(GetPlaybackSlot(0).staff, RecordTarget::kAllLayers);
});

}  // namespace

std::vector<INPUTMAP_INFO> RecordedInputs() {
    std::vector<INPUTMAP_INFO> inputs;
    const std::vector<PlaybackSlot> slots = PlaybackSlots();
    if (SplitType == kSplitByChannel) {
        for (const PlaybackSlot slot : slots)
            if (slot.track == kStaffTrack) add_staff_by_channels(inputs, slot.staff);
        return inputs;
    }

    const RecordTarget target = GetRecordTarget();
    if (!target.staff || target.staff == kTapTempoStaff) return inputs;
    const int16_t slot = PlaybackSlotOfStaff(target.staff);
    const PlaybackSlot recorded = GetPlaybackSlot(slot);
    if (recorded.track != kStaffTrack) return inputs;
    const int16_t layer = target.layer == RecordTarget::kAllLayers ? GetCurrentLayer() : target.layer;
    const auto channel = FlowChannel ? int16_t(FlowChannel - 1) : kEveryChannel;
    inputs.push_back({recorded.staff, layer, channel});
    if (const PlaybackSlot below = GetPlaybackSlot(int16_t(slot + 1));
        SplitType == kSplitAtKey && below.staff && below.track == kStaffTrack && SplitKeyNumber > 0) {
        inputs[0].lowestKey = uint8_t(SplitKeyNumber);
        inputs.push_back({below.staff, layer, channel, 0, uint8_t(SplitKeyNumber - 1)});
    }
    return inputs;
}
