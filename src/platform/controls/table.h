#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/controls/control.h"

namespace platform {

class Canvas;
class View;
struct Event;

struct Cell {
    int row = 0, column = 0;
    bool operator==(const Cell&) const = default;
};

struct TableColumn {
    enum class Alignment : uint8_t { left, right, centre };

    std::string title = {};  // the titles are shown when a column has one
    Alignment alignment = Alignment::left;
    int width = 0;  // in dots; 0: a share of the room that is left
    bool editable = false;
    bool painted = false;  // by TableControl::paint_cell
};

// Rows of cells; a row may lie within another one, which opens to show it. Rows count from 0 in the order in
// which they were inserted, wherever they are shown. Only what a person does is told.
class TableControl : public Control {
public:
    static constexpr int kTop = -1;  // the parent of rows that lie in no other

    virtual void set_columns(const std::vector<TableColumn>& columns) = 0;
    virtual void set_tree_column(int column) = 0;  // where rows are opened
    virtual void set_row_height(int dots) = 0;
    virtual void set_multiple(bool multiple) = 0;
    // Makes it a table of single cells. One click begins to type in a cell, or presses it, and leaves the
    // keys where they are; arrow keys go from cell to cell, and Return does what the click does.
    virtual void answer_presses(std::function<void(Cell, const Event&)> answer) = 0;

    // `opens`: it has the sign for opening it even while it is empty.
    virtual void insert(int row, int parent, bool opens) = 0;
    // What lay within it takes its place.
    virtual void erase(int row) = 0;
    virtual void set_cell_text(Cell cell, const std::string& text) = 0;
    virtual void set_cell_check(Cell cell, bool on) = 0;
    // A file of resources/icons in the place of a text, and what screen readers call it.
    virtual void set_cell_icon(Cell cell, std::string_view file, const std::string& name) = 0;
    virtual void set_cell_menu(Cell cell, bool opens) = 0;  // an arrow behind the text

    // A view of the program's own fills the cell, and goes with its row.
    virtual void put_view(Cell cell, std::unique_ptr<View> view) = 0;
    virtual View* view_in(Cell cell) const = 0;          // null: none
    virtual std::string cell_text(Cell cell) const = 0;  // or the name of its icon

    virtual void set_open(int row, bool open) = 0;
    virtual bool in_sight(int row) const = 0;  // all rows around it are open
    virtual std::vector<int> selection() const = 0;
    virtual void select_only(int row) = 0;

    virtual void begin_typing(Cell cell) = 0;
    virtual std::optional<Cell> typing() const = 0;
    // Keeps what was typed, unless `may_keep` refuses it: then the person goes on typing, and this is false.
    virtual bool end_typing() = 0;
    virtual void drop_typing() = 0;

    // In the form.
    virtual Rect place_of(Cell cell) const = 0;

    // The cell shows what it did until the program sets it.
    std::function<void(Cell, const std::string&)> on_typed;
    std::function<void(Cell, bool)> on_checked;
    std::function<void(Cell)> on_typing_begins;
    std::function<void()> on_typing_ends;
    std::function<bool(Cell)> may_type;                      // in a column that is editable
    std::function<std::string_view(Cell)> characters_of;     // what can be typed there; empty: anything
    std::function<bool(Cell, const std::string&)> may_keep;  // With it losing the keys doesn't end the typing
    std::function<void()> on_tab;  // while a cell is typed in; without it Tab ends the typing
    std::function<void(Canvas&, const Rect&, Cell)> paint_cell;
    std::function<void(int row)> on_opening;  // what lies in it can be inserted now

protected:
    using Control::Control;
};

}  // namespace platform
