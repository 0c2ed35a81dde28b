#include <algorithm>

#include "engine/engraving/notes/accidental_columns.h"
#include "engine/engraving/notes/note_colors.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"

// All entries that start together on a staff share their columns; each draws its own accidentals in them.

namespace {

bool is_shown(const TENTRY& entry) { return entry.visibility & (kShowsEntry | kShownShaded); }

// Whether the accidentals of the other entry stand in the same columns.
bool goes_with(const TENTRY& entry, const TENTRY& other) {
    if (&entry == &other) return true;
    return other.is_note() && other.elldur == entry.elldur && !other.IsGraceNote() && !entry.IsGraceNote() &&
           is_shown(other);
}

// The notes of layers that are drawn later have no places yet.
const TENTRY& placed(const TENTRY& entry, const EKeySig& key, TENTRY& copy) {
    if (entry.noteInfo.size() == size_t(entry.numNotes)) return entry;
    copy = entry;
    set_STROKES(copy, key);
    UpdateNoteStemInfo(copy);
    return copy;
}

struct Stack {
    OVPU left;  // edge of the notes
    std::vector<AcciPosInfo> accidentals;
};

void add(Stack& stack, const TENTRY& entry, const EKeySig& key, bool ignores_offsets) {
    const FETCH_TCD_PARAMS params(key, entry);
    for (int16_t i = 0; i < entry.numNotes; ++i) {
        const ENOTE& note = entry.notes[i];
        if (!note.has(kAccidentalShown)) continue;
        AcciPosInfo item{&entry, i, fetch_tcd(note, params), entry.staffBase + entry.noteOffsets[i]};
        if (!ignores_offsets && entry.flags & kHasNoteAlterations) {
            const ACCIALTER moved(entry.entnum, int16_t(note.id()));
            item.manual = moved.horzOffset || moved.vertOffset;
        }
        // Voices that meet on a pitch show its accidental once.
        const int16_t amount = key.GetAccidentalCount(note, params);
        const bool twice = std::ranges::any_of(stack.accidentals, [&](const AcciPosInfo& other) {
            return other.entry != &entry && other.y == item.y && !other.manual && !item.manual &&
                   key.GetAccidentalCount(other.entry->notes[other.note],
                                          FETCH_TCD_PARAMS(key, *other.entry)) == amount;
        });
        if (!twice) stack.accidentals.push_back(item);
    }
}

Stack gather(const STGRAF& staff, const TENTRY& entry, OVPU notes_left, const EKeySig& key) {
    Stack stack{notes_left, {}};
    const bool ignores_offsets = entry.visibility & kIgnoresAccidentalAlterations;
    if (!UseNewAcciPositioning) {
        add(stack, entry, key, ignores_offsets);
        return stack;
    }
    for (const TGRAF& frame : staff.frames)
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const TENTRY& other = *frame.entry(i);
            if (!goes_with(entry, other)) continue;
            if (&other != &entry) {
                TENTRY copy;
                stack.left = std::min(stack.left, placed(other, key, copy).notesLeft);
            }
            add(stack, other, key, ignores_offsets);
        }
    return stack;
}

// Draws the accidentals of one entry, and measures those of the others.
class AccidentalPainter {
public:
    AccidentalPainter(const TENTRY& drawn, const EKeySig& key)
        : drawn_(drawn),
          key_(key),
          ignores_offsets_(drawn.visibility & kIgnoresAccidentalAlterations),
          font_scaling_(GState::CurGState.font_scaling) {}

