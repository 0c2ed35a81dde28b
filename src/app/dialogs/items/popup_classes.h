#pragma once

#include <optional>
#include <vector>

#include "app/dialogs/items/popups.h"

// A popup as an object, bound to its item while the dialog sets itself up. Entries count from 1.
class UPopupMenu {
public:
    void Init(EDLG dialog, int16_t item) { dialog_ = dialog, item_ = item; }

    int32_t GetIndex() const { return GetTamsorPopupIndex(dialog_, item_); }
    bool SetIndex(int32_t entry) { return SetTamsorPopupByIndex(dialog_, item_, entry); }
    int32_t GetCount() const { return GetTamsorPopupItemCount(dialog_, item_); }

    // Answer the new entry.
    int32_t Add(std::string_view text) { return TamsorPopupAppendString(dialog_, item_, text); }
    int32_t Add(int32_t text_id);
    void DeleteItem(int32_t entry) { TamsorPopupDeleteItem(dialog_, item_, entry); }
    void Clear() { TamsorPopupClear(dialog_, item_); }

    // Without an entry: of the chosen one.
    std::string GetString(int32_t entry) const { return GetTamsorPopupItemString(dialog_, item_, entry); }
    std::string GetString() const { return GetString(GetIndex()); }
    void SetString(int32_t entry, std::string_view text) {
        SetTamsorPopupItemString(dialog_, item_, entry, text);
    }
    void SetString(std::string_view text) { SetString(GetIndex(), text); }

    void SetEnabled(int32_t entry, bool enable) { EnableTamsorPopupIndex(dialog_, item_, entry, enable); }
    void Show(bool show);

protected:
    EDLG dialog_;
    int16_t item_ = 0;
};

// Each entry stands for a number.
class UPopupValueMenu : public UPopupMenu {
public:
    // The entries that are there stand for 0, or for the numbers that their texts begin with.
    void Init(EDLG dialog, int16_t item, bool read_values = false);

    int32_t Add(std::string_view text, int32_t value);
    void DeleteItem(int32_t entry);
    void Clear();

    int32_t GetData(int32_t entry) const { return has(entry) ? values_[entry - 1].value_or(0) : 0; }
    int32_t GetData() const { return GetData(GetIndex()); }
    bool SetData(int32_t entry, int32_t value);
    int32_t valueToIndex(int32_t value) const;  // the first entry; 0: none
    bool SetByValue(int32_t value) { return SetIndex(valueToIndex(value)); }

    enum SORT_TYPE { kByText = 1, kByValue = 2 };
    // The entries from this one on. The chosen place stays, whatever entry comes to it.
    void Sort(int32_t first, SORT_TYPE type);

private:
    bool has(int32_t entry) const { return entry >= 1 && entry <= int32_t(values_.size()); }
    std::vector<std::optional<int32_t>> values_;  // a line between the entries has none
};

// With a field that shows the chosen entry and renames it.
class UPopupEditMenu : public UPopupValueMenu {
public:
    void Init(EDLG dialog, int16_t item, int16_t field);
    void SyncFromEditText();

private:
    int16_t field_ = 0;
};

// The staves of a staff list, by their names.
class UStaffPopupMenu : public UPopupValueMenu {
public:
    void Init(EDLG dialog, int16_t item, uint16_t staff_list, bool with_audio_tracks);
    bool SetValue(int32_t staff) { return SetByValue(staff); }
    int32_t GetValue() const { return GetData(); }
};
