#pragma once

#include <cstdint>
#include <vector>

#include "app/settings/choosers/selection_dialog.h"
#include "app/settings/choosers/selection_grid.h"

// The titles of the selection dialog that lead to a chord's fretboards.

// The definitions that the selection dialog lists, and what it does to them. Changes need an open edit.
struct SelectionList {
    int16_t kind;  // text expressions have their own tag here
    SHAPE_TYPE type;
    CreateEditCallback callback;
    SHAPE_USERDATA data;
    bool with_fretboards_only = false;  // of chord suffixes
    std::vector<uint16_t> numbers = {};

    void CreateCmperList();
    int CountObjects() const { return int(numbers.size()); }
    int CMPERToIndex(int number) const;      // -1 when it isn't listed
    uint16_t IndexToCMPER(int index) const;  // 0xFFFF for any other index
    SelectionGrid::Size GridFor(double width, double height) const;
    void Draw(platform::Canvas& canvas, int index, const platform::Rect& cell) const;

    // False when nothing was done. `number` is 0 for a new one, and becomes that of the new one or the copy.
    bool CreateOrEdit(WindowRef parent, int16_t& number, bool create) const;
    bool Duplicate(WindowRef parent, int16_t& number) const;
    // With its neighbour, -1 or 1 away.
    void Swap(WindowRef parent, int index, int step) const;
};
