// The folders that belong to the process and to its user.
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

#include "platform/files/process_lock.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

constexpr char kTemporaryPrefix[] = "quillet-tmp-", kTemporaryMark[] = ".temporary";

struct TemporaryFolder {
    explicit TemporaryFolder(const FilePath& shared) {
        remove_leftover_folders(shared, kTemporaryPrefix, kTemporaryMark);
        // Another process may take a new folder for a leftover before it is locked: then make the next one.
        for (int tries = 0; tries < 100; ++tries) {
            std::string name = shared / (std::string(kTemporaryPrefix) + "XXXXXX");
            if (!::mkdtemp(name.data())) break;
            if (lock.emplace().keep(name) &&
                !File().open(name / FilePath(kTemporaryMark), OpenMode::kCreate)) {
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
    std::optional<ProcessLock> lock;
    const pid_t owner = ::getpid();
};

std::optional<TemporaryFolder> moved_folder;

FilePath systems_temporary_folder() {
    std::error_code error;
    const FilePath folder = fs::temp_directory_path(error);
    return error ? "/tmp" : folder;
}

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
    if (moved_folder) return moved_folder->path;
    static TemporaryFolder folder(systems_temporary_folder());
    return folder.path;
}

void move_temporary_folder(const FilePath& parent) {
    moved_folder.reset();
    std::error_code missing;
    if (!parent.empty() && !fs::is_directory(moved_folder.emplace(parent).path, missing))
        moved_folder.reset();
}

FilePath settings_folder() { return own_folder("XDG_CONFIG_HOME", ".config"); }
FilePath data_folder() { return own_folder("XDG_DATA_HOME", ".local/share"); }
FilePath log_folder() { return own_folder("XDG_STATE_HOME", ".local/state"); }

FilePath program_folder() {
    std::error_code unknown;
    return fs::read_symlink("/proc/self/exe", unknown).parent_path();
}

FilePath installed_data_folder() { return program_folder() / "data"; }

}  // namespace platform
