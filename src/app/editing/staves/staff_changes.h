#pragma once

#include <optional>
#include <string>

struct STAFFSPEC;

// UTF-8. What isn't given stays, an empty one goes.
struct StaffNames {
    std::optional<std::string> full, abbreviated;
};

// Stores a staff's changed record as one undoable step; whether anything changed. Its notes sound as before
// when it follows the keys of the measures no longer, or again.
bool ChangeStaff(STAFFSPEC staff, const StaffNames& names = {});
