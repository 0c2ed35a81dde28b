#include "app/dialogs/items/popup_classes.h"

#include <strings.h>

#include <algorithm>

#include "app/dialogs/asks.h"
#include "app/dialogs/items/items.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/text/staff_names.h"
#include "engine/utility/texts/texts.h"

int32_t UPopupMenu::Add(int32_t text_id) { return Add(HardGetString(text_id)); }
void UPopupMenu::Show(bool show) { ShowHideDlgControl(dialog_, item_, show); }

void UPopupValueMenu::Init(EDLG dialog, int16_t item, bool read_values) {
    UPopupMenu::Init(dialog, item);
    values_.clear();
    for (int32_t entry = 1; entry <= GetCount(); ++entry)
        values_.push_back(read_values ? GetTamsorPopupItemValue(dialog, item, entry) : 0);
}

int32_t UPopupValueMenu::Add(std::string_view text, int32_t value) {
    const int32_t entry = UPopupMenu::Add(text);
    if (entry) values_.resize(entry), values_.back() = value;
    return entry;
}

void UPopupValueMenu::DeleteItem(int32_t entry) {
    UPopupMenu::DeleteItem(entry);
    if (has(entry)) values_.erase(values_.begin() + entry - 1);
}

void UPopupValueMenu::Clear() {
    UPopupMenu::Clear();
    values_.clear();
}

bool UPopupValueMenu::SetData(int32_t entry, int32_t value) {
    if (has(entry)) values_[entry - 1] = value;
    return has(entry);
}

int32_t UPopupValueMenu::valueToIndex(int32_t value) const {
    const auto found = std::ranges::find(values_, std::optional(value));
    return found == values_.end() ? 0 : int32_t(found - values_.begin()) + 1;
}

void UPopupValueMenu::Sort(int32_t first, SORT_TYPE type) {
    struct Entry {
        std::string text;
        int32_t value;
        bool enabled;
    };
    first = std::max(first, 1);
    std::vector<Entry> entries;
    for (int32_t entry = first; entry <= GetCount(); ++entry)
        entries.push_back(
            {GetString(entry), GetData(entry), IsTamsorPopupItemEnabled(dialog_, item_, entry)});
    std::ranges::stable_sort(entries, [type](const Entry& a, const Entry& b) {
        return type == kByValue ? a.value < b.value : strcasecmp(a.text.c_str(), b.text.c_str()) < 0;
    });
    for (const Entry& entry : entries) {
        SetString(first, entry.text);
        SetData(first, entry.value);
        SetEnabled(first++, entry.enabled);
    }
}

void UPopupEditMenu::Init(EDLG dialog, int16_t item, int16_t field) {
    UPopupValueMenu::Init(dialog, item);
    InitTamsorPopup(dialog, item, field_ = field);
}

void UPopupEditMenu::SyncFromEditText() { SetString(GetDlgItemText(dialog_, field_)); }

void UStaffPopupMenu::Init(EDLG dialog, int16_t item, uint16_t staff_list, bool with_audio_tracks) {
    UPopupValueMenu::Init(dialog, item);
    Clear();
    for (const INSTUSED& slot : IULIST(staff_list))
        if (slot.staff != kTapTempoStaff && (with_audio_tracks || slot.GetIUTrackType() != kAudioTrack))
            Add(GetStaffName(slot.staff, 0, slot.GetIUTrackType()), slot.staff);
}
