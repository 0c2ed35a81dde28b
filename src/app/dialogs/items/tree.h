#pragma once

#include <map>
#include <optional>

#include "app/dialogs/items/table.h"

// A place in a tree: a row, and the row that it lies within.
struct KCTreeControlItem {
    int parent = -1;  // -1: none
    int row = 0;
    bool operator==(const KCTreeControlItem&) const = default;
};

// A table whose rows lie within each other. Each has a number or an address that goes with it.
class KCTreeControl : public UDlgTable {
public:
    void OnInitDialog(EDLG dialog, int16_t item) override;

    // A new last row. It lies within `reference` when `under` is set or that lies within a row itself.
    // `opens`: other rows will come into it.
    KCTreeControlItem InsertItemAtEnd(const KCTreeControlItem& reference, std::string_view text,
                                      intptr_t data, bool opens, bool under);
    bool DeleteRow(int row) override;

    KCTreeControlItem ItemAt(int row) const { return {parent_of(row), row}; }
    std::optional<intptr_t> GetItemData(const KCTreeControlItem& item) const;
    std::string GetItemText(const KCTreeControlItem& item) const { return GetCellText({item.row, 0}); }
    std::optional<KCTreeControlItem> GetSelectedItem() const;

    // The next one beside this item, or the first one within it.
    std::optional<KCTreeControlItem> GetNextItem(const KCTreeControlItem& item, bool within) const;
    bool IsParentItem(const KCTreeControlItem& item) const { return GetNextItem(item, true).has_value(); }
    void ExpandGroup(const KCTreeControlItem& item, bool open);

private:
    std::map<uint32_t, intptr_t> data_;  // by the rows' ids
};
