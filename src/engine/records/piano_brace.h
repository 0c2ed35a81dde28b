#pragma once

// The outline of the brace before a piano's staves, in OVPU. Heights count along the brace from its ends.
struct PianoBrace {
    float width = 12;
    float tipHorz = 0, tipVert = 0;        // moves the tip
    float endHorz = 0, endVert = 0;        // and both ends
    float innerReach = 12, innerVert = 0;  // of the curves' upper control points
    float outerReach = 12, outerVert = 0;
    float thickness = 2;        // at the ends and the tip
    float middleThickness = 0;  // added in the middle of each arm; 0 = a quarter of the width
    bool operator==(const PianoBrace&) const = default;
};
