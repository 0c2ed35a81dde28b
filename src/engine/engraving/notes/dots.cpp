#include "engine/engraving/notes/dots.h"

#include <algorithm>

#include "engine/engraving/notes/meeting_voices.h"
#include "engine/engraving/notes/note_colors.h"
#include "engine/engraving/notes/stems.h"
#include "engine/engraving/part_listener.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/records/tags.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

namespace {

bool in_space(const TENTRY& entry, int note) {
    return entry.GetStaffLocation(int16_t(note)) > kOnOutsideLine;
}

// Heights of the dots, each in a space of its own: a note in a space keeps it, one on a line goes to the
// space beside it that is free.
void place_dots(const TENTRY& entry, OVPU* heights) {
    const OVPU space = to_ovpu(entry.lineSpacing), half = space / 2;
    const bool downwards = doDotDownAdjust && !entry.IsUpstem() && entry.flags & (kStemFrozen | kVoice2);
    const OVPU lift = entry.noteheadMode == kRhythmicNotes ? half
                      : entry.noteheadMode == kSlashes     ? space + half
                      : downwards                          ? -half
                                                           : half;
    const auto height = [&](int note) { return entry.staffBase + entry.noteOffsets[note]; };
    for (int note = entry.numNotes; note-- > 0;) {
        const OVPU y = height(note);
        const OVPU* above = note + 1 < entry.numNotes ? &heights[note + 1] : nullptr;
        if (in_space(entry, note)) {
            heights[note] = above && *above == y ? y - space : y;
            continue;
        }
        heights[note] = y + lift;
        if (entry.noteheadMode == kTablature) continue;
        const bool taken_below = note > 0 && in_space(entry, note - 1) && height(note - 1) == y - half;
        const auto taken_above = [&](OVPU place) { return above && *above <= place; };
        if (taken_above(heights[note]))
            heights[note] = y - half;
        else if (lift < 0 && taken_below && !taken_above(y + half))
            heights[note] = y + half;
    }
}

}  // namespace

int16_t DOTOFFSET::LoadDotOffset(int32_t entry, int16_t note) {
    return LoadNoteDetail(kDotOffsetTag, entry, note, this);
}

OVPU DrawDotRow(const TENTRY& entry, int16_t note, OVPU first, OVPU y) {
    DOTOFFSET moved;
    if (!(entry.flags & kHasDotOrTieAlterations) || moved.LoadDotOffset(entry.entnum, note) < 0)
        moved = {note, 0, 0, int16_t(uDOTOFFSET)};
    EGraphicsContext& context = GetGraphicsContext();
    const OVPU origin = GState::CurGState.music_left;
    OVPU x = first + OVPU(moved.horzOffset);
    y += OVPU(moved.vertOffset);
    for (int dots = CountDots(entry.duration); dots > 0; --dots)
        x = context.EGC_CharOVPU(MusicSymbols[kSymbolDot], x + origin, y) - origin + OVPU(moved.spacing);
    if (gPartListener) gPartListener->dots({entry, note, first + OVPU(moved.horzOffset), x, y});
    return x;
}

void DrawDots(const STGRAF& staff, const TENTRY& entry, bool single, OVPU notehead_width,
              ENTRYBOUNDRECTS& drawn) {
    if (!CountDots(entry.duration)) return;
    const SAVEFONT font;
    EGraphicsContext& context = GetGraphicsContext();
    OVPU first = std::max(entry.notesRight, RightOfMeetingVoices(staff, entry)) + uDotFirstOffset;
    const bool flagged = single && entry.IsUpstem() && entry.duration < kQuarterNote &&
                         entry.drawFlags & kDrawsStems && !custom_stem(entry.entnum, entry.flags, true);
    if (flagged) {
        context.font.SetFont(kFontFlags);
        first = std::max(first,
                         entry.hpos + notehead_width + context.EGC_CharWidthOVPU(FLGUP) + uDotUpFlagOffset);
    }
    context.font.SetFont(kFontDots);

    OVPU heights[kMostNotes];
    place_dots(entry, heights);
    EOBJDATA all;
    all.StartOrvenaObject(kObjectDots);
    for (int16_t note = entry.numNotes; note-- > 0;) {
        EOBJDATA own;
        own.StartOrvenaObject(kObjectNoteDots);
        const NoteColor color(entry, note);
        DrawDotRow(entry, int16_t(entry.notes[note].id()), first, heights[note] + uDotLift);
        own.EndOrvenaObject();
        drawn.dot[note] = own.GetBoundRect();
    }
    all.EndOrvenaObject();
    drawn.dots = all.GetBoundRect();
}
