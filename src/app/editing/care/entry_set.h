#pragma once

#include <bitset>
#include <cstdint>
#include <unordered_map>

// Numbers of entries. A damaged file can have any, so only stretches that hold some take room.
class EntrySet {
public:
    bool has(int32_t entry) const {
        const auto stretch = stretches_.find(uint32_t(entry) / kStretch);
        return stretch != stretches_.end() && stretch->second[uint32_t(entry) % kStretch];
    }
    // False when it was there already.
    bool add(int32_t entry) {
        auto bit = stretches_[uint32_t(entry) / kStretch][uint32_t(entry) % kStretch];
        return !bit && (bit = true);
    }

private:
    static constexpr uint32_t kStretch = 512;
    std::unordered_map<uint32_t, std::bitset<kStretch>> stretches_;
};
