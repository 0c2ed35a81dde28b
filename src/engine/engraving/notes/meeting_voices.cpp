#include "engine/engraving/notes/meeting_voices.h"

#include <algorithm>
#include <vector>

#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/notes/stems.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/score/entries/durations.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr OVPU kGap = 2;  // between heads whose stems stand on their outer sides

bool can_meet(const TENTRY& entry) {
    return ShowsPitches(entry, kShowsEntry | kShownShaded) && !entry.IsGraceNote();
}

OVPU head_width(const TENTRY& entry) {
    const SAVEFONT font;
    GetGraphicsContext().font.SetFont(NoteheadFont(entry));
    return GetGraphicsContext().EGC_CharWidthOVPU(GetNoteheadChar(entry));
}

OVPU head_height(const TENTRY& entry, int note) { return entry.staffBase + entry.noteOffsets[note]; }

// Filled heads, and each longer kind.
int head_kind(const TENTRY& entry) {
    return (entry.duration >= 2048) + (entry.duration >= kWholeNote) + (entry.duration >= 2 * kWholeNote);
}

// How the notes of two entries lie to each other.
struct Meeting {
    bool seconds = false, unisons = false;
    bool sameNotes = true;  // no unison of different accidentals
};
Meeting meet(const TENTRY& a, const TENTRY& b, OVPU second) {
    Meeting found;
    for (int i = 0; i < a.numNotes; ++i)
        for (int j = 0; j < b.numNotes; ++j) {
            const OVPU apart =
                std::max(head_height(a, i) - head_height(b, j), head_height(b, j) - head_height(a, i));
            found.unisons |= apart == 0;
            found.sameNotes &= apart != 0 || a.notes[i].tcd == b.notes[j].tcd;
            found.seconds |= apart > 0 && apart <= second;
        }
    return found;
}

OVPU stem_width() { return to_ovpu(ScaledWithFonts(DefStemWidth)); }

// From the entry's place; seconds stand on the other side of the stem.
OVPU head_place(const TENTRY& entry, int note, OVPU width) {
    const bool up = entry.IsUpstem();
    if (!entry.notes[note].has(up ? kRightOfUpStem : kLeftOfDownStem)) return {};
    const OVPU beside = width - (entry.duration < kWholeNote ? stem_width() : OVPU());
    return up ? beside : -beside;
}

// How far its heads reach to the right.
OVPU heads_end(const TENTRY& entry) {
    const OVPU width = head_width(entry);
    OVPU end = width;
    for (int note = 0; note < entry.numNotes; ++note)
        end = std::max(end, head_place(entry, note, width) + width);
    return end;
}

// How far behind one entry the other has to stand, so that no head of it lies on one of the first.
OVPU room_beside(const TENTRY& still, const TENTRY& moved, OVPU second) {
    const OVPU width = head_width(still), other_width = head_width(moved);
    OVPU room = width;
    for (int i = 0; i < still.numNotes; ++i)
        for (int j = 0; j < moved.numNotes; ++j) {
            const OVPU above = head_height(still, i) - head_height(moved, j);
            if (above <= second && above >= -second)
                room =
                    std::max(room, head_place(still, i, width) + width - head_place(moved, j, other_width));
        }
    return room;
}

void move(TENTRY& entry, OVPU by) { entry.hpos = OVPU(saturated<int16_t>((entry.hpos + by).value)); }

void part(TENTRY& first, TENTRY& other) {
    const OVPU second = to_ovpu(first.lineSpacing) / 2;
    const Meeting close = meet(first, other, second);
    const bool first_up = calcstem(first), other_up = calcstem(other);
    const bool alike = head_kind(first) == head_kind(other) && first.duration < kWholeNote &&
                       CountDots(first.duration) == CountDots(other.duration) && close.sameNotes;
    if (first_up == other_up) {
        if (close.seconds || (close.unisons && !alike)) move(other, room_beside(first, other, second) + kGap);
        return;
    }

    TENTRY& up = first_up ? first : other;
    TENTRY& down = first_up ? other : first;
    const OVPU lowest = head_height(up, 0), highest = head_height(down, down.numNotes - 1);
    if (lowest > highest + second || (lowest == highest && alike)) return;
    // A dot belongs to the head before it.
    const bool up_dotted = lowest == highest && CountDots(up.duration) > CountDots(down.duration);
    if (lowest < highest || up_dotted) {
        move(up, room_beside(down, up, second) + kGap);
        return;
    }
    const bool stemless = up.duration >= kWholeNote || down.duration >= kWholeNote;
    move(down, room_beside(up, down, second) - (stemless ? OVPU() : stem_width()));
}

}  // namespace

bool ShowsPitches(const TENTRY& entry, uint16_t shown) {
    const bool by_pitch = entry.noteheadMode == kOrdinaryNotes || entry.noteheadMode == kShapeNotes;
    return entry.is_valid() && entry.is_note() && entry.numNotes && entry.visibility & shown && by_pitch;
}

void PartMeetingVoices(STGRAF& staff) {
    std::vector<TENTRY*> entries;
    for (TGRAF& frame : staff.frames)
        for (int16_t i = 0; i < frame.CountEntries(); ++i)
            if (can_meet(*frame.entry(i))) entries.push_back(frame.entry(i));
    std::ranges::stable_sort(entries, {}, &TENTRY::elldur);
    for (size_t i = 0; i < entries.size(); ++i)
        for (size_t j = i + 1; j < entries.size() && entries[j]->elldur == entries[i]->elldur; ++j)
            if (entries[j]->hpos == entries[i]->hpos) part(*entries[i], *entries[j]);
}

OVPU RightOfMeetingVoices(const STGRAF& staff, const TENTRY& entry) {
    OVPU right = OVPU::min();
    if (!can_meet(entry)) return right;
    const OVPU space = to_ovpu(entry.lineSpacing);
    for (const TGRAF& frame : staff.frames)
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const TENTRY& other = *frame.entry(i);
            if (&other == &entry || other.elldur != entry.elldur || !can_meet(other)) continue;
            if (other.hpos > entry.hpos &&
                head_height(other, 0) <= head_height(entry, entry.numNotes - 1) + space &&
                head_height(other, other.numNotes - 1) >= head_height(entry, 0) - space)
                right = std::max(right, other.hpos + heads_end(other));
        }
    return right;
}
