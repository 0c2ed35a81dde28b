#include "app/settings/beat_menu.h"

#include <iterator>

#include "app/dialogs/items/popups.h"
#include "platform/windows/menus.h"

namespace {

constexpr int16_t kBeatMenu = 3318;
constexpr ODU kBeatsOfMenu[] = {4096, 2048, 1024, 512, 256, 3072, 1536, 768, 384};
constexpr int32_t kShortestBeatEntry = 5;

}  // namespace

void FillDurationMenu(EDLG dialog, int16_t popup) {
    TamsorPopupClear(dialog, popup);
    for (const platform::MenuItem& item : platform::menu(kBeatMenu)->items)
        TamsorPopupAppendString(dialog, popup, item.text);
}

int32_t DurationMenu_ODUsToPosition(ODU beat) {
    int32_t found = kShortestBeatEntry;
    for (int32_t entry = 1; entry <= std::ssize(kBeatsOfMenu); ++entry)
        if (kBeatsOfMenu[entry - 1] <= beat && kBeatsOfMenu[entry - 1] > kBeatsOfMenu[found - 1])
            found = entry;
    return found;
}

ODU DurationMenu_PositionToODUs(int32_t entry) {
    return entry >= 1 && entry <= std::ssize(kBeatsOfMenu) ? kBeatsOfMenu[entry - 1] : kQuarterNote;
}
