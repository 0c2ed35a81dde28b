#include "engine/layout/cell_pieces.h"

#include <algorithm>
#include <cmath>

#include "engine/engraving/measuring.h"
#include "engine/engraving/placing.h"
#include "engine/engraving/signs.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/bounds.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/records/clef_chart.h"
#include "engine/records/layout_options.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/cells.h"
#include "engine/score/key.h"
#include "engine/score/lyrics.h"
#include "engine/score/measure.h"
#include "engine/score/percussion.h"
#include "engine/score/staff.h"
#include "engine/score/time_signature.h"
#include "engine/store/lyric_assignments.h"
#include "engine/store/option_variables.h"
#include "engine/store/others.h"
#include "engine/text/syllables.h"

namespace layout {
namespace {

constexpr int16_t kBeamFarAway = 4000;  // where the stem of a beamed note ends, for all that it meets
constexpr OVPU kClefBeforeBarline = 6;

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
    return OVPU(GetSyllableWidth(end.hyphen ? " - " : " ", style.font));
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
            const bool centred =
                frame.CountEntries() == 1 && entry.is_rest() && entry.actdur >= own_duration_;
            if (!centred) main_entry(i, time, beamed[size_t(i)]);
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
    void add(const Piece& piece) { out_.pieces.push_back(piece); }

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
        if (shown && !IsEmpty(drawn.entry)) {
            Piece head = piece(time, note_bounds(entry, drawn), shift, gap);
            head.isHead = entry.is_note();
            for (int note = 0; note < entry.numNotes; ++note) {
                head.tieStarts |= entry.notes[note].has(kTieStart);
                head.tieEnds |= entry.notes[note].has(kTieEnd);
            }
            if (beamed && entry.is_note() && entry.IsUpstem()) head.top = kBeamFarAway;
            if (beamed && entry.is_note() && !entry.IsUpstem()) head.bottom = -kBeamFarAway;
            add(head);
            if (has(kSpaceNotes) && !IsEmpty(drawn.dots)) add(piece(time, drawn.dots, shift, gap));
            if (has(kSpaceAccidentals) && !IsEmpty(drawn.accidentals))
                add(piece(time, drawn.accidentals, shift, gap));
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

// Left of all that its staff shows at that time.
void add_clef(CellPieces& cell, ODU time, int16_t clef, int16_t percent, OVPU distance, OVPU gap) {
    OVPU right;
    for (const Piece& piece : cell.pieces)
        if (piece.track == kMusicTrack && piece.time == time) right = std::min(right, OVPU(piece.left));
    right -= distance;
    Piece sign;
    sign.isClef = true;
    sign.time = time;
    sign.right = saturated<int16_t>(right.value);
    sign.left = saturated<int16_t>((right - GetClefChangeWidth(clef, percent)).value);
    sign.bottom = -kBeamFarAway, sign.top = kBeamFarAway;
    sign.gap = saturated<int16_t>(gap.value);
    cell.pieces.push_back(sign);
}

// The clef that the next measure begins with stands before the barline.
void add_next_clef(CellPieces& cell, int16_t staff, int16_t measure, const STAFFSPEC& definition,
                   const GFHOLD& here, OVPU gap) {
    GFHOLD next;
    if (!next.LoadGFHOLD(staff, int16_t(measure + 1))) return;
    if (!((next.flags | here.flags) & (kCellHasClefList | kCellClefMode1 | kCellClefMode2)) &&
        next.clef == here.clef)
        return;
    ClefLook look;
    const int16_t now = GetTransposedClef(staff, measure, kMeasureEnd, nullptr, &definition, nullptr, &here);
    const int16_t clef =
        GetTransposedClef(staff, int16_t(measure + 1), 0, nullptr, &definition, &look, &next);
    if (!look.hidden && (clef != now || look.mode != kClefWhenChanged))
        add_clef(cell, kMeasureEnd, clef, look.percent, kClefBeforeBarline, gap);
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

    const StPercussion percussion(definition);
    const MSPEC record(measure);
    const EKeySig key(staff, measure, &definition);
    const EKeySig shown(GetKeySig(staff, measure, true, nullptr, &record, &definition));
    const TIMESIG metre(staff, measure, &record, &definition);
    STGRAF frames(staff, 0, measure);
    const uint16_t used = frames.PrepTgrafsForDrawing(stored, definitions, key, metre, {.allLayers = true});

    const MeasuringScope measuring;
    ORVENASTATE state;
    state.staff = staff, state.measure = measure;
    const EntryPass pass{state, metre, shown, pass_flags(options)};
    CellMeasurer measurer(frames, pass, duration, options, cell);
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (!(used & 1 << layer)) continue;
        frames.layer = state.layer = layer;
        measurer.layer();
    }

    if (!(options.switches & kSpaceClefs) || definition.has(kStaffHidesClefs)) return cell;
    const OVPU gap(options.minDistance);
    if (stored.flags & kCellHasClefList) {
        CLEFENUM change;
        for (int16_t i = 1; stored.GetMidMeasureClef(i, &change); ++i) {
            const ODU time(change.position);
            cell.clefs.push_back(time);
            if (!(change.flags & kClefChangeHidden))
                add_clef(cell, time, change.clef, change.percent, -uEMCPOSADD, gap);
        }
    }
    add_next_clef(cell, staff, measure, definition, stored, gap);
    return cell;
}

}  // namespace layout
