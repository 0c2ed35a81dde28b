#include "app/dialogs/items/tree.h"

void KCTreeControl::OnInitDialog(EDLG dialog, int16_t item) {
    data_.clear();
    UDlgTable::OnInitDialog(dialog, item);
}

KCTreeControlItem KCTreeControl::InsertItemAtEnd(const KCTreeControlItem& reference, std::string_view text,
                                                 intptr_t data, bool opens, bool under) {
    if (!control()) return {};
    const bool within = (under || reference.parent != -1) && has(reference.row);
    const KCTreeControlItem item{within ? reference.row : -1, GetRowCount()};
    insert_row(item.row, item.parent, opens);
    SetCellText({item.row, 0}, text);
    data_[IndexToItemID(item.row)] = data;
    return item;
}

bool KCTreeControl::DeleteRow(int row) {
    data_.erase(IndexToItemID(row));
    return UDlgTable::DeleteRow(row);
}

std::optional<intptr_t> KCTreeControl::GetItemData(const KCTreeControlItem& item) const {
    const auto found = data_.find(IndexToItemID(item.row));
    return found == data_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<KCTreeControlItem> KCTreeControl::GetSelectedItem() const {
    const int row = GetSelection();
    return has(row) ? std::optional(ItemAt(row)) : std::nullopt;
}

std::optional<KCTreeControlItem> KCTreeControl::GetNextItem(const KCTreeControlItem& item,
                                                            bool within) const {
    const int parent = within ? item.row : parent_of(item.row);
    for (int row = item.row + 1; has(row); ++row)
        if (parent_of(row) == parent) return ItemAt(row);
    return {};
}

void KCTreeControl::ExpandGroup(const KCTreeControlItem& item, bool open) {
    if (control()) control()->set_open(item.row, open);
}
