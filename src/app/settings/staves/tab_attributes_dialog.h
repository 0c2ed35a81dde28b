#pragma once

#include "app/dialogs/handle.h"

struct STAFFSPEC_BASE;

// How a staff shows the frets of an instrument. False, and the staff is as it was, after Cancel. No record
// changes. No command of this edition opens it.
bool TabAttributesDialog(WindowRef parent, STAFFSPEC_BASE& staff);
