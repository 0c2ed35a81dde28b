#pragma once

#include <cstdint>

#include "engine/score/entries/note_alterations.h"

// NOTEINFO::tieFlags.
enum NoteInfoFlag : uint16_t {
    kInfoTieStarts = 0x0001,
    kInfoTieEnds = 0x0002,
    kInfoBelowMiddle = 0x0004,  // of the staff
};

// How a note is drawn. The engraving room fills it; connections and widths are in OFIX.
struct NOTEINFO {
    int16_t step = 0, alteration = 0;
    uint16_t character = 0;
    uint16_t ordinaryCharacter = 0;  // before the note's alteration
    int16_t noteAlterIndex = 0;      // -1 = none
    NOTEALTER noteAlter;
    int16_t acciAlterIndex = 0;
    ACCIALTER acciAlter;
    int16_t width = 0;
    int16_t size = 0;  // percent
    int16_t x = 0;     // left edge, OVPU from the measure's music
    int16_t upStemVert = 0, downStemVert = 0, upStemHorz = 0, downStemHorz = 0;
    uint16_t tieFlags = 0;
    bool onUpStem = false;
};

// Where a note of a tablature staff is played.
struct TabNoteInfo {
    int16_t string = 0;
    int16_t fret = 0;
    bool marked = false;  // can't be played there
    bool inParentheses = false;
    bool hidden = false;
};

// What a note was before its entry was rebuilt.
struct OldNote {
    int16_t id = 0;
    int32_t entnum = 0;
};
