#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "engine/score/marks/smart_shape.h"

struct TMXREGION;

// Smart shapes name their measures, and those hold marks of them. Both are kept true when music moves.

// The shapes that hang on measures, not on entries, and start on a staff in this one.
std::vector<SMARTSHAPE> ShapesStartingIn(int16_t staff, int16_t measure);
// Those of them that lie wholly inside a region's time.
void DeleteFIPSmartShapes(int16_t staff, int16_t measure, const TMXREGION& region);

// Stores `copy` as a new shape, with the pieces that `source` has on systems between its ends.
void CreateCopyOfShape(const SMARTSHAPE& source, const SMARTSHAPE& copy);
// A shape that hangs on measures. The score grows when the copy needs it.
void CopyShapeTo(const SMARTSHAPE& shape, int16_t staff, int16_t measure);

// What the pieces between a shape's ends are like before anybody moves them: a line goes on at the height of
// its start, or of its end.
CENTERSHAPE DefaultCentreOfShape(const SMARTSHAPE& shape, bool of_end = false);
// After a shape's record was stored alone: the measures and entries that it touches get their marks, those
// between its ends a centre, and all others lose theirs. Centres that are there stay as they are.
void ResyncSmartShape(uint16_t number);
// Stores a shape, new or not, whose ends may have moved, and brings its marks in step. Measures that it comes
// to cross get the centre that it has by default on that side.
void SaveShapeWithMarks(const SMARTSHAPE& shape);
// Stores a slur with one end at another note. What was shaped by hand is lost.
void MoveSlurEnd(SMARTSHAPE slur, bool start, const SS_ENTRY_ENDPT& note);

// After measures came: those that a shape goes on over get marks of it.
void MoveShapesForInsert(int16_t first, int16_t count);
// Before some go. An end in the measures that go comes to the nearest barline; a shape that has both there
// goes too.
void MoveShapesForDelete(int16_t first, int16_t count);
// Entries, by their numbers, have come to other measures.
void MoveShapesWithEntries(const std::map<int32_t, int16_t>& measures);
