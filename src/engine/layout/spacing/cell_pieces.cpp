#include "engine/layout/spacing/cell_pieces.h"

#include <algorithm>
#include <cmath>

#include "engine/engraving/measuring.h"
#include "engine/engraving/placing.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/staff_frames.h"
#include "engine/engraving/ties/tie_ends.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/passes/clef_changes.h"
#include "engine/layout/passes/repeat_bars.h"
#include "engine/records/layout_options.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/staves/staff.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/lyric_assignments.h"
#include "engine/store/tables/others.h"
#include "engine/text/syllables.h"

namespace layout {
namespace {

constexpr int16_t kFarAway = 4000;  // where the stems of beamed notes end, for all that they can meet

int16_t floor_ovpu(OFIX v) { return saturated<int16_t>(v.value >> 6); }
int16_t ceil_ovpu(OFIX v) { return saturated<int16_t>((int64_t(v.value) + 63) >> 6); }

// What the options ask of the pass that measures.
uint16_t pass_flags(const LAYOUT_OPTIONS& options) {
    uint16_t flags = 0;
    if (options.switches & kSpaceLyrics) flags |= kPassLyrics;
    if (options.switches & kSpaceChords) flags |= kPassChords | kPassFretboards;
    if (options.switches & kSpaceArticulations) flags |= kPassArticulations;
    return flags;
}

// The room between a syllable and the next one: a blank, or a hyphen between two.
OVPU room_behind(int32_t entry, int16_t index) {
    LYRICS lyric;
    if (!lyric.GetLyricAssignment(entry, index)) return 0;
    const auto text =
        LockSyllable(lyric_text_kind(lyric.tag), uint16_t(lyric.data.lyric_number()), lyric.data.syllable);
    if (!text) return 0;
    TEXTSTYLE style = text->style;
    SyllableEnd end;
    NextSyllable(text->syllable, style, &end);
    ACTIVEFONT font;
    font.SetFont(text->style.font);
    return OVPU(font.CharWidth(' ') + (end.hyphen ? font.CharWidth('-') + font.CharWidth(' ') : 0));
}

// Any measure may come to begin a line, where the second half of a tie has to fit in before its note.
OVPU lead_for_tie(const TENTRY& entry, const ENTRYBOUNDRECTS& drawn) {
    constexpr OVPU kShortestHalf = kStaffSpace * 3 / 2;
    const bool alone = entry.numNotes == 1, behind_sign = alone && !IsEmpty(drawn.accidentals);
    const bool by_stem = entry.flags & (kStemFrozen | kVoice2 | kLaunchesVoice2);
    const OVPU head = to_ovpu(drawn.notes.right - drawn.notes.left);
    OVPU end = to_ovpu(behind_sign ? drawn.accidentals.left : drawn.notes.left);
    if (alone && !behind_sign && !by_stem && gTieOptions.useOuterPlacement)
        end += head / 2 + OVPU(gTieOptions.connectStyles[kOuterTieEndOver].x);
    else
        end += OVPU(gTieOptions.connectStyles[kTieEndOver].x) - OVPU(GetGraphicsContext().GetStroke() / 4);
    const OVPU start(gTieOptions.sysBreakLeftAdjust - DefMusSepar.frontTie - DefMusSepar.frontMusic);
    return start + kShortestHalf - end;
}

class CellMeasurer {
public:
    CellMeasurer(STGRAF& staff, const EntryPass& pass, ODU duration, const LAYOUT_OPTIONS& options,
                 CellPieces& out)
        : staff_(staff),
          pass_(pass),
          duration_(duration),
          own_duration_(pass.metre.CalcTotalDuration()),
          options_(options),
          out_(out) {}

    void layer() {
        LTGRAF& frame = staff_.frame();
        const std::vector<bool> beamed = FindBeamedEntries(frame);
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const TENTRY& entry = *frame.entry(i);
            if (entry.IsGraceNote()) {
                const int16_t first = i;
                for (; frame.entry(i) && frame.entry(i)->IsGraceNote(); ++i)
                    out_.hasMovedGraceNotes |= frame.entry(i)->posOffset != 0;
                grace_notes(first, i--, beamed);
                continue;
            }
            out_.hasMovedEntries |= entry.posOffset != 0;
            const ODU time = in_measure(entry.elldur);
            out_.entries.push_back({time, in_measure(entry.actdur)});
            if (!IsMeasureRest(frame, pass_.metre)) main_entry(i, time, beamed[size_t(i)]);
        }
    }

private:
    bool has(SpacingSwitch option) const { return (options_.switches & option) != 0; }
    ODU in_measure(ODU time) const {
        return own_duration_ == duration_ ? time : scaled(time, duration_.value, own_duration_.value);
    }

