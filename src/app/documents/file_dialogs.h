#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/utility/files/file_object.h"
#include "engine/utility/files/file_types.h"

// The documents that a person wants to open; none when the dialog was cancelled.
std::vector<ORVENAFILE> AskForDocuments(bool templates);

// Proposes the file's name, with the extension of the first format. The answer names `file` and gives it the
// type and creator of the chosen format. False when cancelled.
bool AskWhereToSave(ORVENAFILE& file, const std::vector<FileTypeInfo>& formats, const FolderSpec& folder,
                    const std::string& title);

// ---- The dialogs of resources/file_dialogs, by number. All answer false for one that isn't there.

struct OpenDialogOptions {
    bool several = false;
    FolderSpec folder;     // empty: where the last dialog ended
    std::string checkbox;  // its text; empty: none
};
// False too, and the person is told, when a chosen file isn't of a known kind.
bool doTamsorFileOpenDlg(std::vector<ORVENAFILE>& files, int32_t dialog, const OpenDialogOptions& options);
bool TamsorFileOpenDlg(ORVENAFILE& file, int32_t dialog, const std::string& checkbox = {});
// A file without a name is proposed as the top document's, if `propose_name`.
bool TamsorFileSaveDlg(ORVENAFILE& file, int32_t dialog, bool propose_name);
