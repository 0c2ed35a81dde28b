#include "app/setup/web/quick_start_video.h"

#include "app/shell/commands/commands.h"
#include "app/shell/life/preferences.h"
#include "engine/utility/asks.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/web.h"
#include "texts/304-messages.h"

namespace {

FSSpec place_of_document(int32_t name, int32_t folder, EFOLDER kind) {
    FolderSpec place;
    if (!GetInitialFolder(place, kind, true)) return {};
    if (folder) place /= HardGetString(folder);
    return place / HardGetString(name);
}

bool is_video_offered() {
    return showQuickStartVideo &&
           std::filesystem::exists(place_of_document(kVideoName, kVideoFolder, kHelpFolder));
}

const Commands kVideoCommands{
    {.code = command("QSVi"), .run = [] { ShowQuickStartVideo(); }, .offered = is_video_offered}};

const Preferences kVideoPreferences{Preference(
    766, false, [] { return !showQuickStartVideo; }, [](bool hidden) { showQuickStartVideo = !hidden; })};

}  // namespace

bool LaunchAndOpenDocument(int32_t name, int32_t folder, int32_t failure, EFOLDER kind) {
    if (platform::open_document(place_of_document(name, folder, kind))) return true;
    if (failure) TmxMessageBox(nullptr, kNoteSign, failure);
    return false;
}

bool ShowQuickStartVideo() {
    return LaunchAndOpenDocument(kVideoName, kVideoFolder, kVideoFailure, kHelpFolder);
}
