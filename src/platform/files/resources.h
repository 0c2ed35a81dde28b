#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

namespace platform {

// The bytes of a file of resources/ that the build packed into the program, by its name below that folder:
// "fonts/NAME.otf". Nothing is copied or read; the bytes live as long as the program and begin at a
// multiple of 16. data() is null when there is no such file.
std::string_view resource(std::string_view name);

// The bytes of a resource that tools/resources/FAMILY.py packed under a number.
std::string_view resource(std::string_view family, int32_t number);

// While it lives, what a block holds that tools/pack-resources wrote is found before the program's own.
class AddedResources {
public:
    explicit AddedResources(std::string_view block);
    ~AddedResources();
    AddedResources(const AddedResources&) = delete;
    AddedResources& operator=(const AddedResources&) = delete;

    // The bytes of a resource of this block alone, as resource() answers them.
    std::string_view find(std::string_view name) const;

private:
    std::unique_ptr<char[]> block_;  // as aligned as memory comes: 16
    const AddedResources* before_;
    friend std::string_view resource(std::string_view name);
};

}  // namespace platform
