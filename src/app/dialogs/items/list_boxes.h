#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "app/dialogs/handle.h"
#include "engine/records/rectangles.h"

namespace platform {
class Canvas;
}

// List items. Rows count from 0; -1 is none. Where there is no such list or row, writing does nothing. What a
// person selects comes as WM_COMMAND, a double click with kDoubleClicked.

struct ListBoxOptions {
    bool multiple = false;
    bool one_run = false;     // the selected rows follow each other
    bool sorted = false;      // by AddListBoxText, byte by byte
    bool owner_draw = false;  // the dialog gets WM_DRAWITEM for each row
};

// The row's background is painted already, in the accent's colour where it is selected.
struct DRAWITEMSTRUCT {
    int16_t item;
    int32_t row;
    bool selected;
    platform::Canvas& canvas;
    EHRECT rect;
};

// A list that is told nothing has the default options.
void InitListBox(EDLG dialog, int16_t item, ListBoxOptions options = {});

int32_t GetListBoxCount(EDLG dialog, int16_t item);
// Answer the new row. Inserted ones come before the given row, or at the end.
int32_t AddListBoxText(EDLG dialog, int16_t item, std::string_view text);
int32_t InsertListBoxText(EDLG dialog, int16_t item, std::string_view text, int32_t row);
inline int32_t ListBoxAddString(EDLG dialog, int16_t item, int32_t row, std::string_view text) {
    return InsertListBoxText(dialog, item, text, row);
}
void ListBoxAdd(EDLG dialog, int16_t item, int32_t row, int32_t count);  // empty ones
void ListBoxDelete(EDLG dialog, int16_t item, int32_t row, int32_t count);
inline void DeleteListBoxText(EDLG dialog, int16_t item, int32_t row) { ListBoxDelete(dialog, item, row, 1); }
inline void ResetListBox(EDLG dialog, int16_t item) { ListBoxDelete(dialog, item, 0, INT32_MAX); }

std::string GetListBoxString(EDLG dialog, int16_t item, int32_t row);
void SetListBoxString(EDLG dialog, int16_t item, int32_t row, std::string_view text);
// A number or an address that goes with the row: 0 until it is set, -1 without the row.
intptr_t GetListBoxItemData(EDLG dialog, int16_t item, int32_t row);
void SetListBoxItemData(EDLG dialog, int16_t item, int32_t row, intptr_t data);

int32_t GetListBoxSelection(EDLG dialog, int16_t item);  // the first selected row
// This row alone, scrolled into sight.
void SetListBoxSelection(EDLG dialog, int16_t item, int32_t row);
int32_t GetListBoxSelCount(EDLG dialog, int16_t item);
std::vector<int> GetListBoxSelItems(EDLG dialog, int16_t item);  // from the top
// Both ends included.
void ListBoxSelItemRange(EDLG dialog, int16_t item, int32_t first, int32_t last, bool select);
inline void ListBoxDeselectAll(EDLG dialog, int16_t item) { SetListBoxSelection(dialog, item, -1); }

struct RowRange {
    int32_t first = 0, end = 0;
};
RowRange ListBoxVisibleCells(EDLG dialog, int16_t item);
void SetListBoxTopIndex(EDLG dialog, int16_t item, int32_t row);
void AutoScrollListBox(EDLG dialog, int16_t item);  // to the first selected row
// Where the rows are shown, from (0, 0) on.
EHRECT GetListBoxRect(EDLG dialog, int16_t item);
void SetListBoxRowHeight(EDLG dialog, int16_t item, DUNIT height);

// A list as an object.
class KCListBox {
public:
    KCListBox() = default;
    KCListBox(EDLG dialog, int16_t item, ListBoxOptions options = {}) : dialog_(dialog), item_(item) {
        InitListBox(dialog, item, options);
    }

    int32_t GetListBoxCount() const { return ::GetListBoxCount(dialog_, item_); }
    int32_t AddListBoxText(std::string_view text) { return ::AddListBoxText(dialog_, item_, text); }
    int32_t InsertListBoxText(std::string_view text, int32_t row) {
        return ::InsertListBoxText(dialog_, item_, text, row);
    }
    void ListBoxDelete(int32_t row, int32_t count) { ::ListBoxDelete(dialog_, item_, row, count); }
    void ResetListBox() { ::ResetListBox(dialog_, item_); }
    intptr_t GetListBoxItemData(int32_t row) const { return ::GetListBoxItemData(dialog_, item_, row); }
    void SetListBoxItemData(int32_t row, intptr_t data) { ::SetListBoxItemData(dialog_, item_, row, data); }

    int32_t GetListBoxSelection() const { return ::GetListBoxSelection(dialog_, item_); }
    void SetListBoxSelection(int32_t row) { ::SetListBoxSelection(dialog_, item_, row); }
    int32_t GetListBoxSelCount() const { return ::GetListBoxSelCount(dialog_, item_); }
    std::vector<int> GetListBoxSelItems() const { return ::GetListBoxSelItems(dialog_, item_); }
    void ListBoxSelItemRange(int32_t first, int32_t last, bool select) {
        ::ListBoxSelItemRange(dialog_, item_, first, last, select);
    }
    void ListBoxDeselectAll() { ::ListBoxDeselectAll(dialog_, item_); }
    void SetListBoxTopIndex(int32_t row) { ::SetListBoxTopIndex(dialog_, item_, row); }

private:
    EDLG dialog_;
    int16_t item_ = 0;
};
