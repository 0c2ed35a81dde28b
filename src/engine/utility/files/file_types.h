#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/records/file_kinds.h"
#include "platform/files/files.h"

// A file type, creator or extension ("mid ") as one number.
consteval uint32_t file_type(const char (&code)[5]) {
    uint32_t type = 0;
    for (int i = 0; i < 4; ++i) type = type << 8 | static_cast<uint8_t>(code[i]);
    return type;
}

inline constexpr uint32_t kProgramCreator = file_type("TQLT");
inline constexpr uint32_t kAllFiles = 0xFFFFFFFF;  // as a type in a list of the file dialogs
inline constexpr uint32_t kAllReadableFiles = 0xFFFFFFFE;

// One entry of the file dialogs' type lists. Neighbours with the same group form one choice.
struct FileTypeInfo {
    int16_t group;
    int16_t description;  // index in the list of file types' names; 0: the type's usual name
    uint32_t type;        // 0: any
    uint32_t creator;     // 0: any
    uint32_t extension;   // "tqs "
};
static_assert(sizeof(FileTypeInfo) == 16);

int32_t CountTypeGroups(const FileTypeInfo* types, int32_t count);
// The extensions of such files, in lower case and without a point: the entry's own, or all of its type.
std::vector<std::string> extensions_of(const FileTypeInfo& type);
// What a person calls such files.
std::string GetFileDescriptionPString(const FileTypeInfo& type);
// The same for a type alone; empty when it has no usual name.
std::string GetFileDescriptionPString(uint32_t type);

// The type of a file's contents, which are not stored anywhere: its first bytes tell, else its extension;
// 0 when neither does.
uint32_t FSGetFileFDType(const FSRef& file);
