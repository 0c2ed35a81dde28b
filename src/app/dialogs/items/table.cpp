#include "app/dialogs/items/table.h"

#include <algorithm>
#include <cstdlib>

#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/pictures.h"
#include "engine/records/rounding.h"
#include "engine/utility/texts/texts.h"

using platform::TableColumn;
using platform::TableControl;

void CellPictID::Draw(platform::Canvas& canvas, const EHRECT& rect, UTableCell, UDlgTable&) {
    PlotPICT(canvas, picture_, rect);
}

UDlgTable::~UDlgTable() {
    TableControl* table = control();
    if (!table) return;
    table->on_typed = {}, table->on_checked = {}, table->on_typing_begins = {};
    table->on_tab = {}, table->paint_cell = {};
}

TableControl* UDlgTable::control() const { return item_as<TableControl>(dialog_, item_); }

void UDlgTable::OnInitDialog(EDLG dialog, int16_t item) {
    dialog_ = dialog, item_ = item;
    rows_.clear();
    columns_.clear();
    TableControl* table = control();
    if (!table) return;
    table->on_typing_begins = [this](UTableCell cell) { BeginEditSubItem(cell.row, cell.column); };
    table->on_typed = [this](UTableCell cell, const std::string& text) { take_typed(cell, text); };
    table->on_checked = [this](UTableCell cell, bool on) {
        SetCellCheckbox(cell, on);
        OnCellChecked(cell, on);
    };
    table->paint_cell = [this](platform::Canvas& canvas, const platform::Rect& rect, UTableCell cell) {
        if (const Field* painted = field(cell); painted && painted->painter)
            painted->painter->Draw(canvas, device_rect(rect), cell, *this);
    };
    table->set_multiple(AllowMultipleSelection());
    AddColumn(InitialColumnCount(), 0);
    SetInitialOptions();
    SetInitialTitles();
    SetInitialCells();
    SetInitialCellSizes();
}

void UDlgTable::take_typed(UTableCell cell, std::string text) {
    if (numbers_only_) {
        const int32_t number = saturated<int32_t>(std::strtoll(text.c_str(), nullptr, 10));
        text = number > 0 ? std::to_string(number) : "";
    }
    if (text.empty()) return;
    SetCellText(cell, text);
    EndEditSubItem(cell.row, cell.column, text);
}

int UDlgTable::AddColumn(int count, int position) {
    TableControl* table = control();
    if (!table) return 0;
    position = std::clamp(position, 0, GetColumnCount());
    for (int column = position; column < position + count; ++column) {
        columns_.insert(columns_.begin() + column, {.painted = GetColumnType(column) == kPaintedColumn});
        for (Row& row : rows_) row.fields.emplace(row.fields.begin() + column);
        if (ColumnIsHierarchical(column)) table->set_tree_column(column);
    }
    table->set_columns(columns_);
    for (int row = 0; has(row); ++row)
        for (int column = position; column < GetColumnCount(); ++column) show_cell({row, column});
    return position;
}

template <class Change>
void UDlgTable::change_column(int column, Change change) {
    if (column < 0 || column >= GetColumnCount()) return;
    change(columns_[column]);
    if (TableControl* table = control()) table->set_columns(columns_);
}

void UDlgTable::SetColumnWidth(int column, int dots) {
    change_column(column, [&](TableColumn& changed) { changed.width = dots; });
}

void UDlgTable::SetColumnTitleText(int column, std::string_view title) {
    change_column(column, [&](TableColumn& changed) { changed.title = title; });
}
void UDlgTable::SetColumnTitleText(int column, int32_t text_id) {
    SetColumnTitleText(column, HardGetString(text_id));
}

void UDlgTable::SetColumnJustification(int column, JUSTIFY justify) {
    using enum TableColumn::Alignment;
    change_column(column, [&](TableColumn& changed) {
        changed.alignment = justify == kJustifyRight ? right : justify == kJustifyCentre ? centre : left;
    });
}

void UDlgTable::SetInitialColumn(int column, std::string_view title, JUSTIFY justify, int dots) {
    SetColumnWidth(column, dots);
    SetColumnTitleText(column, title);
    SetColumnJustification(column, justify);
}

void UDlgTable::SetEditCells(int wanted) {
    for (int column = 0; column < GetColumnCount(); ++column)
        if ((wanted == -1 || wanted == column) && GetColumnType(column) == kTextColumn)
            change_column(column, [](TableColumn& changed) { changed.editable = true; });
}

void UDlgTable::SetRowHeight(int dots) {
    if (TableControl* table = control()) table->set_row_height(dots);
}

