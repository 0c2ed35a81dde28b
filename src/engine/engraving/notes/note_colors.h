#pragma once

#include <cstdint>

#include "engine/graphics/contexts/colors.h"
#include "engine/records/note_colors.h"

struct TENTRY;

// While it lives, a part of a note (head, dots, accidental) is drawn in a colour of its own where it is to
// stand out on screen: a selected note, or one that differs from the linked score.
class NoteColor {
public:
    NoteColor(const TENTRY& entry, int16_t note);
    bool stands_out() const { return stands_out_; }

private:
    SAVECOLOR saved_;
    bool stands_out_ = false;
};

// ---- noteheads in the colour of their pitch

// Another index than that of a pitch class answers the colour of drawing.
ECOLOR GetNoteColor(const KCNoteColors& colors, int pitch_class);
ECOLOR GetMIDIKeyNumberColor(const KCNoteColors& colors, int16_t key);
// Heads drawn over one another, smaller each time: the last one has the colour, the others leave a rim. The
// sizes are in percent, passes count from 1.
int16_t GetNumberDrawPasses(bool in_passes, uint16_t notehead);
int16_t GetPassPercent(int16_t pass, uint16_t notehead);
