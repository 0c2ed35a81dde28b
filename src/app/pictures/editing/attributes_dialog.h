#pragma once

#include "app/dialogs/handle.h"
#include "engine/records/graphic_id.h"

// Where a placed picture hangs, how large it is, and which file it shows. The caller holds an Edit, and lets
// it go without ending it for false: then nothing was changed. The key follows the picture.
bool GraphicAttribDlg(WindowRef parent, GraphicID& id);
