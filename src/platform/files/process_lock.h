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

    // Whether `place` is ours to use or to remove; `wait` for who is just removing it.
    bool lock(const FilePath& place, bool wait);
    void unlock();

private:
    int descriptor_ = -1;
};

// Removes what dead processes left in a folder under names that begin like this.
void remove_leftovers(const FilePath& folder, std::string_view prefix);

}  // namespace platform
