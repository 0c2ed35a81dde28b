#pragma once

#include <functional>
#include <vector>

#include "engine/engraving/shapes/segment.h"
#include "engine/graphics/paths/curves.h"

class ENTREPORT;
class Articulation_Object;

// Whether a slur begins and ends between the mark and its note: dynamics, and all else that always stands
// below.
bool LeavesRoomForSlur(const Articulation_Object& mark);

// The points that a slur keeps clear of.
struct SlurObstacles {
    std::vector<EPOINT> points;
    std::vector<ERECT> accidentals;  // with their padding
    bool withAccidentals = true;

    // Heads, stem, dots and articulations, with the document's padding. `own`: the slur hangs on the entry.
    void add(const ENTREPORT& entry, STAFF_ASPECT aspect, bool own);
    void add(const ERECT& box, OVPU padding);
};

// The height at which an end may lie that would lie at this one: off staff lines and accidentals.
using SlurEndSnapper = std::function<double(ShapeSide side, double y)>;

// Bends a slur, and lifts its ends, until it passes all obstacles between them, as far as the document lets
// it. False when none lies on its side of the line between the ends: it stays as it is.
bool GenerateCtrlPoints(FBezier& slur, SMARTDIR direction, const SlurObstacles& obstacles,
                        const SlurEndSnapper& snap);
