#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace platform {

// The bytes of a file of resources/ that the build packed into the program, by its name below that folder:
// "fonts/NAME.otf". Nothing is copied or read; the bytes live as long as the program and begin at a
// multiple of 16. data() is null when there is no such file.
std::string_view resource(std::string_view name);

// The bytes of a resource that tools/resources/FAMILY.py packed under a number.
std::string_view resource(std::string_view family, int32_t number);

// The same, but nothing of the program's own.
std::string_view added_resource(std::string_view name);
std::string_view added_resource(std::string_view family, int32_t number);

// What tools/pack-resources wrote, outside of the program.
class ResourceBlock {
public:
    ResourceBlock(const std::string& bytes);
    // False when the bytes are cut short or damaged: then nothing is found.
    bool is_whole() const { return bytes_ != nullptr; }
    // The bytes of a resource as resource() answers them. They go with the last copy of the block.
    std::string_view find(std::string_view name) const;

private:
    std::shared_ptr<char[]> bytes_;  // as aligned as memory comes: 16
};

// While it lives, what a block holds is found before the program's own.
class AddedResources {
public:
    explicit AddedResources(const ResourceBlock& block);
    ~AddedResources();
    AddedResources(const AddedResources&) = delete;
    AddedResources& operator=(const AddedResources&) = delete;

private:
    const ResourceBlock block_;
    const AddedResources* before_;
    friend std::string_view added_resource(std::string_view name);
};

}  // namespace platform
