#include "engine/graphics/asks.h"

// Placed graphics aren't kept yet: a list that is played leaves them out.
void draw_graphic(const GraphicID&, OVPU, OVPU, OVPU, OVPU) {}
