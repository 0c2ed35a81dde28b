#include "platform/files/resources.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <utility>

// tools/pack-resources wrote the block and describes it; the build says where it lies.
asm(".section .rodata\n"
    ".balign 16\n"
    ".global quillet_resources\n"
    ".hidden quillet_resources\n"
    "quillet_resources: .incbin \"" RESOURCE_BLOCK
    "\"\n"
    ".previous\n");

extern "C" __attribute__((visibility("hidden"))) const char quillet_resources[];

namespace platform {

namespace {

struct Item {
    uint32_t name, name_size, data, data_size;  // offsets from the start of the block
};

std::string_view find_in(const char* block, std::string_view name) {
    uint32_t count;
    std::memcpy(&count, block, sizeof count);
    const Item* items = reinterpret_cast<const Item*>(block + sizeof count);
    const auto named = [block](const Item& item) {
        return std::string_view(block + item.name, item.name_size);
    };
    const Item* found =
        std::lower_bound(items, items + count, name,
                         [&](const Item& item, std::string_view key) { return named(item) < key; });
    if (found == items + count || named(*found) != name) return {};
    return {block + found->data, found->data_size};
}

bool is_whole_block(std::string_view block) {
    uint32_t count;
    if (block.size() < sizeof count) return false;
    std::memcpy(&count, block.data(), sizeof count);
    if (count > (block.size() - sizeof count) / sizeof(Item)) return false;
    const auto* items = reinterpret_cast<const Item*>(block.data() + sizeof count);
    const auto inside = [&](uint32_t start, uint32_t size) {
        return start <= block.size() && size <= block.size() - start;
    };
    return std::all_of(items, items + count, [&](const Item& item) {
        return inside(item.name, item.name_size) && inside(item.data, item.data_size) && item.data % 16 == 0;
    });
}

const AddedResources* added = nullptr;

}  // namespace

std::string_view added_resource(std::string_view name) {
    for (const AddedResources* block = added; block; block = block->before_)
        if (const std::string_view found = block->block_.find(name); found.data()) return found;
    return {};
}

std::string_view resource(std::string_view name) {
    const std::string_view found = added_resource(name);
    return found.data() ? found : find_in(quillet_resources, name);
}

ResourceBlock::ResourceBlock(const std::string& bytes) : bytes_(new char[bytes.size()]) {
    bytes.copy(bytes_.get(), bytes.size());
    if (!is_whole_block({bytes_.get(), bytes.size()})) bytes_.reset();
}

std::string_view ResourceBlock::find(std::string_view name) const {
    return bytes_ ? find_in(bytes_.get(), name) : std::string_view();
}

AddedResources::AddedResources(const ResourceBlock& block)
    : block_(block), before_(std::exchange(added, this)) {}
AddedResources::~AddedResources() { added = before_; }

namespace {

// A numbered resource's name.
class Numbered {
public:
    Numbered(std::string_view family, int32_t number) {
        char* end = name_ + family.copy(name_, sizeof name_ - 16);
        *end++ = '/';
        end_ = std::to_chars(end, name_ + sizeof name_, number).ptr;
    }
    operator std::string_view() const { return {name_, end_}; }

private:
    char name_[64];
    const char* end_;
};

}  // namespace

std::string_view resource(std::string_view family, int32_t number) {
    return resource(Numbered(family, number));
}
std::string_view added_resource(std::string_view family, int32_t number) {
    return added_resource(Numbered(family, number));
}

}  // namespace platform
