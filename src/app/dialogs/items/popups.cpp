#include "app/dialogs/items/popups.h"

#include <cstdlib>

#include "app/dialogs/items/items.h"
#include "app/dialogs/record.h"
#include "engine/records/rounding.h"
#include "platform/controls/popup.h"

namespace {

using platform::PopupControl;
using platform::PopupEntry;

PopupEntry entry_of(EDLG dialog, int16_t item, int32_t entry) {
    const auto* popup = item_as<PopupControl>(dialog, item);
    return popup ? popup->entry(entry) : PopupEntry{.enabled = false};
}

template <class Change>
void change(EDLG dialog, int16_t item, int32_t number, Change change) {
    auto* popup = item_as<PopupControl>(dialog, item);
    if (!popup) return;
    PopupEntry entry = popup->entry(number);
    change(entry);
    popup->set_entry(number, entry);
}

int32_t append(EDLG dialog, int16_t item, const PopupEntry& entry) {
    auto* popup = item_as<PopupControl>(dialog, item);
    if (!popup) return 0;
    popup->append(entry);
    return popup->count();
}

}  // namespace

void InitTamsorPopup(EDLG dialog, int16_t item, int16_t text_item) {
    if (auto* record = record_of<DlgPopupItem>(dialog, item)) record->text_item = text_item;
}

int32_t GetTamsorPopupItemCount(EDLG dialog, int16_t item) {
    const auto* popup = item_as<PopupControl>(dialog, item);
    return popup ? popup->count() : 0;
}

int32_t TamsorPopupAppendString(EDLG dialog, int16_t item, std::string_view text) {
    return append(dialog, item, {.text = std::string(text)});
}
void AppendSeparator(EDLG dialog, int16_t item) { append(dialog, item, {.line = true}); }

void TamsorPopupDeleteItem(EDLG dialog, int16_t item, int32_t entry) {
    if (auto* popup = item_as<PopupControl>(dialog, item)) popup->erase(entry, entry);
}

void TamsorPopupClear(EDLG dialog, int16_t item, int32_t from) {
    if (auto* popup = item_as<PopupControl>(dialog, item)) popup->erase(from, popup->count());
}

int32_t GetTamsorPopupIndex(EDLG dialog, int16_t item) {
    const auto* popup = item_as<PopupControl>(dialog, item);
    return popup ? popup->value() : 0;
}

std::string GetTamsorPopupString(EDLG dialog, int16_t item) {
    return GetTamsorPopupItemString(dialog, item, GetTamsorPopupIndex(dialog, item));
}
int32_t GetTamsorPopupValue(EDLG dialog, int16_t item) {
    return GetTamsorPopupItemValue(dialog, item, GetTamsorPopupIndex(dialog, item));
}

bool SetTamsorPopupByIndex(EDLG dialog, int16_t item, int32_t entry, bool copy_text) {
    auto* popup = item_as<PopupControl>(dialog, item);
    if (!popup || !popup->has(entry)) return false;
    popup->set_value(entry);
    if (const auto* record = record_of<DlgPopupItem>(dialog, item); record && copy_text)
        SetDlgItemText(dialog, record->text_item, popup->text());
    return true;
}

bool SetTamsorPopupByValue(EDLG dialog, int16_t item, int32_t number, bool copy_text) {
    for (int32_t entry = 1; entry <= GetTamsorPopupItemCount(dialog, item); ++entry)
        if (!entry_of(dialog, item, entry).line && GetTamsorPopupItemValue(dialog, item, entry) == number)
            return SetTamsorPopupByIndex(dialog, item, entry, copy_text);
    return false;
}

std::string GetTamsorPopupItemString(EDLG dialog, int16_t item, int32_t entry) {
    return entry_of(dialog, item, entry).text;
}

int32_t GetTamsorPopupItemValue(EDLG dialog, int16_t item, int32_t entry) {
    return saturated<int32_t>(std::strtoll(entry_of(dialog, item, entry).text.c_str(), nullptr, 10));
}

void SetTamsorPopupItemString(EDLG dialog, int16_t item, int32_t entry, std::string_view text) {
    change(dialog, item, entry, [&](PopupEntry& changed) { changed.text = text; });
}

bool IsTamsorPopupItemEnabled(EDLG dialog, int16_t item, int32_t entry) {
    return entry_of(dialog, item, entry).enabled;
}

void EnableTamsorPopupIndex(EDLG dialog, int16_t item, int32_t entry, bool enable) {
    change(dialog, item, entry, [&](PopupEntry& changed) { changed.enabled = enable; });
}

int32_t GetTamsorPopupItemStyle(EDLG dialog, int16_t item, int32_t entry) {
    const PopupEntry shown = entry_of(dialog, item, entry);
    return (shown.bold ? kBoldEntry : kPlainEntry) | (shown.italic ? kItalicEntry : kPlainEntry) |
           (shown.underlined ? kUnderlinedEntry : kPlainEntry);
}

void SetTamsorPopupItemStyle(EDLG dialog, int16_t item, int32_t entry, int32_t style) {
    change(dialog, item, entry, [&](PopupEntry& changed) {
        changed.bold = style & kBoldEntry;
        changed.italic = style & kItalicEntry;
        changed.underlined = style & kUnderlinedEntry;
    });
}

void SetTamsorPopupMultItem(EDLG dialog, int16_t item, int32_t entry, bool marked) {
    change(dialog, item, entry, [&](PopupEntry& changed) { changed.marked = marked; });
}

bool GetTamsorPopupItemSel(EDLG dialog, int16_t item, int32_t entry) {
    return entry_of(dialog, item, entry).marked;
}

int32_t GetTamsorPopupNumSel(EDLG dialog, int16_t item) {
    int32_t marked = 0;
    for (int32_t entry = 0; (entry = GetTamsorPopupNextMultSel(dialog, item, entry));) ++marked;
    return marked;
}

int32_t GetTamsorPopupNextMultSel(EDLG dialog, int16_t item, int32_t after) {
    for (int32_t entry = after + 1; entry <= GetTamsorPopupItemCount(dialog, item); ++entry)
        if (GetTamsorPopupItemSel(dialog, item, entry)) return entry;
    return 0;
}
