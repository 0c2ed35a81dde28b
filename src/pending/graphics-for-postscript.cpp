#include "engine/graphics/asks.h"
#include "engine/graphics/canvas_context.h"

// PostScript isn't written yet: what is drawn for it goes nowhere.
EGraphicsContext& PScontext() {
    static EGraphicsContextHard nowhere;
    return nowhere;
}
void HardPostScriptBegin() {}
void HardPostScriptEnd() {}
