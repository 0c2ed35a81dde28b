#include "app/shell/documents/document_copies.h"

#include "app/shell/documents/document.h"
#include "app/shell/documents/window_focus.h"
#include "engine/files/document_saving.h"
#include "engine/utility/asks.h"
#include "engine/utility/files/file_names.h"
#include "engine/utility/files/file_types.h"
#include "engine/utility/texts/texts.h"

FolderSpec GetAutoSaveFolder() {
    FolderSpec folder;
    if (GetInitialFolder(folder, kAutoSaveFolder, true)) return folder;
    folder = platform::data_folder() / HardGetString(text_id(10201, 30));
    std::error_code ignored;  // who writes there learns what is wrong
    std::filesystem::create_directory(folder, ignored);
    return folder;
}

std::string NameOfCopy(const Document& document, const std::string& suffix) {
    constexpr int32_t kLongestName = 200;  // bytes; the file is first written under a longer one
    std::string name = safe_file_name(document.GetDescriptor());
    if (name.ends_with(".tqs")) DeleteExtension(name);
    AppendToFileName(name, suffix + ".tqs", kLongestName);
    return name;
}

FSSpec FreeNameOfCopy(const FolderSpec& folder, const Document& document, const std::string& suffix) {
    FSSpec path = folder / NameOfCopy(document, suffix);
    std::error_code unknown;
    for (int number = 2; std::filesystem::exists(path, unknown); ++number)
        path = folder / NameOfCopy(document, suffix + ' ' + std::to_string(number));
    return path;
}

ORVENA_ERROR SaveCopy(Document& document, ORVENAFILE& copy) {
    const StWindowFocus focus(document.front_window());
    copy.creator = kProgramCreator;
    copy.type = file_type("TMX3");
    return SaveMusicFileCopy(copy);
}
