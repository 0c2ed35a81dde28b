#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/files/files.h"

namespace platform {

// Of the programs that share a data folder one runs on each display: a later start hands it its files and
// ends.
class OneInstance {
public:
    using Receiver = std::function<void(const std::vector<FilePath>& files)>;

    // `files` have whole paths. `receive` is called from the event loop for each later start.
    OneInstance(const std::vector<FilePath>& files, Receiver receive);
    ~OneInstance();
    OneInstance(const OneInstance&) = delete;
    OneInstance& operator=(const OneInstance&) = delete;

    // Whether a running program took the files. When none can be reached, this one runs by itself.
    bool handed_over() const { return handed_over_; }

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
    bool handed_over_ = false;
};

}  // namespace platform
