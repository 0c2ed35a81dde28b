#include "platform/files/process_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <utility>
#include <vector>

namespace platform {

namespace fs = std::filesystem;

namespace {

std::vector<FilePath> entries(const FilePath& folder, std::string_view prefix) {
    std::vector<FilePath> found;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (entry->path().filename().string().starts_with(prefix)) found.push_back(entry->path());
    return found;
}

}  // namespace

ProcessLock::~ProcessLock() { unlock(); }

bool ProcessLock::lock(const FilePath& place, bool wait) {
    unlock();
    descriptor_ = ::open(place.c_str(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC | O_NONBLOCK);
    struct stat locked, named;
    return descriptor_ >= 0 && ::fstat(descriptor_, &locked) == 0 && locked.st_uid == ::geteuid() &&
           ::flock(descriptor_, wait ? LOCK_EX : LOCK_EX | LOCK_NB) == 0 &&
           ::lstat(place.c_str(), &named) == 0 && named.st_ino == locked.st_ino;
}

bool ProcessLock::keep(const FilePath& made) {
    std::error_code unknown;
    return lock(made, true) || fs::exists(made, unknown);  // not all disks know locks
}

FilePath ProcessLock::place() const { return "/proc/self/fd/" + std::to_string(descriptor_); }

void ProcessLock::unlock() {
    if (descriptor_ >= 0) ::close(std::exchange(descriptor_, -1));
}

void remove_leftover_files(const FilePath& folder, std::string_view prefix) {
    std::error_code unknown;
    for (const FilePath& file : entries(folder, prefix)) {
        ProcessLock leftover;
        // Whatever gets this name meanwhile: unlink() removes no folder.
        if (fs::is_regular_file(fs::symlink_status(file, unknown)) && leftover.lock(file))
            ::unlink(file.c_str());
    }
}

void remove_leftover_folders(const FilePath& folder, std::string_view prefix, const FilePath& mark) {
    std::error_code refused;
    for (const FilePath& path : entries(folder, prefix)) {
        ProcessLock leftover;
        if (!leftover.lock(path) || !fs::is_regular_file(leftover.place() / mark, refused)) continue;
        for (const FilePath& inside : entries(leftover.place(), {})) fs::remove_all(inside, refused);
        ::rmdir(path.c_str());
    }
}

}  // namespace platform
