#pragma once

#include <cstdint>
#include <variant>

#include "app/dialogs/handle.h"
#include "engine/records/fonts.h"
#include "engine/score/marks/chords.h"

// The dialog in which a person picks a definition of the current document, or a character, from a grid.
//
//     int16_t shape = ...;
//     if (SelectionDialog(parent, kShapeSelectionTitle, nullptr, kShapeTag, kExpressionShape,
//                         CreateEditShapeCallback, &shape)) ...

// What it lists: one of these, or the tag of articulations, chord suffixes, percussion maps, executable
// shapes, fret groups, shapes, line styles, shape or text expressions. kNoteExpressionTag stands for
// expressions that are to hang on a note.
enum SelectionKind : int16_t { kSelectCharacter = 1, kSelectArrowhead = 2, kSelectStemConnection = 3 };

// What a stored shape is for. The last two are listed apart from all others.
enum SHAPE_TYPE : int16_t {
    kAnyShape = 0,
    kExecutableShape = 3,
    kExpressionShape = 4,
    kArrowheadShape = 7,
    kFretboardShape = 8,
};

// For the designers of expressions.
struct CreateEditExprData {
    int16_t userValue = -1;
    bool noteAttached = false;  // set by the dialog
};
// The chord whose fretboards are listed.
struct CreateEditFretboardCallbackData {
    ChordAssign chord;
    uint16_t key = 0;  // in which it stands
};
// What the callback is to do to a stem connection.
enum StemConnectionEdit {
    kCreateStemConnection = 1,
    kEditStemConnection = 2,
    kDuplicateStemConnection = 4,
    kMoveStemConnectionEarlier = 5,
    kMoveStemConnectionLater = 6,
};
// Characters need their font.
using SHAPE_USERDATA = std::variant<std::monostate, ORVENAFONT, CreateEditExprData*,
                                    CreateEditFretboardCallbackData, StemConnectionEdit>;

// Edits a definition, or for number 0 makes one and sets the number. False: nothing was done.
using CreateEditCallback = bool (*)(WindowRef parent, int16_t* number, SHAPE_TYPE type,
                                    const SHAPE_USERDATA& data);

// True on OK; `number` is then the chosen one. `text_mode`: whether expressions are those of text. `edited`
// tells, also after Cancel, whether a definition was changed. Each change is an undoable step.
bool SelectionDialog(WindowRef parent, int32_t title, bool* text_mode, int16_t kind, SHAPE_TYPE type,
                     CreateEditCallback edit, int16_t* number, const SHAPE_USERDATA& data = {},
                     bool* edited = nullptr, bool select_only = false);

bool ArticulationSelectionDialog(WindowRef parent, int16_t* number, bool* edited, bool select_only);

// As one undoable step. Answers the chosen expression, after Cancel the given one.
int16_t SelectStaffExpression(WindowRef parent, int16_t number, bool& text_mode);

// ---- callbacks

// Both take a free number for 0, also when nothing is made.
bool CreateEditShapeCallback(WindowRef parent, int16_t* shape, SHAPE_TYPE type, const SHAPE_USERDATA& = {});
bool CreateEditExecutableShapeCallback(WindowRef parent, int16_t* number, SHAPE_TYPE = kAnyShape,
                                       const SHAPE_USERDATA& = {});
// Opens the designer on a stored shape; whether it was changed.
bool EditShapeDirect(WindowRef parent, int16_t shape, SHAPE_TYPE type);
