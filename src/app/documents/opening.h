#pragma once

#include <string>

#include "engine/records/folder_kinds.h"

class ORVENAFILE;

// New scores are copies of the default file. OpenTamsorFile and NewTamsorFile stand in
// app/shell/document_asks.h.

inline std::string DefaultFileName;  // a setting; empty: the program's own
inline EFOLDER DefaultFileFolder = kComponentFilesFolder;

std::string GetDefaultFileName();
// False when it isn't there.
bool GetDefaultFile(ORVENAFILE& file);
// For the current document, which is empty. Without a default file it gets the built-in defaults.
void FillWithDefaultFile();
