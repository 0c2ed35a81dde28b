#pragma once

#include <cstdint>
#include <vector>

#include "app/tools/selection.h"
#include "engine/score/staves/staff.h"

class HitList_Item;

// What a handle of the staff tool takes hold of. Names and brackets have one in each system, and are selected
// in all of them together.
struct StaffItem {
    enum Kind : int16_t {
        kStaff,          // in all systems
        kStaffOfSystem,  // in one whose staves differ from those of the view
        kStaffName,
        kGroupName,
        kBracketTop,
        kBracketBottom,
    };
    Kind kind;
    uint16_t list;   // of staves
    int16_t number;  // of the staff, or of the group in its list
    int16_t system;
    int32_t scale;                 // of the system, hundredths of a percent
    STAFFSPEC::Source place = {};  // of a staff's name: the record that holds it

    bool is_staff() const { return kind == kStaff || kind == kStaffOfSystem; }
    bool is_group() const { return kind >= kGroupName; }
    bool is_abbreviated() const { return system > 1; }
    // Whether both change together.
    bool IsSameAs(const StaffItem& other) const;
};
const StaffItem& ItemOf(const SELECTIONS& handle);

// Those of the current page; what was selected stays so.
void BuildStaffHandles(bool hidden);

// Copies, each thing once: the table changes whenever the page is drawn.
std::vector<StaffItem> SelectedStaffItems();
bool IsStaffSelected();

// Selects in all systems what is selected in one. Staves of the score and of single systems don't mix: the
// first one decides.
void SettleStaffSelection();
// Takes a handle, in the place of those of another kind.
void TakeStaffHandle(SELECTIONS& handle, bool toggle);
// Staves that the current region covers.
void SelectStavesOfRegion();
// The handles of a drawn name or bracket, in the place of what was selected. False for anything else.
bool SelectStaffItem(const HitList_Item& item);
