#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/score/time/time_range.h"

struct MeasurePlayer;
struct MSPEC;

struct OctaveLine {
    int16_t staff;
    MEASRANGE range;
    int16_t semitones;
};
std::vector<OctaveLine> OctaveLinesOf(const MSPEC& measure);

// Logs the notes of a staff in the player's measure, with their expressions and chord symbols.
void play_measent(MeasurePlayer& player, int16_t staff, int16_t slot, std::span<const OctaveLine> lines);