    Piece piece(ODU time, const EBOUNDRECT& bounds, OVPU shift, OVPU gap, int32_t track = kMusicTrack) const {
        Piece made;
        made.time = time, made.track = track;
        made.left = floor_ovpu(bounds.left + shift), made.right = ceil_ovpu(bounds.right + shift);
        made.bottom = floor_ovpu(bounds.bottom), made.top = ceil_ovpu(bounds.top);
        made.gap = saturated<int16_t>(gap.value);
        return made;
    }
    void add(const Piece& piece, int16_t staff = 0) {
        out_.pieces.push_back(piece);
        out_.pieces.back().staff = staff;
        out_.hasCrossingNotes |= staff != 0;
    }
    // 0 for its own.
    static int16_t staff_of(const TENTRY& entry, const ENOTE& note) {
        CROSSSTAF crossing;
        return note.has(kCrossStaffNote) && crossing.fetch_cross(entry.entnum, int16_t(note.id())) >= 0
                   ? crossing.staff
                   : int16_t(0);
    }

    // Heads, stem and flag.
    EBOUNDRECT note_bounds(const TENTRY& entry, const ENTRYBOUNDRECTS& drawn) const {
        EBOUNDRECT bounds = drawn.entry;
        const OFIX width = to_ofix(GetGraphicsContext().GetStroke());
        if (!has(kSpaceNotes)) {
            bounds.left = 0, bounds.right = width;
        } else if (entry.is_note()) {
            if (!has(kSpaceLedgerLines)) {
                bounds.left = drawn.notes.left;
                if (entry.duration >= kQuarterNote) bounds.right = drawn.notes.right;
            }
            if (!has(kSpaceSeconds)) {
                bounds.left = std::max(bounds.left, std::min(OFIX(entry.hpos), drawn.notes.right));
                if (entry.duration >= kQuarterNote)
                    bounds.right = std::min(bounds.right, OFIX(entry.hpos) + width);
            }
        }
        if (has(kSpaceArticulations))
            for (const EOBJDATA& object : drawn.attached)
                if (object.type() == kObjectArticulation) Union(bounds, object.GetBoundRect());
        return bounds;
    }

    void main_entry(int16_t index, ODU time, bool beamed) {
        TENTRY& entry = *staff_.frame().entry(index);
        if (has(kSpaceHiddenNotes)) entry.visibility |= kShowsEntry;
        const bool shown = entry.visibility & (kShowsEntry | kShownShaded);
        OVPU shift = options_.GetManualMode() == kManualKept ? entry.posOffset : OVPU();
        if (!has(kSpaceUnisons)) shift -= entry.hpos;

        ENTRYBOUNDRECTS drawn;
        Entry_Attached_Table items;
        MeasureEntry(staff_, index, beamed, pass_, drawn, items);
        const OVPU gap(options_.minDistance);
        const auto add_signs = [&](const EBOUNDRECT& dots, const EBOUNDRECT& accidentals, int16_t on) {
            if (has(kSpaceNotes) && !IsEmpty(dots)) add(piece(time, dots, shift, gap), on);
            if (has(kSpaceAccidentals) && !IsEmpty(accidentals))
                add(piece(time, accidentals, shift, gap), on);
        };
        if (!shown || IsEmpty(drawn.entry)) {
            // takes no room
        } else if (doCROSSOVER && entry.flags & kHasCrossStaffNotes) {
            for (int note = 0; note < entry.numNotes; ++note) {
                const int16_t on = staff_of(entry, entry.notes[note]);
                add(piece(time, drawn.noteheads[note], shift, gap), on);
                add_signs(drawn.dot[note], drawn.accidental[note], on);
            }
        } else {
            Piece head = piece(time, note_bounds(entry, drawn), shift, gap);
            head.isHead = entry.is_note();
            if (head.isHead && entry.duration < kWholeNote && entry.drawFlags & kDrawsStems)
                head.stem = entry.IsUpstem() ? 1 : -1;
            for (int note = 0; note < entry.numNotes; ++note) {
                head.tieStarts |= entry.notes[note].has(kTieStart);
                head.tieEnds |= entry.notes[note].has(kTieEnd);
            }
            // The beam moves its rests up or down.
            if (beamed && (entry.is_rest() || entry.IsUpstem())) head.top = kFarAway;
            if (beamed && (entry.is_rest() || !entry.IsUpstem())) head.bottom = -kFarAway;
            if (head.tieEnds && time == 0)
                out_.lead = std::max(out_.lead, lead_for_tie(entry, drawn) - shift);
            add(head);
            add_signs(drawn.dots, drawn.accidentals, 0);
        }
        for (const Chord_Object& chord : items.list<Chord_Object>())
            if (!IsEmpty(chord.bounds)) add(piece(time, chord.bounds, shift, gap, kChordTrack));
        for (const Fretboard_Object& board : items.list<Fretboard_Object>())
            if (!IsEmpty(board.bounds)) add(piece(time, board.bounds, shift, gap, kChordTrack));
        for (const Lyric_Object& lyric : items.list<Lyric_Object>())
            if (!IsEmpty(lyric.bounds))
                add(piece(time, lyric.bounds, shift, room_behind(entry.entnum, lyric.item),
                          lyric.tag << 12 | lyric.lyric));
    }

