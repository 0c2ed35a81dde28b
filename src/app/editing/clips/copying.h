#pragma once

#include <cstdint>

class LIBFILE;
struct TMXREGION;

enum CopyMode : int16_t {
    kCopyMusic = 1,
    kCutMusic = 2,     // rests take its time
    kCutMeasures = 3,  // they go too
};

// Writes a region of the current part into a clip; a cut then removes it, as one undoable step, and has the
// result shown. A failure is told to the user, and leaves the score and the clip as they were: false.
bool DoCopyCutMusic(const TMXREGION& region, CopyMode mode, LIBFILE& clip);

// Into the clipboard's clip, or that of drags. Whole measures are cut out when all staves are selected.
bool CopyCutMusic(const TMXREGION& region, bool cut, bool drag = false);
