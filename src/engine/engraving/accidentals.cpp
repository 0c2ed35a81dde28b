#include <algorithm>

#include "engine/engraving/signs.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/active_font.h"
#include "engine/graphics/bounds.h"
#include "engine/graphics/gstate.h"
#include "engine/score/pitch.h"
#include "engine/store/option_variables.h"

// All in one column, however close they stand.
void STGRAF::doAccidentals(int16_t index, OVPU notes_left, OVPU, EBOUNDRECT* accidentals,
                           const EKeySig& key) const {
    const TENTRY& entry = *frame().entry(index);
    const FETCH_TCD_PARAMS params(key, entry);
    const SAVEFONT font;
    setfont(kFontAccidentals);
    for (int note = 0; note < entry.numNotes; ++note) {
        if (!entry.notes[note].has(kAccidentalShown)) continue;
        EOBJDATA object;
        object.StartOrvenaObject(kObjectAccidental);
        AccidentalSign sign;
        sign.amount = key.GetAccidentalCount(entry.notes[note], params);
        sign.leftwards = true;
        sign.parentheses = entry.notes[note].has(kAccidentalForced);
        DrawAccidental(sign, notes_left - DefAcciNoteSpace + GState::CurGState.music_left,
                       entry.staffBase + entry.noteOffsets[note], key,
                       SignMode(!entry.notes[note].has(kNoteMeasuredOnly)));
        object.EndOrvenaObject();
        accidentals[note] = object.GetBoundRect();
    }
}
