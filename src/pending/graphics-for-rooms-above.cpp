#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/canvas_context.h"

// PostScript isn't written yet: what is drawn for it goes nowhere.
EGraphicsContext& PScontext() {
    static EGraphicsContextHard nowhere;
    return nowhere;
}
void HardPostScriptBegin() {}
void HardPostScriptEnd() {}

// Placed pictures aren't built yet: pages and shapes leave them out.
void draw_graphic(const GraphicID&, OVPU, OVPU, OVPU, OVPU) {}
