#include "app/shell/life/temporary_space.h"

#include <optional>

#include "app/shell/life/program_options.h"
#include "app/shell/life/start_up.h"
#include "engine/utility/asks.h"
#include "engine/utility/files/file_names.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"

namespace {

constexpr uint64_t kKilobyte = 1024;
constexpr uint64_t kLeastToStart = 64 * kKilobyte, kEnough = 512 * kKilobyte, kRoomAgain = 640 * kKilobyte;
constexpr uint32_t kTicksBetweenWarnings = 1800;
constexpr int kCheckMilliseconds = 10'000;
constexpr int32_t kLowSpaceAlert = 13764;
constexpr int16_t kStartUpErrors = 367, kNoRoom = 13, kNoFolder = 14;

LowSpaceWarning warning;
std::optional<platform::Timer> checks;

// A disk that doesn't tell counts as roomy.
uint64_t GetTempVolumeSpace() {
    return platform::free_space(platform::temporary_folder()).value_or(kRoomAgain);
}

void CheckTempVolumeSpace() {
    if (platform::in_the_middle_of_something() || !warning.falls_due(GetTempVolumeSpace(), TickCount()))
        return;
    platform::show_alert(
        platform::alert(kLowSpaceAlert, {platform::temporary_folder().parent_path().string()}));
}

void CreateTempFolder() {
    if (UserTempFolderEnabled && VerifyDirectory(UserTempFolder))
        platform::move_temporary_folder(UserTempFolder);
    if (!VerifyDirectory(platform::temporary_folder())) DeathAlert(kStartUpErrors, kNoFolder);
    if (GetTempVolumeSpace() < kLeastToStart) DeathAlert(kStartUpErrors, kNoRoom);
    warning = {};
    checks.emplace(CheckTempVolumeSpace).repeat(kCheckMilliseconds);
}

void leave_temporary_folder() {
    checks.reset();
    platform::move_temporary_folder({});
}

const StartUpStep kTemporaryFolder(Stage::kFolders, CreateTempFolder, leave_temporary_folder);

}  // namespace

bool LowSpaceWarning::falls_due(uint64_t free_bytes, uint32_t now_in_ticks) {
    if (free_bytes >= kRoomAgain) armed_ = true;
    if (free_bytes >= kEnough || !armed_ || now_in_ticks < not_before_) return false;
    armed_ = false;
    not_before_ = now_in_ticks + kTicksBetweenWarnings;
    return true;
}

bool IsTempVolumeShort() { return GetTempVolumeSpace() < kEnough; }
