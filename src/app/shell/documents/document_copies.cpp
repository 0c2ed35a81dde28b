#include "app/shell/documents/document_copies.h"

#include <algorithm>

#include "app/shell/documents/document.h"
#include "app/shell/documents/window_focus.h"
#include "engine/files/document_saving.h"
#include "engine/utility/asks.h"
#include "engine/utility/files/file_names.h"
#include "engine/utility/files/file_types.h"
#include "engine/utility/texts/texts.h"
#include "texts/10201-program.h"

FolderSpec GetAutoSaveFolder() {
    FolderSpec folder;
    if (GetInitialFolder(folder, kAutoSaveFolder, true)) return folder;
    folder = platform::data_folder() / HardGetString(kAutoSaveFolderName);
    std::error_code ignored;  // who writes there learns what is wrong
    std::filesystem::create_directory(folder, ignored);
    return folder;
}

namespace {

std::string name_without_ending(const Document& document) {
    std::string name = safe_file_name(document.GetDescriptor());
    if (name.ends_with(".tqs")) DeleteExtension(name);
    return name;
}

std::string name_of_copy(std::string name, const std::string& suffix) {
    constexpr int32_t kLongestName = 200;  // bytes; the file is first written under a longer one
    AppendToFileName(name, suffix + ".tqs", kLongestName);
    return name;
}

// A copy's own name without its suffix and the number behind that.
std::string name_of_original(const std::string& name, const std::string& suffix) {
    const size_t end = name.find_last_not_of(" 0123456789") + 1;
    return name.substr(0, end).ends_with(suffix) ? name.substr(0, end - suffix.size()) : name;
}

}  // namespace

std::string NameOfCopy(const Document& document, const std::string& suffix) {
    return name_of_copy(name_without_ending(document), suffix);
}

FSSpec FreeNameOfCopy(const FolderSpec& folder, const Document& document, const std::string& suffix,
                      const std::vector<FSSpec>& taken) {
    const std::string name = name_of_original(name_without_ending(document), suffix);
    FSSpec path = folder / name_of_copy(name, suffix);
    std::error_code unknown;
    for (int number = 2; std::filesystem::exists(path, unknown) || std::ranges::count(taken, path); ++number)
        path = folder / name_of_copy(name, suffix + ' ' + std::to_string(number));
    return path;
}

bool IsNameOfCopy(std::string file_name, const std::string& suffix) {
    if (!file_name.ends_with(".tqs")) return false;
    DeleteExtension(file_name);
    return name_of_original(file_name, suffix) != file_name;
}

std::string NameOfBackedUp(std::string file_name) {
    DeleteExtension(file_name);
    for (const int32_t suffix : {kBackupSuffix, kAutoSaveSuffix})
        if (std::string original = name_of_original(file_name, HardGetString(suffix)); original != file_name)
            return original;
    return {};
}

ORVENA_ERROR SaveCopy(Document& document, ORVENAFILE& copy) {
    const StWindowFocus focus(document.front_window());
    copy.creator = kProgramCreator;
    copy.type = file_type("TMX3");
    return SaveMusicFileCopy(copy, document.file().GetFullPath());
}
