#include <algorithm>

#include "engine/engraving/notes/cross_staff.h"
#include "engine/engraving/notes/note_colors.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/notes/tablature.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/staff_frames.h"
#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr uint16_t kLowDoubleWholeHead = 221;

// As far as the note lies over or under the lines of the staff that shows it.
void draw_ledger_lines(const TENTRY& entry, int note, const ORVENASTATE& state) {
    if (entry.noteheadMode == kTablature || (entry.flags2 & kNoLedgerLines)) return;
    OVPU top = to_ovpu(entry.staffTop), bottom = to_ovpu(entry.staffBottom);
    OVPU space = to_ovpu(entry.lineSpacing);
    if (doCROSSOVER && entry.flags & kHasCrossStaffNotes && entry.notes[note].has(kCrossStaffNote)) {
        const auto other = cross_serch(entry.entnum, entry.elldur, entry.notes[note], state.staff,
                                       state.measure, kScoreStaves, state.system, entry.staffBase);
        if (other) top = other->topLine, bottom = other->bottomLine, space = other->space;
    }
    if (space <= 0) return;
    const OVPU y = entry.staffBase + entry.noteOffsets[note];
    const bool above = y > top;
    const int32_t lines = (above ? y - top : bottom - y) / space;
    const NOTEINFO& info = entry.noteInfo[size_t(note)];
    const OVPU x = OVPU(info.x) + OVPU(info.noteAlter.horzOffset) + GState::CurGState.music_left;
    doledg(int16_t(std::max(lines, 0)), above ? top : bottom, above ? space : -space, x,
           to_ovpu(OFIX(info.width)));
}

OVPU notehead_lift(const TENTRY& entry, uint16_t character) {
    OVPU lift = character == kLowDoubleWholeHead ? DblWholeVertAdjust : OVPU();
    if (entry.noteheadMode == kRhythmicNotes)
        lift += entry.duration >= 2 * kWholeNote ? DWHOLESLASHLIFT
                : entry.duration >= kWholeNote   ? WHOLESLASHLIFT
                : entry.duration >= 2048         ? HALFSLASHLIFT
                                                 : QUARTSLASHLIFT;
    return lift;
}

// In the colour of the pitch: the last of several heads over one another, which leaves a rim of the others.
void draw_colored_head(uint16_t character, OVPU x, OVPU y, const ECOLOR& color) {
    EGraphicsContext& context = GetGraphicsContext();
    const float width = context.EGC_CharWidth(character);
    const int16_t passes = GetNumberDrawPasses(gNoteColors.inPasses, character);
    for (int16_t pass = 1; pass <= passes; ++pass) {
        const ESCALING scaling;
        const SAVECOLOR ink;
        if (pass > 1) {
            GState::CurGState.SetFontScalingRelative_Float(GetPassPercent(pass, character));
            context.font.SetFont(context.font.requested());
        }
        if (pass == passes) SetTrueOrvenaColor(color);
        context.EGC_Char(character, float(x) + (width - context.EGC_CharWidth(character)) / 2, y);
    }
}

OVPU donote(LTGRAF& frame, int16_t index, int16_t note, const EntryPass& pass, EBOUNDRECT& drawn) {
    const TENTRY& entry = *frame.entry(index);
    const NOTEINFO& info = entry.noteInfo[size_t(note)];
    draw_ledger_lines(entry, note, pass.state);

    EGraphicsContext& context = GetGraphicsContext();
    const SAVEFONT font;
    const ESCALING scaling;
    if (info.size != 100) GState::CurGState.SetFontScalingRelative_Float(info.size);
    context.font.SetFont(info.noteAlter.flags & kNoteheadHasFont ? info.noteAlter.font()
                                                                 : NoteheadFont(entry));
    const NoteColor color(entry, note);
    const OVPU x = OVPU(info.x) + OVPU(info.noteAlter.horzOffset);
    const OVPU note_y = entry.staffBase + entry.noteOffsets[note];
    OVPU y = note_y + notehead_lift(entry, info.character);
    if (info.noteAlter.flags & kNoteheadHasHeight) y += OVPU(info.noteAlter.vertOffset);

    EOBJDATA head;
    head.StartOrvenaObject(kObjectNotehead);
    const OVPU page_x = x + GState::CurGState.music_left;
    if (entry.noteheadMode == kTablature) {
        DrawFret(entry, note, page_x, note_y, color.stands_out());
    } else if (entry.notes[note].has(kNoteMeasuredOnly)) {
        const MeasureScope no_ink;
        context.EGC_CharOVPU(info.character, page_x, y);
    } else if (entry.drawFlags & kColorsNotes && !color.stands_out()) {
        const int16_t key =
            pass.key.ConvertNoteToMIDIKeyNumber(entry.notes[note], FETCH_TCD_PARAMS(pass.key, entry));
        draw_colored_head(info.character, page_x, y, GetMIDIKeyNumberColor(gNoteColors, key));
    } else {
        context.EGC_CharOVPU(info.character, page_x, y);
    }
    head.EndOrvenaObject();
    drawn = head.GetBoundRect();
    if (gPartListener) gPartListener->note({entry, entry.notes[note], info, x, y}, pass.state);
    return x;
}

}  // namespace

OVPU doent(LTGRAF& frame, int16_t index, const EntryPass& pass, ENTRYBOUNDRECTS& drawn) {
    const TENTRY& entry = *frame.entry(index);
    const bool ties = gTieList && pass.flags & kPassTies && entry.drawFlags & kDrawsTies &&
                      !(entry.visibility & kShownShaded);
    OVPU left = entry.numNotes ? OVPU::max() : entry.hpos;
    for (int16_t note = entry.numNotes; note-- > 0;) {
        left = std::min(left, donote(frame, index, note, pass, drawn.noteheads[note]));
        Union(drawn.notes, drawn.noteheads[note]);
        if (ties) LogTies(frame, index, note, pass.state);
    }
    return left;
}
