#pragma once

#include "app/tools/shapes/shape_handles.h"
#include "platform/windows/menus.h"

// What keys and menus do to the shapes that have a selected handle: to each once, and as one step.

enum SMARTSHAPE_CMD_DIR : int32_t {
    kMakeShapeAutomatic = 1,
    kPutShapeOver = 2,
    kPutShapeUnder = 3,
    kFlipShape = 4,
};
void FreezeSmartShapeDir(SMARTSHAPE_CMD_DIR direction);
void DeleteSelectedShapes();
void ResetSelectedShapes();

// A direction goes to the selected shapes, or without any to those that are made from now on. Whether the
// command is one of the tool's.
bool DoSmartShapeMenuCommand(platform::Command code);

// Answers what was chosen, or -1.
platform::Command SmartShape_ContextMenu(EHPOINT place);
// The other shapes are lined up with the one that was `clicked`, and become level if that isn't.
void SmartShape_DoContextMenuCmd(platform::Command chosen, const ShapeHandle& clicked);