    // Leftwards from the right edge of its column; answers its left end.
    OVPU in_column(const AcciPosInfo& item, OVPU right, EBOUNDRECT* bounds) {
        begin(item);
        sign_.leftwards = true;
        sign_.offset = OVPU(altered_.horzOffset);
        return draw(item, right, item.y + OVPU(altered_.vertOffset), bounds);
    }
    // As old documents have those that were moved by hand: from the notehead. Their height counts twice.
    void by_note(const AcciPosInfo& item) {
        begin(item);
        const NOTEINFO& info = drawn_.noteInfo[size_t(item.note)];
        const OVPU x = OVPU(info.x) + OVPU(info.noteAlter.horzOffset) + OVPU(altered_.horzOffset);
        draw(item, x, item.y + 2 * OVPU(altered_.vertOffset), nullptr);
    }

private:
    void begin(const AcciPosInfo& item) {
        const ENOTE& note = item.entry->notes[item.note];
        altered_ = ACCIALTER();
        if (item.entry->flags & kHasNoteAlterations)
            altered_.LoadAcciAlter(item.entry->entnum, int16_t(note.id()));
        if (ignores_offsets_) altered_.horzOffset = altered_.vertOffset = 0;
        sign_ = AccidentalSign();
        sign_.amount = key_.GetAccidentalCount(note, FETCH_TCD_PARAMS(key_, *item.entry));
        sign_.parentheses = note.has(kAccidentalForced);
        sign_.alteration = &altered_;
    }

    OVPU draw(const AcciPosInfo& item, OVPU x, OVPU y, EBOUNDRECT* bounds) {
        const bool own = item.entry == &drawn_;
        const ENOTE& note = item.entry->notes[item.note];
        const OVPU origin = GState::CurGState.music_left;
        const ESCALING scaling;
        const SAVEFONT font;
        const int note_size = own ? drawn_.noteInfo[size_t(item.note)].size : 100;
        if (altered_.size && (note_size != 100 || altered_.size != 100)) {
            GState::CurGState.SetFontScaling_Float(
                font_scaling_ * float(note_size) / 100 * float(altered_.size) / 100, false);
            setfont(kFontAccidentals);
        }
        if (!own) return DrawAccidental(sign_, x + origin, y, key_, kMeasureSign) - origin;

        EOBJDATA object;
        object.StartOrvenaObject(kObjectAccidental);
        const NoteColor color(drawn_, item.note);
        const OVPU end =
            DrawAccidental(sign_, x + origin, y, key_, SignMode(!note.has(kNoteMeasuredOnly))) - origin;
        object.EndOrvenaObject();
        if (bounds) bounds[item.note] = object.GetBoundRect();
        if (gPartListener)
            gPartListener->accidental({drawn_, note, drawn_.noteInfo[size_t(item.note)], x + sign_.offset, y,
                                       !sign_.leftwards,
                                       sign_.leftwards ? end - drawn_.hpos : OVPU(altered_.horzOffset),
                                       sign_.leftwards ? OVPU() : OVPU(altered_.vertOffset), sign_.character,
                                       sign_.ordinaryCharacter});
        return end;
    }

    const TENTRY& drawn_;
    const EKeySig& key_;
    const bool ignores_offsets_;
    const float font_scaling_;
    ACCIALTER altered_;
    AccidentalSign sign_;
};

}  // namespace

void STGRAF::doAccidentals(int16_t index, OVPU notes_left, OVPU, EBOUNDRECT* accidentals,
                           const EKeySig& key) const {
    const TENTRY& entry = *frame().entry(index);
    if (std::none_of(entry.notes, entry.notes + entry.numNotes,
                     [](const ENOTE& note) { return note.has(kAccidentalShown); }))
        return;

    Stack stack = gather(*this, entry, notes_left, key);
    const OVPU space = to_ovpu(ScaledWithFonts(entry.lineSpacing));
    AssignColumns(stack.accidentals, {.clearance = space / 2 * uOVERLAP,
                                      .octave = UseNewAcciPositioning ? key.scaleTones : 0,
                                      .skipsManual = !UseNewAcciPositioning});

    const SAVEFONT font;
    setfont(kFontAccidentals);
    AccidentalPainter painter(entry, key);
    OVPU right = stack.left, left = stack.left;
    int16_t column = -1;
    for (const AcciPosInfo& item : stack.accidentals) {
        if (item.column < 0) {
            painter.by_note(item);
            continue;
        }
        if (item.column > column) {
            right = left - (item.column == 0 ? DefAcciNoteSpace : DefAcciAcciSpace);
            column = item.column;
        }
        left = std::min(left, painter.in_column(item, right, accidentals));
    }
}
