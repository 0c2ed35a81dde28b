#pragma once

#include "platform/files/files.h"

namespace platform {

// Keeps hold of a file while others rename it, move it within its file system, or write it.
class FollowedFile {
public:
    explicit FollowedFile(const FilePath& path);
    ~FollowedFile();
    FollowedFile(const FollowedFile&) = delete;
    FollowedFile& operator=(const FollowedFile&) = delete;

    // Where it lies now; empty when it was deleted or thrown away.
    FilePath path() const;
    // Whether the file of this name is not the one, or not as it was, when the following began.
    bool differs_at(const FilePath& path) const { return identify_file(path) != identity_; }

private:
    int descriptor_;
    std::optional<FileIdentity> identity_;
};

}  // namespace platform
