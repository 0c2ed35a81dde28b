#pragma once

#include <quillet_plugin.h>

#include "app/dialogs/handle.h"

class TmxPlugIn;

// The dialogs of plug-ins. A plug-in knows them by opaque handles, which mean nothing once they are closed.

enum class PlugInDialogKind : uint8_t { kModal, kShown, kHidden };

// What a modal one ended with, or the handle of another. 0 when the plug-in's resources lack it.
intptr_t OpenPlugInDialog(int16_t number, PXDialogProc* procedure, PlugInDialogKind kind, void* data,
                          uint32_t version);
// The null handle for whatever is no open dialog of a plug-in.
EDLG DialogOfPlugIn(void* handle);
void EndPlugInDialog(EDLG dialog);
// Null stands for all plug-ins.
void EndDialogsOf(const TmxPlugIn* plug_in);
