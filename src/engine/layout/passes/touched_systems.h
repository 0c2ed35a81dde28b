#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/layout/changes.h"

class EPage;

// The systems of a drawn page that show nothing of what has changed since. When in doubt a system is left
// out. Whether they still stand where they stood is not looked at.
std::vector<int16_t> UntouchedSystems(const EPage& page, std::span<const RecordChange> changes);
