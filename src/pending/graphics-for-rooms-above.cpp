#include "engine/graphics/asks.h"

// Placed pictures aren't built yet: pages and shapes leave them out.
void draw_graphic(const GraphicID&, OVPU, OVPU, OVPU, OVPU) {}
