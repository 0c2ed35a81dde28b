#include "engine/engraving/beams/beams.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/score/entries/note_details.h"
#include "engine/store/options/option_variables.h"

int16_t group_entries(const LTGRAF& frame, int16_t first, bool* grace_group) {
    const TENTRY& start = *frame.entry(first);
    const bool grace = start.IsGraceNote();
    const bool rests_too = gBeamSettings & kBeamsStartWithRests;
    if (grace_group) *grace_group = grace;
    if (!(start.visibility & kShowsEntry) || !(start.drawFlags & kDrawsBeams) ||
        (start.is_rest() && !rests_too) || start.duration >= kQuarterNote)
        return first;

    int16_t last = first;
    bool has_notes = start.is_note() && !grace;
    for (int16_t i = frame.NextEntryVoice(first); const TENTRY* entry = frame.entry(i);
         i = frame.NextEntryVoice(i)) {
        if (entry->duration >= kQuarterNote || (entry->flags & kBeamStart) ||
            (grace && !entry->IsGraceNote()))
            break;
        has_notes |= entry->is_note() && !entry->IsGraceNote();
        last = i;
    }
    if (rests_too && !grace && !has_notes) return first;

    const auto cant_end = [&](const TENTRY& entry) {
        return (entry.is_rest() && !rests_too) || (entry.IsGraceNote() && !grace) ||
               !(entry.visibility & kShowsEntry);
    };
    while (last > first && cant_end(*frame.entry(last))) last = frame.PrevEntryVoice(last);
    return last < first ? first : last;
}

int16_t STGRAF::bemdec(int16_t first, const EntryPass& pass) {
    bool grace_group = false;
    const int16_t last = group_entries(frame(), first, &grace_group);
    {
        EOBJDATA object;
        object.StartOrvenaObject(kObjectBeamedGroup);
        const SAVEFONT font;
        const ESCALING scaling;
        const TENTRY& start = *frame().entry(first);
        if (start.flags & kHasNoteAlterations)
            GState::CurGState.SetFontScalingRelative_Float(LoadEntrySize(start.entnum));
        SetStrokeExtra(frame(), first, last, pass.key);
        if (grace_group)
            grace(first, last, pass);
        else if (first == last)
            edraw(first, true, pass);
        else
            beam(first, last, false, pass);
        object.EndOrvenaObject();
    }
    return frame().NextEntryVoice(last);
}

void STGRAF::cbemdec(int16_t entry, const EntryPass& pass) {
    const TENTRY* next = frame().entry(int16_t(entry + 1));
    if (!next || !next->IsVoice2()) return;
    const ESCALING scaling(GState::CurGState.document_scaling);
    for (int16_t i = int16_t(entry + 1); frame().entry(i) && frame().entry(i)->IsVoice2();) {
        const int16_t after = bemdec(i, pass);
        if (after <= i) break;
        i = after;
    }
}
