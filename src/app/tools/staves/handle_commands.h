#pragma once

#include "app/tools/staves/staff_handles.h"
#include "platform/windows/menus.h"

// What is done to the selected things of the staff tool. Each is one undoable step, and has its result shown.

// The dialog of a staff or group; whether it changed anything.
bool EditStaffItem(const StaffItem& item);
// Staves, groups and style bars; whether there was anything.
bool DoStaffDelete(bool close_gap = true);
// Names and brackets stand where they usually do, and the selected measures have no styles. Whether anything
// changed.
bool DoStaffClear();

// Where new staves go: the slot of the first selected staff in the score; 0: below all others.
int16_t GetInsertSlot();

// Opens the context menu of a thing, and does what was chosen there.
platform::Command ChooseForStaffItem(const StaffItem& item, EHPOINT place);
bool DoStaffItemCommand(const StaffItem& item, platform::Command chosen);
// The same for a style bar, and for the selected measures with all styles of the document.
void ChooseForStyleBar(EHPOINT place);
void ChooseForStyledRegion(EHPOINT place);
