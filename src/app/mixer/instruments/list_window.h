#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "app/dialogs/items/text_edit.h"
#include "app/dialogs/targets.h"
#include "app/mixer/instruments/list_cells.h"
#include "app/mixer/views/level_view.h"
#include "platform/controls/table.h"
#include "platform/windows/menus.h"

// The insides of the instrument list: a row for each staff, which opens to its layers, chords and
// expressions. Or a row for each instrument, which opens to what else plays through it; nothing offers that
// view.
class UInstrumentListWindow {
public:
    explicit UInstrumentListWindow(EDLG dialog);
    ~UInstrumentListWindow();

    // From the document in front; empty without one. Rows stay open where the staves are the same.
    void InitData();
    // After an edit: staves may have come, gone or changed their names.
    void follow_staves();
    void UpdateChange(const PlaySettingChange& change);
    void EnableItems();

    enum View : bool { kStaves, kInstruments };
    void SwitchView(View view);
    // The reverb, a fader and two dials for each row; nothing offers them.
    void show_more_columns();

    // Of a button or popup below the list.
    void press_item(int16_t item);
    // False when what is being typed is refused.
    bool end_typing() { return table_.end_typing(); }
    void drop_typing() { table_.drop_typing(); }

private:
    class ReverbField;

    std::vector<ListRow> top_rows() const;
    std::vector<ListRow> rows_within(const ListRow& row) const;
    void set_columns();
    void make_rows(const std::vector<ListRow>& tops);
    void insert_row(const ListRow& row, int parent);
    void open_row(int row);
    void show_row(int row);
    void put_faders(int row);
    void show_reverb();

    ListColumn column_of(platform::Cell cell) const { return columns_.at(size_t(cell.column)); }
    const ListRow& row_of(platform::Cell cell) const { return rows_.at(size_t(cell.row)); }
    bool is_typed(ListColumn column) const;
    void type_in_next_cell();
    void press_cell(platform::Cell cell, const platform::Event& event);
    void choose_instrument(platform::Cell cell);
    void choose_sound(platform::Cell cell);
    platform::Command choose_from(platform::Menu& menu, platform::Cell cell) const;
    void edit_instrument(const ListRow& row);
    const ListRow* selected_row() const;

    const EDLG dialog_;
    platform::TableControl& table_;
    std::unique_ptr<ReverbField> reverb_level_;
    Target typing_;
    int16_t document_ = 0;
    View view_ = kStaves;
    bool has_more_columns_ = false;
    std::vector<ListColumn> columns_;
    std::vector<ListRow> rows_;              // as the table counts them
    std::set<int> opened_;                   // what lies in them is there
    std::multimap<int, LevelView*> faders_;  // of the rows, which own them
    std::vector<std::string> names_;         // of the staves
};

// Null while the program doesn't run.
UInstrumentListWindow* GetInstrumentListWindow();
