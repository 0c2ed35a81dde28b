#pragma once

#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#include "engine/utility/audio_bundle.h"
#include "wavbox/audio_stream.h"

// What the exported functions have in common.
namespace wavbox {

constexpr Answer answer_of(bool done) { return done ? kDone : kRefused; }
constexpr bool is_sound_rate(int32_t rate) { return rate >= 8000 && rate <= 96000; }

// No texts give no block. `count` may be null.
inline Answer hand_out(const std::vector<std::string>& texts, int32_t* count, char** block) {
    std::string row;
    for (const std::string& text : texts) row.append(text.c_str()).push_back('\0');
    *block = row.empty() ? nullptr : static_cast<char*>(std::malloc(row.size()));
    if (*block) std::memcpy(*block, row.data(), row.size());
    if (count) *count = *block ? int32_t(texts.size()) : 0;
    return answer_of(*block || row.empty());
}

// A device by its place in the list of the moment. The first is whichever the system prefers, and has no
// name.
struct DeviceChoice {
    int32_t index = 0;
    std::string name;

    bool choose(Direction direction, int32_t wanted) {
        const std::vector<std::string> names =
            wanted > 0 ? device_names(direction) : std::vector<std::string>(1);
        if (wanted < 0 || wanted >= std::ssize(names)) return false;
        index = wanted, name = names[wanted];
        return true;
    }
};

}  // namespace wavbox
