// The folders that belong to the process and to its user.
#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

#include "platform/files.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

constexpr char kTemporaryPrefix[] = "quillet-tmp-";

// Each process holds a lock on its temporary folder for as long as it lives; who gets the lock of another's
// folder knows that its process is gone.
class LockedFolder {
public:
    // Whether `folder` is ours to use or to remove; `wait` for who is just removing it.
    bool lock(const FilePath& folder, bool wait) {
        descriptor_ = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        struct stat locked, named;
        return descriptor_ >= 0 && ::fstat(descriptor_, &locked) == 0 && locked.st_uid == ::geteuid() &&
               ::flock(descriptor_, wait ? LOCK_EX : LOCK_EX | LOCK_NB) == 0 &&
               ::lstat(folder.c_str(), &named) == 0 && named.st_ino == locked.st_ino;
    }
    LockedFolder() = default;
    LockedFolder(const LockedFolder&) = delete;
    ~LockedFolder() {
        if (descriptor_ >= 0) ::close(descriptor_);
    }

private:
    int descriptor_ = -1;
};

void remove_leftovers(const FilePath& shared) {
    std::error_code error;
    for (fs::directory_iterator entry(shared, error), end; !error && entry != end; entry.increment(error)) {
        if (!entry->path().filename().string().starts_with(kTemporaryPrefix)) continue;
        LockedFolder folder;
        std::error_code ignored;
        if (folder.lock(entry->path(), false)) fs::remove_all(entry->path(), ignored);
    }
}

struct TemporaryFolder {
    TemporaryFolder() {
        std::error_code error;
        FilePath shared = fs::temp_directory_path(error);
        if (error) shared = "/tmp";
        remove_leftovers(shared);
        // Another process may take a new folder for a leftover before it is locked: then make the next one.
        for (int tries = 0; tries < 100; ++tries) {
            std::string name = shared / (std::string(kTemporaryPrefix) + "XXXXXX");
            if (!::mkdtemp(name.data())) break;
            if (lock.emplace().lock(name, true)) {
                path = name;
                return;
            }
        }
    }
    ~TemporaryFolder() {
        std::error_code ignored;
        if (owner == ::getpid()) fs::remove_all(path, ignored);  // a forked child leaves it alone
    }
    FilePath path = "/dev/null/no-temporary-folder";  // where nothing can be created
    std::optional<LockedFolder> lock;
    const pid_t owner = ::getpid();
};

FilePath home() {
    if (const char* home = std::getenv("HOME"); home && *home == '/') return home;
    const passwd* user = ::getpwuid(::getuid());
    return user ? user->pw_dir : "/";
}

// `variable` names the folder that holds the folders of all programs; a relative one counts as not set.
FilePath own_folder(const char* variable, const char* below_home) {
    const char* set = std::getenv(variable);
    const FilePath folder = (set && *set == '/' ? FilePath(set) : home() / below_home) / "quillet";
    std::error_code ignored;  // who writes there learns what is wrong
    fs::create_directories(folder, ignored);
    return folder;
}

}  // namespace

const FilePath& temporary_folder() {
    static TemporaryFolder folder;
    return folder.path;
}

FilePath settings_folder() { return own_folder("XDG_CONFIG_HOME", ".config"); }
FilePath data_folder() { return own_folder("XDG_DATA_HOME", ".local/share"); }
FilePath log_folder() { return own_folder("XDG_STATE_HOME", ".local/state"); }

}  // namespace platform
