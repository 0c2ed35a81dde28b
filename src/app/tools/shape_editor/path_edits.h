#pragma once

#include "engine/graphics/paths/shape_path.h"

// Edits of the selected objects of a path (path_objects.h). Nothing is drawn: handles and bounds are
// refreshed by BuildShapeSelectionHandles.

void DeleteSelectedObjects(EGraphicsPath& path);
// Puts a copy behind each selected object; the copies are selected in its place. False, and nothing
// happens, when the path would become too long.
bool DuplicateSelectedObjects(EGraphicsPath& path);
void MovePathObject(EGraphicsPath& path, int32_t start, EPOINT distance);
void MoveSelectedObjects(EGraphicsPath& path, EPOINT distance);
// Removes the objects that draw nothing, and the groups that hold nothing else.
void DeleteEmptyPathObjects(EGraphicsPath& path);
