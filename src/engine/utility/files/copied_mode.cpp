#include "engine/utility/files/copied_mode.h"

void CopyFileMode(const FSSpec& original, const FSSpec& copy) {
    using std::filesystem::perms;
    std::error_code unknown;
    const auto status = std::filesystem::status(original, unknown);
    if (!std::filesystem::exists(status)) return;
    // On many memory sticks all files count as programs.
    const perms mode = status.permissions() & ~(perms::owner_exec | perms::group_exec | perms::others_exec);
    std::filesystem::permissions(copy, mode | perms::owner_write, unknown);
}
