#pragma once

#include <cstdint>

#include "engine/records/units.h"

class CellPass;
class EPage;

// Where an ossia stands at the current scaling: the top of its first staff, and from where behind clef, key
// and metre how far it reaches.
struct OssiaPlace {
    OVPU top, left, width;
};

// All its fragments, in the current colour. Nothing of them is filed: clicks find the notes in the score
// only.
void DrawOssia(uint16_t ossia, OssiaPlace place);

// They draw and file those that are assigned there.
void DrawPageOssias(EPage& page);
void DrawMeasureOssias(const CellPass& cell);