    // One piece before the entry behind them, or before the barline.
    void grace_notes(int16_t first, int16_t end, const std::vector<bool>& beamed) {
        LTGRAF& frame = staff_.frame();
        const std::vector<OVPU> offsets = GraceOffsets(frame, end, pass_.key);
        EBOUNDRECT all;
        for (int16_t i = first; i < end; ++i) {
            ENTRYBOUNDRECTS drawn;
            Entry_Attached_Table items;
            MeasureEntry(staff_, i, beamed[size_t(i)], pass_.with(0), drawn, items);
            EBOUNDRECT bounds = drawn.notes_and_all;
            if (IsEmpty(bounds)) continue;
            const OFIX shift = offsets[size_t(i - first)] + frame.entry(i)->hpos;
            bounds.left -= shift, bounds.right -= shift;
            Union(all, bounds);
        }
        if (IsEmpty(all)) return;
        const TENTRY* main = frame.entry(end);
        add(piece(main ? in_measure(main->elldur) : kMeasureEnd, all, 0, OVPU(options_.minDistance)));
    }

    STGRAF& staff_;
    const EntryPass& pass_;
    const ODU duration_, own_duration_;
    const LAYOUT_OPTIONS& options_;
    CellPieces& out_;
};

void add_repeat_dots(CellPieces& cell, OVPU room) {
    Piece dots;
    dots.time = kMeasureEnd;
    dots.left = saturated<int16_t>(-room.value);
    dots.bottom = -kFarAway, dots.top = kFarAway;
    cell.pieces.push_back(dots);
}

// Left of all that its staff shows at that time.
void add_clef(CellPieces& cell, const ShownClef& change, ODU duration, OVPU gap) {
    Piece sign;
    sign.isClef = true;
    sign.time = MomentOf(change.time, duration);
    OVPU right;
    for (const Piece& piece : cell.pieces)
        if (piece.track == kMusicTrack && piece.time == sign.time) right = std::min(right, OVPU(piece.left));
    right += uEMCPOSADD;
    sign.right = saturated<int16_t>(right.value);
    sign.left = saturated<int16_t>((right - GetClefChangeWidth(change.clef, change.percent)).value);
    sign.bottom = -kFarAway, sign.top = kFarAway;
    sign.gap = saturated<int16_t>(gap.value);
    cell.pieces.push_back(sign);
}

}  // namespace

CellPieces MeasureCell(int16_t staff, int16_t measure, ODU duration, const LAYOUT_OPTIONS& options) {
    CellPieces cell;
    GFHOLD stored;
    if (!stored.LoadGFHOLD(staff, measure)) return cell;
    STAFFRANGELIST definitions;
    definitions.LoadStaffRangeList(staff, measure);
    const STAFFSPEC& definition = definitions.GetStaffSpec(0);
    if (definition.has(kStaffIsHidden)) return cell;

    const MeasuringScope measuring;
    const StPercussion percussion(definition);
    const MSPEC record(measure);
    const EKeySig key(staff, measure, &definition);
    const EKeySig shown(GetKeySig(staff, measure, true, nullptr, &record, &definition));
    const TIMESIG metre(staff, measure, &record, &definition);
    STGRAF frames(staff, 0, measure);
    const uint16_t used = frames.PrepTgrafsForDrawing(stored, definitions, key, metre, {.allLayers = true});

    ORVENASTATE state;
    state.staff = staff, state.measure = measure;
    const EntryPass pass{state, metre, shown, pass_flags(options)};
    CellMeasurer measurer(frames, pass, duration, options, cell);
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (!(used & 1 << layer)) continue;
        frames.layer = state.layer = layer;
        measurer.layer();
    }

    if (const OVPU dots = GetRoomOfBackwardDots(measure, definition); dots > 0) add_repeat_dots(cell, dots);
    if (!(options.switches & kSpaceClefs)) return cell;
    for (const ShownClef& change : FindClefChanges(staff, measure, definition, stored)) {
        if (change.time != kMeasureEnd) cell.clefs.push_back(change.time);
        add_clef(cell, change, duration, OVPU(options.minDistance));
    }
    return cell;
}

}  // namespace layout
