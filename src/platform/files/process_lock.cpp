#include "platform/files/process_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <utility>

namespace platform {

ProcessLock::~ProcessLock() { unlock(); }

bool ProcessLock::lock(const FilePath& place, bool wait) {
    unlock();
    descriptor_ = ::open(place.c_str(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC | O_NONBLOCK);
    struct stat locked, named;
    return descriptor_ >= 0 && ::fstat(descriptor_, &locked) == 0 && locked.st_uid == ::geteuid() &&
           ::flock(descriptor_, wait ? LOCK_EX : LOCK_EX | LOCK_NB) == 0 &&
           ::lstat(place.c_str(), &named) == 0 && named.st_ino == locked.st_ino;
}

void ProcessLock::unlock() {
    if (descriptor_ >= 0) ::close(std::exchange(descriptor_, -1));
}

void remove_leftovers(const FilePath& folder, std::string_view prefix) {
    std::error_code error, ignored;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        if (!entry->path().filename().string().starts_with(prefix)) continue;
        ProcessLock leftover;
        if (leftover.lock(entry->path(), false)) std::filesystem::remove_all(entry->path(), ignored);
    }
}

}  // namespace platform
