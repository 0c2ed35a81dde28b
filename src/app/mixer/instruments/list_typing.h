#pragma once

#include <string>

#include "app/mixer/instruments/list_cells.h"

// What a person types in the cells of the instrument list.

bool IsTypedColumn(ListColumn column);
std::string_view CharactersOfCell(const ListRow& row, ListColumn column);  // empty: any
// A cell of such a column, now.
bool CanTypeInCell(const ListRow& row, ListColumn column);
// Otherwise an alert says why not.
bool IsTypedTextValid(const ListRow& row, ListColumn column, const std::string& text);
// A valid one: one undoable step, heard at once.
void StoreTypedCell(const ListRow& row, ListColumn column, const std::string& text);
