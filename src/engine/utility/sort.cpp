#include "engine/utility/sort.h"

#include <algorithm>
#include <cstring>
#include <vector>

bool HardSort(void* records, size_t count, size_t size, int (*compare)(const void*, const void*)) {
    char* bytes = static_cast<char*>(records);
    size_t next = 1;
    while (next < count && compare(bytes + (next - 1) * size, bytes + next * size) <= 0) ++next;
    if (next >= count) return false;

    const std::vector<char> before(bytes, bytes + count * size);
    std::vector<const char*> order(count);
    for (size_t i = 0; i < count; ++i) order[i] = before.data() + i * size;
    std::stable_sort(order.begin(), order.end(),
                     [&](const char* a, const char* b) { return compare(a, b) < 0; });
    for (const char* record : order) {
        std::memcpy(bytes, record, size);
        bytes += size;
    }
    return true;
}
