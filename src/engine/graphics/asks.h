#pragma once

#include <cstdint>

#include "engine/records/fonts.h"
#include "engine/records/units.h"

class EGraphicsContext;
class ORVENAFILE;
struct EHRECT;
struct GraphicID;

// ---- engine/postscript

EGraphicsContext& PScontext();
void HardPostScriptBegin();  // output of a page begins, or goes on after the device drew
void HardPostScriptEnd();

// ---- engine/files

// What every binary file of the engine begins with. The file is left behind it, and knows its version and the
// order of its bytes. Both answer 0 or an engine error.
int32_t read_file_header(ORVENAFILE& file);
int32_t write_file_header(ORVENAFILE& file, uint32_t version);

// ---- app/pictures and app/shell: what a display list can't keep

void draw_graphic(const GraphicID& graphic, OVPU x, OVPU y, OVPU width, OVPU height);
// The paper of a page or strip, as far as it lies in the area. In device units.
void draw_paper(const EHRECT& area, const EHRECT& paper);

// ---- Options of the document. They belong below this room: once engine/store holds them, include its header
// and drop these lines.

extern ORVENAFONT OrvenaFonts[kStandardFonts];
extern OFIX DefStemWidth;
extern float psULWIDTH, psULDEPTH;  // of underlines, in points at the size of the verse font
extern int16_t BEZIERSTEP;          // straight pieces that a curve is made of
uint16_t music_symbol(int slot);    // code in the music font; slot 0 is the filled notehead
