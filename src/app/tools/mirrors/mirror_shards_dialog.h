#pragma once

#include <array>
#include <cstdint>

#include "engine/score/frames/frame_records.h"

// The pieces of music that a mirror strings together, each a run of entries; one without a first entry is
// empty.
using MirrorShards = std::array<FRAMESPEC, 16>;

// Lets a person pick them from any cell of the score, starting at this one. After Cancel they are as before.
bool MirrorShardsDialog(MirrorShards& shards, int16_t staff, int16_t measure);
