#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/files/files.h"

// A file's name without its folder, UTF-8.
using KCMacFileStr = std::string;

// A text as the name of one file: no slash, no control character, not "." or "..", at most 255 bytes.
std::string safe_file_name(std::string_view text);

// Where the extension's point stands: the last one, when 2 to 4 characters follow it; else -1.
int32_t GetExtensionPos(std::string_view name);
// False, and an empty text, when there is no extension.
bool CopyExtension(std::string_view name, std::string& extension, bool with_point);
void DeleteExtension(std::string& name);
// Cuts the name so that it fits into `limit` bytes together with the suffix; 0: no limit.
void AppendToFileName(std::string& name, std::string_view suffix, int32_t limit);

// The first four characters after the last point, filled up with spaces; 0 when no point follows the first
// character.
uint32_t FindExtensionAsOSType(std::string_view name);
// Equal but for the case of letters; 0 matches nothing.
bool ExtensionsMatch(uint32_t a, uint32_t b);

// The path as a text; of its folder alone when asked.
std::string MakeFullPath(const FSSpec& file, bool folder_only = false);
bool CompareFSSpec(const FSSpec& a, const FSSpec& b);
// Whether it is a folder that can be read.
bool VerifyDirectory(const FolderSpec& folder);

// Makes another folder the process's current one, until it goes.
class StDefaultDirectorySetter {
public:
    StDefaultDirectorySetter() = default;
    ~StDefaultDirectorySetter();
    StDefaultDirectorySetter(const StDefaultDirectorySetter&) = delete;
    StDefaultDirectorySetter& operator=(const StDefaultDirectorySetter&) = delete;

    bool SetDefaultDirectory(const FolderSpec& folder);

private:
    FolderSpec before_;
};

// "$0012ABCD"
std::string hexf_string(uint32_t value);
