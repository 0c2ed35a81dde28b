#include "platform/files/shared_library.h"

#include <dlfcn.h>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>

#include <string>

namespace platform {

namespace {

// Many systems give each person a group of their own name, and let it write to all that they make.
bool is_group_of_one(gid_t group, uid_t person) {
    const passwd* owner = getpwuid(person);
    if (!owner || owner->pw_gid != group) return false;
    const std::string name = owner->pw_name;
    const struct group* found = getgrgid(group);
    return found && found->gr_name == name && !*found->gr_mem;
}

}  // namespace

SharedLibrary::SharedLibrary(const FilePath& path)
    : handle_(path.is_absolute() ? dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE) : nullptr) {}

SharedLibrary::~SharedLibrary() {
    if (handle_) dlclose(handle_);
}

void* SharedLibrary::find(const char* name) const { return handle_ ? dlsym(handle_, name) : nullptr; }

FilePath program_file() {
    std::error_code unknown;
    return std::filesystem::read_symlink("/proc/self/exe", unknown);
}

bool only_owner_can_change(const FilePath& path) {
    struct stat program, found;
    if (stat("/proc/self/exe", &program) || lstat(path.c_str(), &found)) return false;
    const bool is_ours = found.st_uid == 0 || found.st_uid == program.st_uid;
    if (!is_ours || S_ISLNK(found.st_mode) || found.st_mode & S_IWOTH) return false;
    return !(found.st_mode & S_IWGRP) || is_group_of_one(found.st_gid, found.st_uid);
}

}  // namespace platform
