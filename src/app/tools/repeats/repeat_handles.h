#pragma once

#include <cstdint>
#include <vector>

#include "app/tools/selection.h"

class HitList_Item;

// The repeat tool's records in the selection table: one for each part of an element on each staff that shows
// it.

// The element, as their tag.
enum RepeatElement : int16_t {
    kForwardBarElement = 92,
    kBackwardBarElement = 203,  // with the bracket that ends there
    kEndingElement = 204,
    kTextRepeatElement = 244,
};

enum RepeatPart : int16_t {
    kWholeRepeat = 0,  // a bar or a text repeat
    kClosingBracketHook,
    kClosingBracketOpenEnd,
    kEndingStartHook,
    kEndingOpenEnd,
    kEndingNumber,
    kEndingLastHook,
};

// What such a record says.
struct RepeatSelection {
    RepeatElement element;
    RepeatPart part;
    int16_t measure, staff;
    int16_t index;    // of a text repeat in its measure
    bool individual;  // the element is placed on each staff separately
    int32_t scale;    // of the staff, in hundredths of a percent
    int32_t stretch;  // by which a horizontal offset grows in the units of the staff, likewise

    bool IsSameElement(const RepeatSelection& other) const {
        return element == other.element && measure == other.measure && index == other.index;
    }
};
const RepeatSelection& RepeatOf(const SELECTIONS& handle);

// Those of the current page; what was selected stays so.
void BuildRepeatHandles(bool hidden);

// Copies: the table changes whenever the page is drawn.
std::vector<RepeatSelection> SelectedRepeats();

// Selects on the other staves what is selected on one, unless each staff has a place of its own.
void SelectCompanionSelections();
// Selects the first handle of a drawn repeat, or all of them, in the place of what was selected. False when
// it has none.
bool RP_SelectItemTask(const HitList_Item& item, bool all_parts);
