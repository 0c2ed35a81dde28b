#pragma once

#include <string>
#include <vector>

#include "engine/utility/errors.h"
#include "platform/files/files.h"

// What auto-backup and recovery have in common: copies of documents that the program saves by itself.

class Document;
class ORVENAFILE;

// The one that a person has chosen, or else the program's own, which is made when missing.
FolderSpec GetAutoSaveFolder();

// "Song" + suffix + ".tqs"; the document's name is cut when the whole would be too long for a file.
std::string NameOfCopy(const Document& document, const std::string& suffix);
// With a number behind the suffix when the folder holds such a file already. A copy of such a copy has the
// suffix once. `taken` are passed over like files that exist.
FSSpec FreeNameOfCopy(const FolderSpec& folder, const Document& document, const std::string& suffix,
                      const std::vector<FSSpec>& taken = {});

// Whether a file has the name of such a copy.
bool IsNameOfCopy(std::string file_name, const std::string& suffix);

// The name of the document whose backup this file is, without its ending; nothing for other files.
std::string NameOfBackedUp(std::string file_name);

// Answers 0 or an engine error. The document keeps its own file and its changes.
ORVENA_ERROR SaveCopy(Document& document, ORVENAFILE& copy);
