#pragma once

#include "app/shell/tool_receiver.h"

// What the shell needs from app/tools, which defines these functions.

// The tool of this id, or of the palette that has a button of this id. Where there is none: a tool that takes
// no message.
ToolReceiver& GetTamsorToolFromID(TMXTOOLID id);
// Whether a person can work with the tool or the button: palettes and menus show no others.
bool IsToolOffered(TMXTOOLID id);

// ---- app/setup

// Whether the current part shows only some voices of one of its staves.
bool GetPartVoicingIsActive();
