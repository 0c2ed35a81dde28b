#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

class EditedFrame;

// Barlines cut a typed note or rest into pieces. The last one is selected, and as long as it is, they all
// change as the one note that was typed.

struct TypedPiece {
    int16_t measure;
    int32_t entnum;
    ODU duration;
};

// The last of them is the selected entry, often the only one.
std::vector<TypedPiece> PiecesOfTypedNote(const EditedFrame& frame, int16_t index);
