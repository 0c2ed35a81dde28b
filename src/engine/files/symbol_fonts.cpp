#include "engine/files/symbol_fonts.h"

#include <strings.h>

#include <algorithm>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/utility/asks.h"

namespace {

std::string_view without_blanks(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    return text.substr(0, text.find_last_not_of(" \t") + 1);
}

// Empty without the file.
std::string read_list() {
    std::string list;
    return platform::read_file(SymbolFontsFile(), list) ? std::string() : list;
}

// Case and blanks around a name don't matter.
bool IsMacSymbolFont(std::string_view name, std::string_view list) {
    name = without_blanks(name);
    for (size_t at = 0, end; at < list.size() && !name.empty(); at = end + 1) {
        end = std::min(list.find_first_of("\r\n", at), list.size());
        const std::string_view line = without_blanks(list.substr(at, end - at));
        if (line.size() == name.size() && strncasecmp(line.data(), name.data(), name.size()) == 0)
            return true;
    }
    return false;
}

}  // namespace

platform::FilePath SymbolFontsFile() {
    FolderSpec folder;
    return GetInitialFolder(folder, kComponentFilesFolder, true) ? folder / "SymbolFonts.txt" : FolderSpec();
}

void SyncUninterpOrvena() {
    const std::string list = read_list();
    if (list.empty()) return;
    const int last = int16_t(HighestOrvenaFontCmper());  // -1 without fonts
    for (int id = 0; id <= last; ++id) {
        EFONTINFO font;
        if (!GetOrvenaFontInfo(int16_t(id), font) || font.character_set != kMacCharacterSets) continue;
        const std::string name = GetOrvenaFontName(int16_t(id));
        font.character_set = kSymbolCharacterSet;
        if (IsMacSymbolFont(name, list)) SetOrvenaFontInfo(int16_t(id), name, font);
    }
}
