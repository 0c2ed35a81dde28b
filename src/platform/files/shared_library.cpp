#include "platform/files/shared_library.h"

#include <dlfcn.h>
#include <sys/stat.h>

namespace platform {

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
    return is_ours && !S_ISLNK(found.st_mode) && !(found.st_mode & (S_IWGRP | S_IWOTH));
}

}  // namespace platform
