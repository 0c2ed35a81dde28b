#include "platform/files/followed_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>

namespace platform {

FollowedFile::FollowedFile(const FilePath& path)
    : descriptor_(::open(path.c_str(), O_PATH | O_CLOEXEC)), identity_(identify_file(path)) {}

FollowedFile::~FollowedFile() {
    if (descriptor_ >= 0) ::close(descriptor_);
}

FilePath FollowedFile::path() const {
    const FilePath held = "/proc/self/fd/" + std::to_string(descriptor_);
    std::error_code error;
    const FilePath now = std::filesystem::read_symlink(held, error);
    const auto is_trash = [](const FilePath& name) {
        return name == "Trash" || name.native().starts_with(".Trash");
    };
    const bool found = !error && std::filesystem::equivalent(held, now, error);
    return found && std::none_of(now.begin(), now.end(), is_trash) ? now : FilePath();
}

}  // namespace platform
