#include "engine/engraving/system_shapes.h"

// Smart shapes don't show yet.
void DrawSystemShapes(const SSYSDISPINFO&, uint16_t) {}
void DrawMirrorSmartShapes(const SSYSDISPINFO&) {}
