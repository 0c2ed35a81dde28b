#include "app/dialogs/items/controller_popup.h"

#include "app/dialogs/items/typed_items.h"
#include "engine/utility/texts/texts.h"
#include "texts/10228-midi-controllers.h"

namespace {

constexpr int32_t kOtherController = -1;

}  // namespace

void UMidiControllerPopup::Init(EDLG dialog, int16_t item, int16_t field) {
    UPopupValueMenu::Init(dialog, item, true);
    field_ = field;
    for (int32_t entry = 1; entry <= GetCount(); ++entry) {
        const int32_t controller = GetData(entry);
        SetString(entry, platform::fill_text(HardGetString(kControllerNumberAndName),
                                             {controller, HardGetString(kFirstControllerName + controller)}));
    }
    Add(HardGetString(kOtherControllerName), kOtherController);
}

void UMidiControllerPopup::SetPopup(uint8_t controller) {
    if (!SetByValue(controller)) SetByValue(kOtherController);
}

bool UMidiControllerPopup::SetFromPopup() {
    const int32_t controller = GetData();
    if (controller == kOtherController) return false;
    SetDlgItemMidiController(dialog_, field_, uint8_t(controller));
    return true;
}

uint8_t UMidiControllerPopup::SetFromEdit() {
    const uint8_t controller = GetDlgItemMidiController(dialog_, field_);
    SetPopup(controller);
    return controller;
}
