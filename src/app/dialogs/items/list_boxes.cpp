#include "app/dialogs/items/list_boxes.h"

#include <algorithm>

#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/record.h"
#include "platform/controls/list.h"

namespace {

using platform::ListControl;

ListControl* list_of(EDLG dialog, int16_t item) { return item_as<ListControl>(dialog, item); }

int32_t sorted_place(const ListControl& list, std::string_view text) {
    int row = 0;
    while (row < list.count() && list.row_text(row) <= text) ++row;
    return row;
}

}  // namespace

void InitListBox(EDLG dialog, int16_t item, ListBoxOptions options) {
    ListControl* list = list_of(dialog, item);
    if (!list) return;
    using enum ListControl::Choice;
    list->set_choice(!options.multiple ? one : options.one_run ? run : any);
    if (auto* record = record_of<DlgListItem>(dialog, item)) record->sorted = options.sorted;
    list->paint_row = nullptr;
    if (!options.owner_draw) return;
    list->paint_row = [dialog, item](platform::Canvas& canvas, const platform::Rect& rect, int row,
                                     bool selected) {
        DRAWITEMSTRUCT order{item, row, selected, canvas, device_rect(rect)};
        SendDlgMessage(dialog, WM_DRAWITEM, 0, reinterpret_cast<intptr_t>(&order));
    };
}

int32_t GetListBoxCount(EDLG dialog, int16_t item) {
    const ListControl* list = list_of(dialog, item);
    return list ? list->count() : 0;
}

int32_t AddListBoxText(EDLG dialog, int16_t item, std::string_view text) {
    const ListControl* list = list_of(dialog, item);
    const auto* record = record_of<DlgListItem>(dialog, item);
    return InsertListBoxText(dialog, item, text,
                             list && record && record->sorted ? sorted_place(*list, text) : INT32_MAX);
}

int32_t InsertListBoxText(EDLG dialog, int16_t item, std::string_view text, int32_t row) {
    ListControl* list = list_of(dialog, item);
    return list ? list->insert(row, std::string(text)) : -1;
}

void ListBoxAdd(EDLG dialog, int16_t item, int32_t row, int32_t count) {
    for (ListControl* list = list_of(dialog, item); list && count > 0; --count) list->insert(row, "");
}

void ListBoxDelete(EDLG dialog, int16_t item, int32_t row, int32_t count) {
    if (ListControl* list = list_of(dialog, item)) list->erase(row, count);
}

std::string GetListBoxString(EDLG dialog, int16_t item, int32_t row) {
    const ListControl* list = list_of(dialog, item);
    return list ? list->row_text(row) : std::string();
}

void SetListBoxString(EDLG dialog, int16_t item, int32_t row, std::string_view text) {
    if (ListControl* list = list_of(dialog, item)) list->set_row_text(row, std::string(text));
}

intptr_t GetListBoxItemData(EDLG dialog, int16_t item, int32_t row) {
    const ListControl* list = list_of(dialog, item);
    return list && list->has(row) ? list->row_data(row) : -1;
}

void SetListBoxItemData(EDLG dialog, int16_t item, int32_t row, intptr_t data) {
    if (ListControl* list = list_of(dialog, item)) list->set_row_data(row, data);
}

int32_t GetListBoxSelection(EDLG dialog, int16_t item) {
    const std::vector<int> selected = GetListBoxSelItems(dialog, item);
    return selected.empty() ? -1 : selected.front();
}

void SetListBoxSelection(EDLG dialog, int16_t item, int32_t row) {
    ListControl* list = list_of(dialog, item);
    if (!list) return;
    list->select_none();
    list->select(row, true);
    list->reveal(row);
}

int32_t GetListBoxSelCount(EDLG dialog, int16_t item) {
    return int32_t(GetListBoxSelItems(dialog, item).size());
}

std::vector<int> GetListBoxSelItems(EDLG dialog, int16_t item) {
    const ListControl* list = list_of(dialog, item);
    return list ? list->selection() : std::vector<int>();
}

void ListBoxSelItemRange(EDLG dialog, int16_t item, int32_t first, int32_t last, bool select) {
    ListControl* list = list_of(dialog, item);
    for (int row = std::max(first, 0); list && row <= last && list->has(row); ++row)
        list->select(row, select);
}

RowRange ListBoxVisibleCells(EDLG dialog, int16_t item) {
    const ListControl* list = list_of(dialog, item);
    return list ? RowRange{list->top_row(), list->end_row()} : RowRange();
}

void SetListBoxTopIndex(EDLG dialog, int16_t item, int32_t row) {
    if (ListControl* list = list_of(dialog, item)) list->set_top_row(row);
}

void AutoScrollListBox(EDLG dialog, int16_t item) {
    if (ListControl* list = list_of(dialog, item)) list->reveal(GetListBoxSelection(dialog, item));
}

EHRECT GetListBoxRect(EDLG dialog, int16_t item) {
    const ListControl* list = list_of(dialog, item);
    return list ? device_rect(list->rows_area()) : EHRECT();
}

void SetListBoxRowHeight(EDLG dialog, int16_t item, DUNIT height) {
    if (ListControl* list = list_of(dialog, item)) list->set_row_height(height.value);
}
