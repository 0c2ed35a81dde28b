#include "platform/files/followed_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <thread>

namespace platform {

namespace fs = std::filesystem;

class FollowedFile::Hold {
public:
    explicit Hold(const FilePath& path) : descriptor_(::open(path.c_str(), O_PATH | O_CLOEXEC)) {}
    ~Hold() {
        if (descriptor_ >= 0) ::close(descriptor_);
    }
    Hold(const Hold&) = delete;
    Hold& operator=(const Hold&) = delete;

    FilePath moved_from(const FilePath& name) const {
        // A sync program puts the old version away just before it brings the new one.
        constexpr std::chrono::milliseconds kTimeToReplace(500);
        if (place_without(name).empty()) return {};
        std::this_thread::sleep_for(kTimeToReplace);
        return place_without(name);
    }

private:
    // Nothing while something has this name.
    FilePath place_without(const FilePath& name) const {
        std::error_code error;
        if (fs::exists(name, error) || error) return {};
        const FilePath held = "/proc/self/fd/" + std::to_string(descriptor_);
        const FilePath now = fs::read_symlink(held, error);
        // The trash, and the hidden archives of sync programs.
        const auto puts_away = [&name](const FilePath& folder) {
            const bool hides = folder == "Trash" || folder.native().starts_with('.');
            return hides && std::find(name.begin(), name.end(), folder) == name.end();
        };
        const bool found = !error && fs::equivalent(held, now, error);
        return found && std::none_of(now.begin(), now.end(), puts_away) ? now : FilePath();
    }

    const int descriptor_;
};

FollowedFile::FollowedFile(const FilePath& path)
    : hold_(std::make_shared<Hold>(path)), identity_(identify_file(path)) {}

FollowedFile::~FollowedFile() = default;

std::optional<FilePath> FollowedFile::moved_from(const FilePath& name, int milliseconds) {
    if (!search_.valid()) {
        // Nobody waits for the thread, not even the program's end.
        std::packaged_task<FilePath()> search([hold = hold_, name] { return hold->moved_from(name); });
        search_ = search.get_future();
        std::thread(std::move(search)).detach();
    }
    if (search_.wait_for(std::chrono::milliseconds(milliseconds)) != std::future_status::ready) return {};
    return search_.get();
}

bool FollowedFile::differs_at(const FilePath& path) const {
    const std::optional<FileIdentity> now = identify_file(path);
    if (!now || !identity_) return now != identity_;
    return now->bytes != identity_->bytes || now->changed != identity_->changed;
}

}  // namespace platform
