#include "engine/score/pages/separations.h"

#include "engine/score/measures/measure.h"

// A missing measure has no extra space.
int16_t GetFrontMusicSepar(const MusicSeparations& document, int16_t measure) {
    return GetFrontMusicSepar(document, MSPEC(measure));
}
int16_t GetBackMusicSepar(const MusicSeparations& document, int16_t measure) {
    return GetBackMusicSepar(document, MSPEC(measure));
}
