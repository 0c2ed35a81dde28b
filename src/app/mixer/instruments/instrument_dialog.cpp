#include "app/mixer/instruments/instrument_dialog.h"

#include <algorithm>
#include <utility>

#include "app/dialogs/dialog_class.h"
#include "app/dialogs/items/patch_group.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/range_alert.h"
#include "app/mixer/instruments/instrument_list.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/alerts.h"
#include "texts/10231-ranges.h"
#include "texts/304-messages.h"
#include "texts/4600-edits.h"

namespace {

class InstrumentDialog : public KCTamsorDialog {
public:
    // `number` -1: a new one.
    InstrumentDialog(int16_t number, std::string name, int16_t channel, TMX_PATCH patch)
        : KCTamsorDialog(256), name(std::move(name)), channel(channel), patch(patch), number_(number) {}

    std::string name;
    int16_t channel;
    TMX_PATCH patch;

private:
    enum Item : int16_t {
        kName = 6,
        kChannel = 8,
        kType = 10,
        kMSB = 14,
        kLSB = 15,
        kProgram = 16,
        kGeneralMidi = 17,
        kDevice = 23,
        kDevicePatch = 24,
    };

    bool OnInitDialog() override {
        constexpr int16_t kLSBCaption = 12, kDeviceCaption = 25;
        SetDlgItemText(kName, name);
        SetDlgItemVirtualChannel(dialog(), kChannel, channel);
        group_.Init(dialog(),
                    {.type = kType,
                     .msb = kMSB,
                     .lsb = kLSB,
                     .program = kProgram,
                     .lsb_caption = kLSBCaption,
                     .general_midi = kGeneralMidi,
                     .device = kDevice,
                     .device_patch = kDevicePatch,
                     .device_caption = kDeviceCaption,
                     .channel = kChannel,
                     .captions = {9, 11, 13, 22}},
                    channel);
        group_.SetTmxPatch(patch);
        group_.EnableDlgItems();
        return true;
    }

    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override {
        return group_.OnWM_COMMAND(item, notify);
    }

    void OnOK() override {
        const auto refuse = [this](int16_t item) { SelectDlgText(dialog(), item, 0, INT16_MAX); };
        const auto is_within = [&](int16_t item, int16_t low, int16_t high, int32_t label) {
            const int16_t typed = GetDlgItemSignedShort(item);
            if (typed >= low && typed <= high) return true;
            if (label == kProgramOutOfRange)
                TmxMessageBox(dialog().window(), kOkBox, kProgramOutOfRange);
            else
                AlertGenericRange(dialog().window(), low, high, label);
            return refuse(item), false;
        };
        const auto is_bank = [&](int16_t item) {
            return !IsDlgItemEnabled(dialog(), item) || is_within(item, 0, kHighestMidiValue, kRangeOfBanks);
        };
        if (!is_within(kChannel, 1, kVirtualChannels, kRangeOfChannels) ||
            !is_within(kProgram, 1, kHighestMidiValue + 1, kProgramOutOfRange))
            return;
        name = GetDlgItemText(kName);
        if (name.empty()) return platform::show_alert(platform::alert(1103)), refuse(kName);
        if (InstrumentRecords::HasName(name, number_))
            return platform::show_alert(platform::alert(1102)), refuse(kName);
        if (!is_bank(kMSB) || !is_bank(kLSB)) return;
        channel = GetDlgItemVirtualChannel(dialog(), kChannel);
        patch = group_.GetTmxPatch();
        KCTamsorDialog::OnOK();
    }

    const int16_t number_;
    UMidiPatchGroup group_;
};

// One that no instrument has: those that no staff plays now can be chosen again.
int16_t channel_of_its_own() {
    const OutputRouteTable taken = LoadOutputChannels();
    for (int16_t channel = 0; channel < kVirtualChannels; ++channel)
        if (channel % kChannelsOfDevice != kDrumChannel && !std::ranges::count(taken, channel))
            return channel;
    return OutputChannel::NextAvailableVirtChannel(false);
}

}  // namespace

int16_t NewInstrumentDialog(WindowRef over) {
    const int count = INSTRUMENTLIST().GetNumInstruments();
    InstrumentDialog dialog(-1, HardGetString(kNewInstrumentName) + std::to_string(count + 1),
                            channel_of_its_own(), {});
    return dialog.DoModal(over) ? AddInstrument(dialog.name, dialog.channel, dialog.patch) : int16_t(-1);
}

bool EditInstrumentDialog(int16_t instrument, WindowRef over) {
    if (INSTRUMENTLIST().InstNumToIndex(instrument) < 0) return false;
    const std::string name = InstrumentRecords::LoadName(instrument);
    InstrumentDialog dialog(instrument, name, gPlaySpecHandler.GetInstVirtChannel(instrument),
                            gPlaySpecHandler.GetInstPatch(instrument));
    if (!dialog.DoModal(over)) return false;
    Edit edit(kUndoInstrument);
    gPlaySpecHandler.SetInstPatch(instrument, dialog.patch);
    gPlaySpecHandler.SetInstVirtChannel(instrument, dialog.channel);
    if (dialog.name != name) InstrumentRecords::StoreName(instrument, dialog.name);
    edit.end();
    gPlaySpecHandler.Init();
    return true;
}
