#include "engine/engraving/notes/rests.h"

#include <algorithm>
#include <vector>

#include "engine/engraving/notes/dots.h"
#include "engine/engraving/notes/meeting_voices.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/notes/stems.h"
#include "engine/engraving/placing.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/score/entries/entry.h"
#include "engine/score/pitch/pitch.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr ODU kLongestRest = 32767, kShortestRest = 32;

// What hangs from its line, and the document's corrections for the characters of flagged rests.
OVPU rest_drop(const TENTRY& entry) {
    const ODU duration = entry.duration;
    if (duration >= 2 * kWholeNote || duration >= 1024) {
        const bool whole = duration >= kWholeNote && duration < 2 * kWholeNote;
        return whole ? to_ovpu(entry.lineSpacing) - kStaffSpace : OVPU();
    }
    return duration >= 512   ? DROP8thREST
           : duration >= 256 ? DROP16thREST
           : duration >= 128 ? DROP32ndREST
           : duration >= 64  ? DROP64thREST
                             : DROP128thREST;
}

// Of whole and half rests: it lies on their staff line, and shows where there is none.
void draw_rest_line(const TENTRY& entry, OVPU y, OVPU right) {
    if (entry.duration < 2048 || entry.duration >= 2 * kWholeNote) return;
    const SAVEPEN pen;
    EGraphicsContext& context = GetGraphicsContext();
    context.CreateOrvenaPen(kPenWithDocument, DefStafflineWidth);
    const OVPU origin = GState::CurGState.music_left;
    if (entry.duration >= kWholeNote) y += kStaffSpace;
    context.EGC_Line(entry.hpos + origin - DefRestLegerFrontLength, y,
                     right + origin + DefRestLegerBackLength, y);
}

uint16_t rest_character(const TENTRY& rest) {
    return rest.duration >= 4 * kWholeNote ? MusicSymbols[kSymbolFourBarRest] : GetNoteheadChar(rest);
}

// Of heights.
struct Extent {
    OVPU bottom, top;
    Extent at(OVPU y) const { return {y + bottom, y + top}; }
};

Extent extent_of(EFONTIDX use, uint16_t character) {
    const ORVENAFONT& font = OrvenaFonts[use];
    const EFRECT ink = GetCharBox(MetricsOf(font), character, float(font.size * kOvpuPerPoint));
    return {OVPU(double(ink.bottom)), OVPU(double(ink.top))};
}

Extent extent_of_accidental(const TENTRY& entry, const ENOTE& note, const EKeySig& key) {
    AccidentalSign sign;
    sign.amount = key.GetAccidentalCount(note, FETCH_TCD_PARAMS(key, entry));
    DrawAccidental(sign, 0, 0, key, kMeasureSign);
    return extent_of(kFontAccidentals, sign.character);
}

// Whether both last at some time.
bool coincide(const TENTRY& a, const TENTRY& b) {
    return a.elldur < b.elldur + b.actdur && b.elldur < a.elldur + a.actdur;
}

// Whether no other layer or voice shows anything meanwhile but the same rest: the two read as one.
bool is_beside_silence(const STGRAF& staff, const TGRAF& frame, const TENTRY& rest) {
    for (const TGRAF& other : staff.frames)
        for (int16_t i = 0; i < other.CountEntries(); ++i) {
            const TENTRY& entry = *other.entry(i);
            if (&other == &frame && entry.IsVoice2() == rest.IsVoice2()) continue;
            const bool same =
                entry.is_rest() && entry.elldur == rest.elldur && entry.duration == rest.duration;
            if (coincide(entry, rest) && !same && !entry.IsGraceNote() && entry.visibility & kShowsEntry)
                return false;
        }
    return true;
}

// Of an unbeamed one.
Extent extent_of_stem(TENTRY note) {
    const bool up = calcstem(note);
    return up ? Extent{HighNote(note), note.upStemEnd} : Extent{note.downStemEnd, LowNote(note)};
}

