#pragma once

#include <cstdint>

#include "engine/records/measure_data.h"
#include "engine/records/separations.h"

// With the extra space of a measure; a missing one adds none.
inline int16_t GetFrontMusicSepar(const MusicSeparations& document, const MeasSpecData& measure) {
    return int16_t(document.frontMusic + measure.frontSpace);
}
inline int16_t GetBackMusicSepar(const MusicSeparations& document, const MeasSpecData& measure) {
    return int16_t(document.backMusic + measure.backSpace);
}
int16_t GetFrontMusicSepar(const MusicSeparations& document, int16_t measure);
int16_t GetBackMusicSepar(const MusicSeparations& document, int16_t measure);
