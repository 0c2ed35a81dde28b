#pragma once

#include <cstdint>
#include <string>

#include "platform/files/files.h"

// What the current document keeps of its film. None of it can be undone.

struct MoviePlayerState {
    enum Size : int16_t { kHalf = 1, kNormal = 2, kDouble = 3 };

    int16_t synced = false, size = kNormal, visible = false;
    int16_t spare[3] = {};
};
MoviePlayerState LoadMovieState();
void SaveMovieState(const MoviePlayerState& state);

int16_t LoadMovieVolume();  // 256: as loud as it is
void SaveMovieVolume(int16_t volume);

struct MovieReference {
    std::string name;  // empty: there is none
    FSSpec path;       // empty while it can't be found
};
MovieReference FindMovieOfDocument();
void SaveMovieReference(const FSSpec& path);
