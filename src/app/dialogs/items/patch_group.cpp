#include "app/dialogs/items/patch_group.h"

#include <algorithm>
#include <utility>

#include "app/dialogs/asks.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/items/typed_items.h"
#include "app/dialogs/messages.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10233-patches.h"
#include "texts/304-messages.h"

namespace {

constexpr int kPrograms = 128;
constexpr int kNoGeneralMidiEntry = kPrograms + 1;

bool sends_msb(PATCH_TYPE type) { return type == kBothBankBytes || type == kBankMSBOnly; }
bool sends_lsb(PATCH_TYPE type) {
    return type == kBothBankBytes || type == kBankLSBOnly || type == kTwoPrograms;
}

void fill_general_midi(EDLG dialog, int16_t popup) {
    TamsorPopupClear(dialog, popup);
    for (int number = 1; number <= kPrograms; ++number)
        TamsorPopupAppendString(
            dialog, popup,
            platform::fill_text(platform::text(10238, 129), {number, platform::text(10238, number)}));
    TamsorPopupAppendString(dialog, popup, "—");
}

}  // namespace

void UMidiPatchGroup::Init(EDLG dialog, Items items, int16_t channel) {
    dialog_ = dialog;
    items_ = std::move(items);
    last_channel_ = -1;
    fill_general_midi(dialog, items_.general_midi);
    devices_ = items_.device || items_.device_patch
                   ? MakePatchDevicePopups(dialog, items_.device, items_.device_patch, channel)
                   : nullptr;
    if (devices_) return;
    for (int16_t* item : {&items_.device, &items_.device_patch, &items_.device_caption})
        HideDlgControl(dialog, std::exchange(*item, int16_t(0)));
}

void UMidiPatchGroup::SetTmxPatch(const TMX_PATCH& patch) {
    SetTamsorPopupByIndex(dialog_, items_.type, patch.GetPatchType() + 1);
    SetDlgItemMidiController(dialog_, items_.msb, patch.GetPatchMSB());
    SetDlgItemMidiController(dialog_, items_.lsb, patch.GetPatchLSB());
    SetDlgItemMidiPatch(dialog_, items_.program, patch.GetPatchPC());
    select_in_popups(patch);
}

TMX_PATCH UMidiPatchGroup::GetTmxPatch() const {
    const auto type = PATCH_TYPE(
        std::clamp<int>(GetTamsorPopupIndex(dialog_, items_.type) - 1, kProgramOnly, kTwoPrograms));
    const auto byte = [&](bool sent, int16_t item) {
        return sent ? GetDlgItemMidiController(dialog_, item) : uint8_t(0);
    };
    return {type, GetDlgItemMidiPatch(dialog_, items_.program), byte(sends_msb(type), items_.msb),
            byte(sends_lsb(type), items_.lsb)};
}

void UMidiPatchGroup::select_in_popups(const TMX_PATCH& patch) {
    const bool general = patch.GetPatchType() == kProgramOnly && patch.GetPatchPC() < kPrograms;
    SetTamsorPopupByIndex(dialog_, items_.general_midi,
                          general ? patch.GetPatchPC() + 1 : kNoGeneralMidiEntry);
    if (devices_) devices_->SelectPatch(patch);
}

void UMidiPatchGroup::SetDlgItemVirtualChannel(int16_t channel) {
    ::SetDlgItemVirtualChannel(dialog_, items_.channel, channel);
}

std::vector<int16_t> UMidiPatchGroup::all_items() const {
    std::vector<int16_t> all = items_.captions;
    all.insert(all.end(),
               {items_.type, items_.msb, items_.lsb, items_.program, items_.lsb_caption, items_.general_midi,
                items_.device, items_.device_patch, items_.device_caption, items_.channel});
    return all;
}

void UMidiPatchGroup::EnableDlgItems() const {
    const PATCH_TYPE type = GetTmxPatch().GetPatchType();
    SetDlgItemText(dialog_, items_.lsb_caption, type == kTwoPrograms ? kFirstProgram : kBankSelectLow);
    const auto allowed = [&](int16_t item) {
        if (item == items_.msb) return sends_msb(type);
        if (item == items_.lsb) return sends_lsb(type);
        const bool of_devices =
            item == items_.device || item == items_.device_patch || item == items_.device_caption;
        return !of_devices || (devices_ && devices_->AllowEnabling());
    };
    for (const int16_t item : all_items()) EnableDlgItem(dialog_, item, allowed(item));
}

void UMidiPatchGroup::DisableDlgItems() const {
    for (const int16_t item : all_items()) DisableDlgControl(dialog_, item);
}
void UMidiPatchGroup::ShowDlgItems() const {
    for (const int16_t item : all_items()) ShowDlgControl(dialog_, item);
}
void UMidiPatchGroup::HideDlgItems() const {
    for (const int16_t item : all_items()) HideDlgControl(dialog_, item);
}

void UMidiPatchGroup::choose(const TMX_PATCH& patch) {
    SetTmxPatch(patch);
    EnableDlgItems();
}

bool UMidiPatchGroup::OnWM_COMMAND(int item, int notify) {
    if (!dialog_ || item <= 0 || notify != kItemHit) return false;
    if (item == items_.type) {
        select_in_popups(GetTmxPatch());
        EnableDlgItems();
    } else if (item == items_.general_midi) {
        const int entry = GetTamsorPopupIndex(dialog_, items_.general_midi);
        if (entry >= 1 && entry <= kPrograms) choose({kProgramOnly, uint8_t(entry - 1)});
    } else if (item == items_.program || item == items_.msb || item == items_.lsb) {
        select_in_popups(GetTmxPatch());
    } else {
        return devices_ ? follow_devices(item) : item == items_.channel;
    }
    return true;
}

bool UMidiPatchGroup::follow_devices(int item) {
    if (item == items_.device_patch) {
        if (const std::optional<TMX_PATCH> patch = devices_->ChosenPatch())
            choose(*patch);
        else
            TmxMessageBox(dialog_.window(), kOkBox, kEntryWithoutPatch);
        return true;
    }
    if (item == items_.device) {
        if (const std::optional<int16_t> channel = devices_->FollowDevice())
            SetDlgItemVirtualChannel(last_channel_ = *channel);
    } else if (item == items_.channel) {
        const int16_t channel = GetDlgItemVirtualChannel(dialog_, items_.channel);
        if (std::exchange(last_channel_, channel) != channel) devices_->FollowChannel(channel);
    } else {
        return false;
    }
    devices_->SelectPatch(GetTmxPatch());
    return true;
}
