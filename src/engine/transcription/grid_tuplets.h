#pragma once

#include <cstdint>

class ScrbList;
class TGRAF;

// Makes tuplets of the beats that the floating grid divided so, in the frame that was built of these notes.
void fq_tuplize(TGRAF& frame, ScrbList& notes, int16_t clef, int16_t staff, int16_t measure);