void UDlgTable::insert_row(int row, int parent, bool opens) {
    control()->insert(row, parent, opens);
    rows_.insert(rows_.begin() + row,
                 Row{++last_id_, IndexToItemID(parent), std::vector<Field>(columns_.size())});
    for (int column = 0; column < GetColumnCount(); ++column) show_cell({row, column});
}

int UDlgTable::AddRow(int count, int position) {
    if (!control()) return 0;
    position = std::clamp(position, 0, GetRowCount());
    for (int row = position; row < position + count; ++row) insert_row(row, TableControl::kTop, false);
    return position;
}

bool UDlgTable::DeleteRow(int row) {
    if (!has(row)) return false;
    if (TableControl* table = control()) table->erase(row);
    for (Row& other : rows_)
        if (other.parent == rows_[row].id) other.parent = rows_[row].parent;
    rows_.erase(rows_.begin() + row);
    return true;
}

bool UDlgTable::DeleteAllRows() {
    bool all = true;
    for (int row = GetRowCount() - 1; row >= 0; --row) all &= DeleteRow(row);
    return all;
}

int UDlgTable::ItemIDToIndex(uint32_t id) const {
    const auto found = std::ranges::find(rows_, id, &Row::id);
    return found == rows_.end() ? -1 : int(found - rows_.begin());
}

const UDlgTable::Field* UDlgTable::field(UTableCell cell) const {
    const bool inside = has(cell.row) && cell.column >= 0 && cell.column < GetColumnCount();
    return inside ? &rows_[cell.row].fields[cell.column] : nullptr;
}

void UDlgTable::show_cell(UTableCell cell) {
    TableControl* table = control();
    if (table && GetColumnType(cell.column) == kCheckColumn)
        table->set_cell_check(cell, field(cell)->checked);
    else if (table)
        table->set_cell_text(cell, field(cell)->text);
}

void UDlgTable::SetCellText(UTableCell cell, std::string_view text, bool append_row) {
    if (append_row) AppendRow();
    if (!field(cell)) return;
    field(cell)->text = text;
    show_cell(cell);
}

std::string UDlgTable::GetCellText(UTableCell cell) const {
    return field(cell) ? field(cell)->text : std::string();
}

void UDlgTable::SetCellCheckbox(UTableCell cell, bool on) {
    if (!field(cell)) return;
    field(cell)->checked = on;
    show_cell(cell);
}

bool UDlgTable::GetCellCheckbox(UTableCell cell) const { return field(cell) && field(cell)->checked; }

void UDlgTable::SetCellObject(UTableCell cell, std::unique_ptr<CellUserData> painter) {
    if (field(cell)) field(cell)->painter = std::move(painter);
    if (TableControl* table = control()) table->invalidate();
}

void UDlgTable::SetCellUserData(UTableCell cell, const void* bytes, size_t size) {
    const auto* first = static_cast<const std::byte*>(bytes);
    if (field(cell)) field(cell)->user_data.assign(first, first + size);
}

std::span<const std::byte> UDlgTable::GetCellUserData(UTableCell cell) const {
    return field(cell) ? field(cell)->user_data : std::span<const std::byte>();
}

std::vector<int> UDlgTable::GetSelectedRows() const {
    return control() ? control()->selection() : std::vector<int>();
}

int UDlgTable::GetSelection() const {
    const std::vector<int> selected = GetSelectedRows();
    return selected.size() == 1 ? selected.front() : -1;
}

void UDlgTable::SetSelection(int row, bool fall_back, bool reveal) {
    TableControl* table = control();
    if (!table) return;
    row = std::min(row, GetRowCount() - 1);
    if (reveal) RevealItem(row);
    while (fall_back && row > 0 && !table->in_sight(row)) --row;
    if (row < 0 || table->in_sight(row)) table->select_only(row);
}

void UDlgTable::RevealItem(int row) {
    for (TableControl* table = control(); table && (row = parent_of(row)) >= 0;) table->set_open(row, true);
}

void KCEditableTable::OnInitDialog(EDLG dialog, int16_t item) {
    UDlgTable::OnInitDialog(dialog, item);
    if (TableControl* table = control()) table->on_tab = [this] { MoveEdit(kNextRow); };
}

void KCEditableTable::MoveEdit(int row) {
    TableControl* table = control();
    if (!table) return;
    const std::optional<UTableCell> typed = table->typing();
    if (row == kNextRow && typed) row = (typed->row + 1) % GetRowCount();
    if (!has(row)) return;
    table->end_typing();
    table->select_only(row);
    table->begin_typing({row, typed ? typed->column : 0});
}

bool KCEditableTable::ExitEdit() {
    TableControl* table = control();
    if (!table || !table->typing()) return false;
    table->end_typing();
    return true;
}

void KCEditableTable::OnOKDialog() {
    ExitEdit();
    DeleteAllRows();
}
