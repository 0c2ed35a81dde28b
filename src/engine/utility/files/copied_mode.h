#pragma once

#include "platform/files/files.h"

// Who may read the original may read its copy, and nobody else; its owner may also write it. Done before the
// copy holds a byte.
void CopyFileMode(const FSSpec& original, const FSSpec& copy);
