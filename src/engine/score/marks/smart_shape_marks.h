#pragma once

#include <cstdint>
#include <vector>

#include "engine/score/marks/smart_shape.h"

class MOVE_NOTE_DETAILS_TABLE;

// How the music finds its smart shapes: each measure that a shape touches has a mark of it, and so have the
// entries that it hangs on. Measures and entries have a flag while they hold any; all calls here keep it
// true. An entry's flag is changed in the store: who has its frame loaded loads it anew.

// ---- whole shapes

// Stores a new shape with all its marks, under a number or the first free one. Answers it, 0 without one.
uint16_t CreateSmartShape(const SMARTSHAPE& shape, uint16_t number = 0);
// For a loaded shape whose ends are to move: delete the marks, change and save it, make them anew. Its
// centres go with the marks.
void DeleteSmartShapeMarks(const SMARTSHAPE& shape);
void CreateSmartShapeMarks(const SMARTSHAPE& shape);

uint16_t CreateSmartShapeHyphen(const SS_LYRIC_ENDPT& start, const SS_LYRIC_ENDPT& end);
uint16_t CreateSmartShapeWordExtension(const SS_LYRIC_ENDPT& start, const SS_LYRIC_ENDPT& end,
                                       uint16_t number = 0);
uint16_t CreateSmartShapeWordExtension(const SS_LYRIC_ENDPT& start, const SS_ENTRY_ENDPT& end,
                                       uint16_t number = 0);

// Deletes the shapes that hang on an entry and its syllables, or on the note with an id. Whether there were
// any.
bool DeleteEntrySmartShapes(int32_t entry, int16_t note);
// They stay on notes that get other ids.
void MoveNoteSmartShapes(int32_t entry, const MOVE_NOTE_DETAILS_TABLE& moves);

// The guitar bend that ends on an entry, by where its pitch goes.
enum GuitarBend { kNoBend, kBendUp, kBendDown };
GuitarBend FindGuitarBendTo(int32_t entry);

// ---- marks in measures

struct SMARTSHAPEMEASMARK {
    uint16_t shape = 0;
    uint16_t centre = 0;  // see CENTERSHAPE; 0 = none
    uint16_t reserved[4] = {};

    bool LoadSmartShapeMeasMarkIncident(int16_t measure, int16_t inci);
    // The inci; or -1, and the record holds only the shape's number.
    int16_t LoadSmartShapeMeasMark(uint16_t shape, int16_t measure);
    // In the place of the mark that the shape has there. Nothing happens without such a measure.
    void SaveSmartShapeMeasMark(int16_t measure) const;
};
static_assert(sizeof(SMARTSHAPEMEASMARK) == 12);

std::vector<SMARTSHAPEMEASMARK> LoadSmartShapeMeasMarks(int16_t measure);
void DeleteSmartShapeMeasMark(uint16_t shape, int16_t measure);
// Brings the flag in step with the marks; whether there are any.
bool CheckMeasSmartShapeBit(int16_t measure);

// ---- marks on entries and on their syllables. A shape has one on an entry, also with both ends there.

std::vector<uint16_t> LoadSmartShapeEntryMarks(int32_t entry);  // the shapes' numbers
std::vector<uint16_t> LoadSmartShapeLyricMarks(int32_t entry);
void SaveSmartShapeEntryMark(uint16_t shape, int32_t entry);  // nothing without such an entry
void DeleteSmartShapeEntryMark(uint16_t shape, int32_t entry);
void DeleteSmartShapeLyricMark(uint16_t shape, int32_t entry);
bool CheckEntrySmartShapeBit(int32_t entry);
