#pragma once

#include <cstdint>
#include <optional>

#include "platform/child_process.h"
#include "platform/files/files.h"

namespace platform {

// A film or a sound, which programs of this machine read; without them no file is one. Times are ms from its
// beginning.
struct MovieFile {
    // What a film can be at most in a window.
    static constexpr int kMostDots = 4096;

    FilePath path;
    int32_t length = 0;
    int width = 0, height = 0;  // of its pictures; 0: there are none
    double pictures_per_second = 0;
    bool has_sound = false;

    static std::optional<MovieFile> open(const FilePath& path);

    // What writes its pictures, 4 bytes a dot and so many in a second, from that time on and for ever: the
    // last one again and again.
    ChildTask pictures_from(int32_t time) const;
    // The same for its sound: two floats a frame, until its end.
    ChildTask sound_from(int32_t time, int rate) const;
};

}  // namespace platform
