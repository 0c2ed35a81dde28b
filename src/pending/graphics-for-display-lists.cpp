#include "engine/graphics/asks.h"

// Placed graphics and the look of paper aren't kept yet: a list that is played leaves both out.
void draw_graphic(const GraphicID&, OVPU, OVPU, OVPU, OVPU) {}
void draw_paper(const EHRECT&, const EHRECT&) {}
