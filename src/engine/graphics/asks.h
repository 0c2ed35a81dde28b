#pragma once

#include <cstdint>

#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/records/units.h"
#include "engine/utility/rotation.h"

class EGraphicsContext;
class ORVENAFILE;
struct GraphicID;

// ---- engine/postscript

EGraphicsContext& PScontext();

// ---- engine/files

// What every binary file of the engine begins with. The file is left behind it, and knows its version and the
// order of its bytes. Both answer 0 or an engine error.
int32_t read_file_header(ORVENAFILE& file);
int32_t write_file_header(ORVENAFILE& file, uint32_t version);

// ---- app/pictures and app/shell: what a display list can't keep

void draw_graphic(const GraphicID& graphic, OVPU x, OVPU y, OVPU width, OVPU height);
// The paper of a page or strip, as far as it lies in the area. In device units.
void draw_paper(const EHRECT& area, const EHRECT& paper);

// ---- engine/text

// A stored text within a shape. The baseline of its first line lies at `at`.
struct ShapeText {
    int32_t block, kind;
    int32_t horizontal, vertical;  // HRZALIGN, VRTALIGN
    int32_t justify;               // JUSTIFY
    FPOINT at;
    EROTATION rotation;
};
// Draws it in the current colour, or only measures it while the state is bounds_only. Answers what it covers
// before it is turned.
EFRECT draw_shape_text(const ShapeText& text);
