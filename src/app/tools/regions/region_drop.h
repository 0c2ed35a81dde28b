#pragma once

#include "engine/records/points.h"
#include "engine/records/region.h"

class DocumentWindow;

// Carrying selected music to another place. What happens there is the tool's business.

struct RegionDrop {
    // What the tool allows.
    bool other_documents = true;
    bool insertion = true;  // with Command, a bar shows where the music would be put in

    // Where it was dropped.
    TMXMUSICPOINT point = {};
    DocumentWindow* window = nullptr;
};

enum class DragOutcome { kOnlyClicked, kDropped, kAbandoned };

// Follows the mouse with the outline of the region, and frames where it would land.
DragOutcome DragRegion(const TMXREGION& source, EHPOINT start, bool tap_tempo, RegionDrop& drop);
