#include "app/setup/web/version_check.h"

#include <strings.h>

#include <charconv>
#include <optional>

#include "app/setup/web/update_dialogs.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/web_links.h"
#include "engine/files/file_header.h"
#include "engine/utility/files/ini_file.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "platform/download.h"
#include "texts/29804-updates.h"
#include "texts/304-messages.h"

namespace {

struct LatestVersion {
    std::optional<uint32_t> version;
    std::string installer;
};

std::string trimmed(std::string_view text) {
    constexpr char kBlanks[] = " \t\v\f";
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return std::string(text.substr(0, text.find_last_not_of(kBlanks) + 1));
}

// Lines of KEY=VALUE; all others are passed over.
LatestVersion read_answer(std::string_view text) {
    LatestVersion latest;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const size_t equals = line.find('=');
        if (equals == line.npos) continue;
        const std::string key = trimmed(line.substr(0, equals)), value = trimmed(line.substr(equals + 1));
        uint32_t number;
        if (!strcasecmp(key.c_str(), "Installer URL MAC"))
            latest.installer = value;
        else if (!strcasecmp(key.c_str(), "Latest Version MAC") &&
                 std::from_chars(value.data(), value.data() + value.size(), number).ec == std::errc())
            latest.version = number;
    }
    return latest;
}

int32_t ReadProfileItem(const char* file, const char* key, int32_t otherwise) {
    const Brightplay::INIFile settings(Brightplay::HFile(platform::settings_folder(), file));
    return settings.ReadInteger("Settings", key, otherwise);
}

constexpr char kSettingsOfChecks[] = "QuilletUpdateCheck.txt";

const Commands kUpdateCommands{{.code = command("ChkU"),
                                .run = [] { VersionCheck(0, true); },
                                .offered = [] { return !HardGetString(kUpdateAddress).empty(); }}};

}  // namespace

uint32_t ReadInstallerVersion() {
    return uint32_t(
        ReadProfileItem("QuilletInstallerVersion.txt", "InstallerVersion", int32_t(kCurrentProgramVersion)));
}
int32_t ReadUpdateCheckFrequency() { return ReadProfileItem(kSettingsOfChecks, "UpdateCheckFrequency", 7); }
int32_t ReadPerformAutoUpdateCheck() {
    return ReadProfileItem(kSettingsOfChecks, "PerformAutoUpdateCheck", 3);
}

void VersionCheck(uint32_t version, bool interactive) {
    const std::string address = HardGetString(kUpdateAddress);
    if (address.empty()) {
        if (interactive) TmxMessageBox(nullptr, kNoteSign, kNoUpdateSource);
        return;
    }
    UpdateQuery query(address);
    if (!platform::host_of_safe_address(address).empty() && !query.DoModal()) return;
    const LatestVersion latest = read_answer(query.answer.value_or(""));
    const std::string host = platform::host_of_safe_address(latest.installer);
    if (!latest.version || host.empty()) {
        if (interactive) ShowUpdateError();
    } else if ((version ? version : ReadInstallerVersion()) >= *latest.version) {
        if (interactive) ShowUpToDate();
    } else if (AskForUpdate(host)) {
        LaunchURL(latest.installer, true);
    }
}
