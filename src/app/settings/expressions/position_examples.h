#pragma once

#include "engine/records/rectangles.h"

struct MeasExprAlign;
struct NoteExprAlign;
namespace platform {
class Canvas;
}

// A small measure with a mark that is placed as the alignment says, and lines through the point it hangs on.
void DrawPositionExample(platform::Canvas& canvas, const EHRECT& box, const NoteExprAlign& align);
void DrawPositionExample(platform::Canvas& canvas, const EHRECT& box, const MeasExprAlign& align);
