#pragma once

#include "platform/files/files.h"

namespace platform {

// Code that is loaded while the program runs. It stays in memory to the end: libraries leave threads and exit
// handlers behind.
class SharedLibrary {
public:
    // Only a whole path is followed, so that no search finds another's code.
    explicit SharedLibrary(const FilePath& path);
    ~SharedLibrary();
    SharedLibrary(const SharedLibrary&) = delete;
    SharedLibrary& operator=(const SharedLibrary&) = delete;

    // False, leaving null, when the library wasn't loaded or lacks the name.
    template <class Function>
    bool bind(Function*& function, const char* name) const {
        function = reinterpret_cast<Function*>(find(name));
        return function != nullptr;
    }

private:
    void* find(const char* name) const;

    void* handle_;
};

// The program's own code.
FilePath program_file();

// Whether nobody can change this file or folder but root and the owner of the program, whose code it may
// hold. A link leads to who knows where.
bool only_owner_can_change(const FilePath& path);

}  // namespace platform
