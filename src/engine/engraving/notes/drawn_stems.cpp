#include "engine/engraving/notes/stems.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/progress.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/tags.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/entries/entry.h"
#include "engine/score/entries/note_details.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

namespace {

bool is_beamed(STEMTYPE type) { return type != kPlainStem && type != kFlaggedStem; }

// One of the stems of an entry.
struct Stem {
    bool up = false;  // belongs to the beam above
    OFIX x;           // from the start of the measure's music
    EFLOAT start;
    bool rises = false;  // from its note
};

void move_start(Stem& stem, const TENTRY& entry) {
    if (!(entry.drawFlags & kFixedStemStarts)) return;
    const OFIX offset = stem.rises ? entry.stemStartOffsetUp : entry.stemStartOffsetDown;
    stem.start = entry.drawFlags & kStemsFromStaff
                     ? EFLOAT((stem.rises ? entry.staffTop : entry.staffBottom) + offset)
                     : EFLOAT(stem.start + EFLOAT(offset));
}

// A shape in the place of the line; false when there is none that can be drawn.
bool draw_shape(const TENTRY& entry, const Stem& stem, int16_t tag) {
    CustomStem custom;
    if (!LoadEntryDetail(tag, entry.entnum, 0, &custom)) return false;
    EGraphicsPath shape;
    if (!shape.LoadShape(int16_t(custom.shape))) return false;
    shape.ProcessPath(to_ovpu(stem.x) + GState::CurGState.music_left + OVPU(custom.horzOffset),
                      OVPU(float(stem.start)) + OVPU(custom.vertOffset), true);
    return true;
}

EBOUNDRECT draw(Stem stem, const TENTRY& entry, StemEnd end, OFIX thickness) {
    move_start(stem, entry);
    EOBJDATA object;
    object.StartOrvenaObject(kObjectStem);
    int16_t tag = 0;  // of the record that changed its start
    bool has_shape = false;
    if (entry.flags & kHasBeamAlterations) {
        const int16_t custom = stem.rises ? kCustomUpStemTag : kCustomDownStemTag;
        StemAdjustment moved;
        if ((has_shape = draw_shape(entry, stem, custom))) {
            tag = custom;
        } else if ((DrawFlags & kApplyStemAlterations) &&
                   LoadEntryDetail(kStemTag, entry.entnum, 0, &moved)) {
            tag = kStemTag;
            stem.start = stem.start + float(stem.rises ? moved.upStart : moved.downStart);
        }
    }
    if (gPartListener)
        gPartListener->stem_start({entry.entnum, stem.x, to_ofix(stem.start), tag, stem.rises});
    if (!has_shape) {
        const float lift = EFLOAT(ScaledWithFonts(DefStemLift));
        const float beam = is_beamed(end.type) ? float(EFLOAT(thickness)) : 0;
        draw_stem_line(stem.x, stem.start + (stem.rises ? lift : -lift), end.y - beam / 2,
                       stem_side(entry, stem.up));
        // to the outer edge of the beam
        const OFIX x = stem.x + OFIX(GState::CurGState.music_left);
        const float edge = end.y - (stem.up ? 0 : beam);
        UpdateOrvenaObject(edge, x, edge, x);
    }
    object.EndOrvenaObject();
    return object.GetBoundRect();
}

// Hangs from a beam, and isn't as long as the rest is away.
DrawnStems draw_rest_stem(const TENTRY& entry, StemEnd up, StemEnd down, OFIX thickness) {
    DrawnStems drawn;
    drawn.up = entry.IsUpstem();
    const StemEnd& end = drawn.up ? up : down;
    const OFIX length = (drawn.up ? thickness : OFIX()) + ScaledWithFonts(uHalfStemLength) +
                        std::max(CountFlags(entry.duration) - 1, 0) * ScaledWithFonts(uBEAMSEPAR);
    if (!is_beamed(end.type) || length == 0) return drawn;
    EOBJDATA object;
    object.StartOrvenaObject(kObjectStem);
    const float start = drawn.up ? end.y - EFLOAT(length) : end.y + EFLOAT(length);
    draw_stem_line(stem_place(entry, drawn.up), start, end.y - EFLOAT(thickness) / 2,
                   stem_side(entry, drawn.up));
    object.EndOrvenaObject();
    drawn.first = object.GetBoundRect();
    return drawn;
}

// What the heads of rhythmic notation leave free.
OVPU rhythm_lift(const TENTRY& entry) {
    if (entry.noteheadMode != kRhythmicNotes || entry.duration >= kWholeNote) return 0;
    return entry.duration >= 2 * kQuarterNote ? HALFSLASHSTEMLIFT : QUARTSLASHSTEMLIFT;
}

// From the note at the far end of the chord, so that the line joins all heads.
Stem stem_of(const TENTRY& entry, bool up) {
    const bool reversed = entry.flags & (up ? kReverseUpStem : kReverseDownStem);
    const bool near = reversed || (entry.drawFlags & kFixedStemStarts);
    const bool highest = up == near;
    const bool split = entry.flags & kSplitStem;
    int16_t note = 0;
    const OVPU y = !split    ? (highest ? HighNote(entry, &note) : LowNote(entry, &note))
                   : up      ? (highest ? HighUpstem(entry, &note) : LowUpstem(entry, &note))
                   : highest ? HighDownstem(entry, &note)
                             : LowDownstem(entry, &note);
    Stem stem{up, stem_place(entry, up), y, up != reversed};
    if (doSTEMCONNECT && size_t(note) < entry.noteInfo.size()) {
        const NOTEINFO& info = entry.noteInfo[size_t(note)];
        stem.start = stem.start + EFLOAT(OFIX(stem.rises ? info.upStemVert : info.downStemVert));
    }
    stem.start = stem.start + float(up ? -rhythm_lift(entry) : rhythm_lift(entry));
    return stem;
}

}  // namespace

void draw_stem_line(OFIX x, EFLOAT from, EFLOAT to, EPEN_VMODE side) {
    const SAVEPEN pen;
    GetGraphicsContext().CreateOrvenaPen(kPenWithFont, EFLOAT(DefStemWidth));
    GetGraphicsContext().EGC_Stem(x + OFIX(GState::CurGState.music_left), from, to, side);
}

DrawnStems substem(const TENTRY& entry, const ORVENASTATE& state, StemEnd up, StemEnd down, OFIX thickness) {
    DrawnStems drawn;
    drawn.up = entry.IsUpstem();
    if (!(entry.drawFlags & kDrawsStems) || (uSTEMLENGTH == 0 && uSTEM2 == 0) ||
        entry.noteheadMode == kSlashes)
        return drawn;
    tell_progress(kStageStems, state);
    if (entry.is_rest()) return draw_rest_stem(entry, up, down, thickness);

    const bool both = entry.flags & (kSplitStem | kDoubleStem);
    EBOUNDRECT upper, lower;
    if (both || drawn.up) upper = draw(stem_of(entry, true), entry, up, thickness);
    if (both || !drawn.up) lower = draw(stem_of(entry, false), entry, down, thickness);
    drawn.first = drawn.up ? upper : lower;
    drawn.second = drawn.up ? lower : upper;
    return drawn;
}
