#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/dialogs/handle.h"
#include "engine/records/alignment.h"
#include "engine/records/rectangles.h"
#include "platform/controls/table.h"

using UTableCell = platform::Cell;  // row and column, from 0
class UDlgTable;

// What paints a cell of a column of the type kPaintedColumn.
class CellUserData {
public:
    virtual ~CellUserData() = default;
    virtual void Draw(platform::Canvas& canvas, const EHRECT& rect, UTableCell cell, UDlgTable& table) = 0;
};

class CellPictID : public CellUserData {
public:
    explicit CellPictID(int16_t picture) : picture_(picture) {}
    void Draw(platform::Canvas& canvas, const EHRECT& rect, UTableCell, UDlgTable&) override;

private:
    int16_t picture_;
};

// The rows and cells of a table item. Derive to give it its columns, and bind it while the dialog sets itself
// up; it can still be read when the dialog is gone. Cells that it doesn't have are ignored. What a person
// selects comes to the dialog as WM_COMMAND, a double click with kDoubleClicked.
class UDlgTable {
public:
    enum ColumnType { kTextColumn = 1, kPaintedColumn, kCheckColumn };

    UDlgTable() = default;
    virtual ~UDlgTable();
    UDlgTable(const UDlgTable&) = delete;
    UDlgTable& operator=(const UDlgTable&) = delete;

    virtual void OnInitDialog(EDLG dialog, int16_t item);

    int GetColumnCount() const { return int(columns_.size()); }
    int AddColumn(int count, int position);
    void SetColumnWidth(int column, int dots);
    void SetColumnTitleText(int column, std::string_view title);
    void SetColumnTitleText(int column, int32_t text_id);
    void SetColumnJustification(int column, JUSTIFY justify);
    void SetInitialColumn(int column, std::string_view title, JUSTIFY justify, int dots);
    void SetEditCells(int column);  // -1: all
    void SetRowHeight(int dots);

    int GetRowCount() const { return int(rows_.size()); }
    // Answer the first new row.
    int AddRow(int count, int position);
    int AppendRow(int count = 1) { return AddRow(count, GetRowCount()); }
    // Rows that lay within it take its place.
    virtual bool DeleteRow(int row);
    bool DeleteAllRows();
    // A row's id stays with it while others come and go, and is never given again. -1 and 0: none.
    int ItemIDToIndex(uint32_t id) const;
    uint32_t IndexToItemID(int row) const { return has(row) ? rows_[row].id : 0; }

    void SetCellText(UTableCell cell, std::string_view text, bool append_row = false);
    std::string GetCellText(UTableCell cell) const;
    void SetCellCheckbox(UTableCell cell, bool on);
    bool GetCellCheckbox(UTableCell cell) const;
    void SetCellObject(UTableCell cell, std::unique_ptr<CellUserData> painter);
    // The cell keeps a copy of the bytes.
    void SetCellUserData(UTableCell cell, const void* bytes, size_t size);
    std::span<const std::byte> GetCellUserData(UTableCell cell) const;

    int GetSelection() const;  // -1 unless it is exactly one row
    std::vector<int> GetSelectedRows() const;
    int GetSelectionCount() const { return int(GetSelectedRows().size()); }
    // One beyond the last is the last. A row within a closed one is selected when `reveal` opens that; else
    // `fall_back` takes the nearest row above it that is in sight.
    void SetSelection(int row, bool fall_back = false, bool reveal = false);
    void RevealItem(int row);

protected:
    // ---- how it is set up, in this order
    virtual int InitialColumnCount() const { return 1; }
    virtual ColumnType GetColumnType(int /*column*/) const { return kTextColumn; }
    virtual bool ColumnIsHierarchical(int column) const { return column == 0; }
    virtual bool AllowMultipleSelection() const { return false; }
    virtual void SetInitialOptions() {}
    virtual void SetInitialTitles() {}
    virtual void SetInitialCells() {}
    virtual void SetInitialCellSizes() {}

    // ---- what a person does to cells. An empty text is refused.
    virtual void BeginEditSubItem(int /*row*/, int /*column*/) {}
    virtual void EndEditSubItem(int /*row*/, int /*column*/, const std::string& /*text*/) {}
    virtual void OnCellChecked(UTableCell, bool /*on*/) {}
    bool numbers_only_ = false;  // and so is all but a number above 0

    bool has(int row) const { return row >= 0 && row < GetRowCount(); }
    platform::TableControl* control() const;
    void insert_row(int row, int parent, bool opens);
    int parent_of(int row) const { return has(row) ? ItemIDToIndex(rows_[row].parent) : -1; }

private:
    struct Field {
        std::string text;
        bool checked = false;
        std::unique_ptr<CellUserData> painter;
        std::vector<std::byte> user_data;
    };
    struct Row {
        uint32_t id, parent;
        std::vector<Field> fields;
    };

    const Field* field(UTableCell cell) const;
    Field* field(UTableCell cell) { return const_cast<Field*>(std::as_const(*this).field(cell)); }
    void show_cell(UTableCell cell);
    template <class Change>
    void change_column(int column, Change change);
    void take_typed(UTableCell cell, std::string text);

    EDLG dialog_;
    int16_t item_ = 0;
    uint32_t last_id_ = 0;
    std::vector<Row> rows_;
    std::vector<platform::TableColumn> columns_;
};

// A table in which Tab takes the typing on to the next row, and from the last one to the first.
class KCEditableTable : public UDlgTable {
public:
    static constexpr int kNextRow = -1;

    void OnInitDialog(EDLG dialog, int16_t item) override;
    void MoveEdit(int row);
    // Keeps what was typed; false when nobody was typing.
    bool ExitEdit();
    virtual void OnOKDialog();

protected:
    void SetInitialOptions() override { SetEditCells(0); }
};
