#pragma once

#include "platform/files/files.h"

namespace platform {

// A process holds one on each file or folder that must not outlive it. Who gets the lock of another's place
// knows that its process is gone.
class ProcessLock {
public:
    ProcessLock() = default;
    ProcessLock(const ProcessLock&) = delete;
    ProcessLock& operator=(const ProcessLock&) = delete;
    ~ProcessLock();

    // Whether `place` is ours to use or to remove.
    bool lock(const FilePath& place) { return lock(place, false); }
    // Locks what this process has just made. False when another one took it for a leftover, and removed it.
    bool keep(const FilePath& made);
    // What is locked, whatever its name leads to meanwhile.
    FilePath place() const;
    void unlock();

private:
    bool lock(const FilePath& place, bool wait);

    int descriptor_ = -1;
};

// Remove what dead processes left in a folder under names that begin like this. Others may be able to write
// there too, and can give such a name to anything of ours: so only plain files go, or folders that hold a
// file `mark`.
void remove_leftover_files(const FilePath& folder, std::string_view prefix);
void remove_leftover_folders(const FilePath& folder, std::string_view prefix, const FilePath& mark);

}  // namespace platform
