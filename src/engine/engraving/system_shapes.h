#pragma once

#include <cstdint>
#include <vector>

#include "engine/reports/drawn_system.h"

struct SS_LIST_ELEM;

// What the smart shapes of a system hang on.
enum ShapeAttachment : uint16_t {
    kShapesOnMeasures = 1,  // drawn before the music
    kShapesOnEntries = 2,   // and behind it
    kShapesOnLyrics = 4,
};
void DrawSystemShapes(const SSYSDISPINFO& system, uint16_t attachments);
// All, as they have to be drawn: a slur minds those that lie under it, so they come before it.
std::vector<SS_LIST_ELEM> ShapesInOrder(const SSYSDISPINFO& system);
// One of them, unless the system hides it.
void DrawSystemShape(const SSYSDISPINFO& system, const SS_LIST_ELEM& listed);
// Those of music that mirrors show elsewhere.
void DrawMirrorSmartShapes(const SSYSDISPINFO& system);
