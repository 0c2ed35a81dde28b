#pragma once

#include <cstdint>

#include "engine/containers/list.h"

// Noteheads by scale degree: characters of the staff's notehead font, 0 for the ordinary one.
struct NOTESHAPES {
    uint16_t quarter = 0, half = 0, whole = 0, doubleWhole = 0;
    bool operator==(const NOTESHAPES&) const = default;
};
static_assert(sizeof(NOTESHAPES) == 8);

// Element i serves degree i of the key, 0 being the tonic.
class NOTESHAPES_LIST : public TMXLIST<NOTESHAPES> {
public:
    // Under kStaffNoteShapesTag and a staff (0: the document), or kStyleNoteShapesTag and a staff style.
    bool Load(uint16_t cmper, int16_t tag);
    void Save(uint16_t cmper, int16_t tag) const;
    static bool DeleteNoteShapes(uint16_t cmper, int16_t tag);

    uint16_t GetQuarterNoteHead(int16_t degree) const;
    uint16_t GetHalfNoteHead(int16_t degree) const;
    uint16_t GetWholeNoteHead(int16_t degree) const;
    uint16_t GetDoubleWholeNoteHead(int16_t degree) const;
};

extern NOTESHAPES_LIST ShapeNotes;  // those in use, see STAFFSPEC::SetShapeNotes
