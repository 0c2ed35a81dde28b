#include "platform/resources.h"

#include <algorithm>
#include <charconv>
#include <cstring>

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

    std::string_view named() const { return {quillet_resources + name, name_size}; }
};

}  // namespace

std::string_view resource(std::string_view name) {
    uint32_t count;
    std::memcpy(&count, quillet_resources, sizeof count);
    const Item* items = reinterpret_cast<const Item*>(quillet_resources + sizeof count);
    const Item* found =
        std::lower_bound(items, items + count, name,
                         [](const Item& item, std::string_view key) { return item.named() < key; });
    if (found == items + count || found->named() != name) return {};
    return {quillet_resources + found->data, found->data_size};
}

std::string_view resource(std::string_view family, int32_t number) {
    char name[64];
    const size_t length = family.copy(name, sizeof name - 16);
    name[length] = '/';
    return resource({name, std::to_chars(name + length + 1, name + sizeof name, number).ptr});
}

}  // namespace platform
