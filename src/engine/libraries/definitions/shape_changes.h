#pragma once

#include <functional>

#include "engine/graphics/paths/path_instructions.h"

// Hands out the values of each such instruction of all stored shapes, and stores the shapes that changed.
void ChangeShapeInstructions(PathCode code, const std::function<void(PATHDATA* values)>& change);
