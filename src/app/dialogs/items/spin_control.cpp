#include "app/dialogs/items/spin_control.h"

#include <algorithm>
#include <utility>

#include "app/dialogs/items/items.h"
#include "app/dialogs/messages.h"
#include "engine/records/rounding.h"
#include "engine/records/text_kinds.h"
#include "engine/store/tables/raw_texts.h"

void USpinControl::Init(EDLG dialog, int16_t item, int32_t least, int32_t most, int32_t value, void* data) {
    dialog_ = dialog, item_ = item, least_ = least, most_ = most, value_ = value, data_ = data;
    SetSpinControlRange(dialog, item, saturated<int16_t>(least), saturated<int16_t>(most));
    SetSpinControlValue(dialog, item, saturated<int16_t>(value));
}

bool USpinControl::SetValue(int32_t value) {
    value = std::max(least_, std::min(value, most_));
    SetSpinControlValue(dialog_, item_, saturated<int16_t>(value));
    return std::exchange(value_, value) != value;
}

int32_t USpinControl::CalcNextValue(int32_t value, int16_t steps) {
    return saturated<int32_t>(int64_t(value) + steps);
}

intptr_t USpinControl::ProcessMessage(unsigned message, intptr_t wParam, intptr_t lParam) {
    if (message != WM_SPIN || reinterpret_cast<ControlRef>(wParam) != GetDlgItem(dialog_, item_)) return 0;
    DoSpin(low_word(lParam) == kSpinUp ? 1 : -1);
    return kSpun;
}

int32_t URawTextSpinControl::CalcNextValue(int32_t value, int16_t steps) {
    const bool lyric = kind == kVerseText || kind == kChorusText || kind == kSectionText;
    if (lyric || steps == 0) return USpinControl::CalcNextValue(value, steps);
    const uint16_t next = next_text(kind, saturated<uint16_t>(value), steps > 0);
    return next ? next : value;
}
