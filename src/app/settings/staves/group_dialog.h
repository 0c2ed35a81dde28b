#pragma once

#include <cstdint>

// Edits a group of a staff list, and the others of that list in turn, as one undoable step; whether anything
// changed. After Cancel the groups that were left before stay changed.
bool EditGroupDialog(uint16_t list, int16_t group);
