#pragma once

#include <cstdint>

// The document's distances around the signs of a measure, in OVPU. Those that take a measure's own extra
// space into account stand in engine/score/pages/separations.h.
struct MusicSeparations {
    int16_t beforeClef = 24, afterClef = 0;
    int16_t beforeKey = 24, afterKey = 0;
    int16_t afterKeyCancel = 12;  // between naturals that cancel a key and the new one
    int16_t beforeMetre = 24, afterMetre = 12;
    int16_t beforeMetreInParts = 24, afterMetreInParts = 12;
    int16_t reserved[3] = {};
    int16_t frontMusic = 36;  // before the first note of a measure
    int16_t backMusic = 0;    // after the last one
    int16_t frontAccidental = 24;
    int16_t frontTie = -12;  // before a tie that goes on at a system's start

    int16_t GetFrontMusicSepar() const { return frontMusic; }
    void SetFrontMusicSepar(int16_t distance) { frontMusic = distance; }
    int16_t GetBackMusicSepar() const { return backMusic; }
    void SetBackMusicSepar(int16_t distance) { backMusic = distance; }
    int16_t GetFrontAcciSepar() const { return frontAccidental; }
    void SetFrontAcciSepar(int16_t distance) { frontAccidental = distance; }
    int16_t GetFrontTieSepar() const { return frontTie; }
    void SetFrontTieSepar(int16_t distance) { frontTie = distance; }
    bool operator==(const MusicSeparations&) const = default;
};
static_assert(sizeof(MusicSeparations) == 32);
