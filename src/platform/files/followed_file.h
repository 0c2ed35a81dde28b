#pragma once

#include <future>
#include <memory>

#include "platform/files/files.h"

namespace platform {

// Keeps hold of a file while others rename it, move it within its file system, or write it.
class FollowedFile {
public:
    explicit FollowedFile(const FilePath& path);
    ~FollowedFile();
    FollowedFile(const FollowedFile&) = delete;
    FollowedFile& operator=(const FollowedFile&) = delete;

    // Where it lies now that nothing is called `name` any more; empty when something still is, or soon is
    // again, and when it was deleted or put away: into the trash or another hidden folder. Nothing when its
    // folder, perhaps one in a network, doesn't answer in that time: then the next call hears the answer.
    std::optional<FilePath> moved_from(const FilePath& name, int milliseconds);
    // Whether the file of this name is not as it was when the following began. A network folder or a stick
    // that comes back may number its files anew: that alone is no difference.
    bool differs_at(const FilePath& path) const;

private:
    class Hold;
    std::shared_ptr<const Hold> hold_;
    std::optional<FileIdentity> identity_;
    std::future<FilePath> search_;
};

}  // namespace platform
