#include "app/settings/config_file.h"

#include "engine/utility/asks.h"
#include "engine/utility/message_box.h"
#include "texts/308-sheets.h"

Brightplay::HFile GetComponentHFile(std::string_view name) {
    FolderSpec folder;
    return GetInitialFolder(folder, kComponentFilesFolder, true) ? Brightplay::HFile(folder, name)
                                                                 : Brightplay::HFile();
}

bool TmxConfigFile::VerifyConfigFile(bool show_message, int32_t message) const {
    if (file.FileExists()) return true;
    if (show_message) TmxMessageBox(nullptr, kStopSign, message ? message : kComponentMissing, name);
    return false;
}