// What the notes reach over that start with the rest, or in a whole measure.
std::vector<Extent> extents_beside(const STGRAF& staff, const TENTRY& rest, const EKeySig& key,
                                   bool whole_measure) {
    std::vector<Extent> extents;
    const OVPU half = to_ovpu(rest.lineSpacing) / 2;
    for (const TGRAF& frame : staff.frames)
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const TENTRY& other = *frame.entry(i);
            // Rounding sets notes of tuplets 1 ODU apart that belong together.
            const bool together = std::abs((other.elldur - rest.elldur).value) <= 1 && !other.IsGraceNote();
            if (!(together || whole_measure) || !ShowsPitches(other, kShowsEntry)) continue;
            if (!whole_measure && other.duration < kWholeNote) extents.push_back(extent_of_stem(other));
            for (int n = 0; n < other.numNotes; ++n) {
                const OVPU y = other.staffBase + other.noteOffsets[n];
                extents.push_back({y - half, y + half});
                if (other.notes[n].has(kAccidentalShown))
                    extents.push_back(extent_of_accidental(other, other.notes[n], key).at(y));
            }
        }
    return extents;
}

}  // namespace

bool IsFloatingRest(const TENTRY& entry) {
    return entry.is_rest() && (entry.flags & kFloatingRest || entry.visibility & kRestMovesWithBeam);
}

OVPU HeightClearOfNotes(const STGRAF& staff, const TENTRY& rest, const EKeySig& key, OVPU y, bool up,
                        bool whole_measure, int half_spaces) {
    const OVPU space = to_ovpu(rest.lineSpacing);
    const std::vector<Extent> others = extents_beside(staff, rest, key, whole_measure);
    if (others.empty() || space <= 0) return y;
    const Extent ink = extent_of(kFontRests, rest_character(rest)).at(rest_drop(rest));
    const OVPU apart = half_spaces * space / 2;
    const Extent room{ink.bottom - apart, ink.top + apart};
    while (std::ranges::any_of(
        others, [&](Extent other) { return other.top > y + room.bottom && other.bottom < y + room.top; }))
        y += up ? space : -space;
    return y;
}

void MoveRestsOffNotes(STGRAF& staff, const LayerAttributesList& layers, const TIMESIG& metre,
                       const EKeySig& key) {
    for (int layer = 0; layer < kLayers; ++layer) {
        TGRAF& frame = staff.frames[layer];
        const int16_t side = layers[layer].has(kLayerFixesRests) ? layers[layer].restOffset : int16_t(0);
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            TENTRY& rest = *frame.entry(i);
            if (!IsFloatingRest(rest) || rest.IsGraceNote()) continue;
            const bool up = side ? side > 0 : layer % 2 == 0 && !rest.IsVoice2();
            OVPU& height = rest.noteOffsets[0];
            if (rest.visibility & kRestMovesWithBeam && is_beside_silence(staff, frame, rest))
                height -= side * to_ovpu(rest.lineSpacing) / 2;
            const OVPU y = rest.staffBase + height;
            const auto way = [&](bool upwards) {
                return HeightClearOfNotes(staff, rest, key, y, upwards, IsMeasureRest(frame, metre)) - y;
            };
            // A third voice may stand between the others.
            const OVPU move = way(up), other = layer < 2 ? move : way(!up);
            height += std::abs(other.value) < std::abs(move.value) ? other : move;
        }
    }
}

void DrawRest(const TENTRY& entry, OVPU y) {
    const SAVEFONT font;
    const SAVECOLOR color;
    if (entry.GetRestSelected() && GState::CurGState.IsScreen())
        SetTrueOrvenaColorFromItem(ECI_SELECTION, entry.visibility & kShownShaded, false);

    EGraphicsContext& context = GetGraphicsContext();
    const OVPU origin = GState::CurGState.music_left;
    y += rest_drop(entry);
    OVPU right = entry.hpos;
    if (entry.duration <= kLongestRest && entry.duration >= kShortestRest) {
        context.font.SetFont(kFontRests);
        right = context.EGC_CharOVPU(rest_character(entry), entry.hpos + origin, y) - origin;
        if (entry.duration < kQuarterNote) right += RestWidthAdjust;
        draw_rest_line(entry, y, right);
    }
    context.font.SetFont(kFontDots);
    DrawDotRow(entry, kRestNoteID, right + uDotFirstOffset,
               y + to_ovpu(ScaledWithFonts(entry.lineSpacing)) / 2 + uDotLift);
}
