#pragma once

#include "platform/files/files.h"

// The list of fonts whose codes name signs and no letters, one name on a line. A person may edit it.
platform::FilePath SymbolFontsFile();

// Listed fonts that the current document takes for Roman ones become symbol fonts.
void SyncUninterpOrvena();
