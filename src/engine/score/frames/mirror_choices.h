#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

// What a person chose for single mirrors, beside their FRAMEATTS.

#pragma pack(push, 2)
// A note that a mirror shows. Each frame can have several lists of them; its attributes name the one in use.
struct MirroredNote {
    int32_t entry = 0;
    int16_t noteID = 0;
    int16_t reserved[2] = {};
    bool operator==(const MirroredNote&) const = default;
};
#pragma pack(pop)
static_assert(sizeof(MirroredNote) == 10);

std::vector<MirroredNote> LoadMirroredNotes(uint16_t frame, int16_t list);
// List 0 takes the first free one. Answers its number, 0 when there is none.
int16_t SaveMirroredNotes(uint16_t frame, int16_t list, const std::vector<MirroredNote>& notes);

// Where beams start in a frame of a cell, rising.
std::vector<ODU> LoadBeamStarts(int16_t staff, int16_t measure, uint16_t frame);
// The cell's other frames keep theirs.
void SaveBeamStarts(int16_t staff, int16_t measure, uint16_t frame, const std::vector<ODU>& starts);
