#include "engine/utility/files/file_names.h"

#include <algorithm>
#include <cstdio>

#include "platform/texts.h"

namespace {

constexpr size_t kLongestName = 255;  // bytes, in all common file systems

size_t characters(std::string_view text) {
    return static_cast<size_t>(
        std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; }));
}

char lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

}  // namespace

std::string safe_file_name(std::string_view text) {
    std::string name(platform::cut_text(text, kLongestName));
    for (char& c : name)
        if (c == '/' || (c >= 0 && c < ' ') || c == 127) c = '-';
    return name == "." || name == ".." ? "-" : name;
}

int32_t GetExtensionPos(std::string_view name) {
    const size_t point = name.rfind('.');
    if (point == name.npos) return -1;
    const size_t length = characters(name.substr(point + 1));
    return length >= 2 && length <= 4 ? static_cast<int32_t>(point) : -1;
}

bool CopyExtension(std::string_view name, std::string& extension, bool with_point) {
    const int32_t point = GetExtensionPos(name);
    extension = point < 0 ? "" : name.substr(static_cast<size_t>(point) + (with_point ? 0 : 1));
    return point >= 0;
}

void DeleteExtension(std::string& name) {
    if (const int32_t point = GetExtensionPos(name); point >= 0) name.resize(static_cast<size_t>(point));
}

void AppendToFileName(std::string& name, std::string_view suffix, int32_t limit) {
    if (limit > 0) {
        const size_t room = static_cast<size_t>(limit);
        name = platform::cut_text(name, room > suffix.size() ? room - suffix.size() : 0);
    }
    name += suffix;
}

uint32_t FindExtensionAsOSType(std::string_view name) {
    const size_t point = name.rfind('.');
    if (point == name.npos || point == 0) return 0;
    uint32_t type = 0;
    for (size_t i = point + 1; i < point + 5; ++i)
        type = type << 8 | (i < name.size() ? static_cast<uint8_t>(name[i]) : uint8_t{' '});
    return type;
}

bool ExtensionsMatch(uint32_t a, uint32_t b) {
    if (a == 0 || b == 0) return false;
    for (int shift = 24; shift >= 0; shift -= 8)
        if (lower(static_cast<char>(a >> shift)) != lower(static_cast<char>(b >> shift))) return false;
    return true;
}

std::string MakeFullPath(const FSSpec& file, bool folder_only) {
    return folder_only ? file.parent_path().string() : file.string();
}

bool CompareFSSpec(const FSSpec& a, const FSSpec& b) { return platform::same_file(a, b); }

bool VerifyDirectory(const FolderSpec& folder) {
    std::error_code error;
    std::filesystem::directory_iterator entries(folder, error);
    return !folder.empty() && !error;
}

bool StDefaultDirectorySetter::SetDefaultDirectory(const FolderSpec& folder) {
    std::error_code error;
    const FolderSpec before = std::filesystem::current_path(error);
    if (!error) std::filesystem::current_path(folder, error);
    if (!error && before_.empty()) before_ = before;
    return !error;
}

StDefaultDirectorySetter::~StDefaultDirectorySetter() {
    std::error_code ignored;
    if (!before_.empty()) std::filesystem::current_path(before_, ignored);
}

std::string hexf_string(uint32_t value) {
    char text[10];
    std::snprintf(text, sizeof text, "$%08X", value);
    return text;
}
