#include "engine/engraving/notes/rests.h"

#include <algorithm>
#include <vector>

#include "engine/engraving/notes/dots.h"
#include "engine/engraving/notes/meeting_voices.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/placing.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_annotation.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/score/entries/entry.h"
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

std::vector<OVPU> heights_of_heads_beside(const STGRAF& staff, const TENTRY& rest, bool whole_measure) {
    std::vector<OVPU> heights;
    for (const TGRAF& frame : staff.frames)
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            const TENTRY& other = *frame.entry(i);
            // Rounding sets notes of tuplets 1 ODU apart that belong together.
            const bool together = std::abs((other.elldur - rest.elldur).value) <= 1 && !other.IsGraceNote();
            if (!(together || whole_measure) || !ShowsPitches(other, kShowsEntry)) continue;
            for (int n = 0; n < other.numNotes; ++n)
                heights.push_back(other.staffBase + other.noteOffsets[n]);
        }
    return heights;
}

}  // namespace

bool IsFloatingRest(const TENTRY& entry) {
    return entry.is_rest() && (entry.flags & kFloatingRest || entry.visibility & kRestMovesWithBeam);
}

OVPU HeightClearOfNotes(const STGRAF& staff, const TENTRY& rest, OVPU y, bool up, bool whole_measure) {
    const OVPU space = to_ovpu(rest.lineSpacing);
    const std::vector<OVPU> heads = heights_of_heads_beside(staff, rest, whole_measure);
    if (heads.empty() || space <= 0) return y;
    const ORVENAFONT& font = OrvenaFonts[kFontRests];
    const EFRECT ink = GetCharBox(MetricsOf(font), rest_character(rest), float(font.size * kOvpuPerPoint));
    const OVPU top = OVPU(double(ink.top)) + rest_drop(rest) + kStaffSpace / 2;
    const OVPU bottom = OVPU(double(ink.bottom)) + rest_drop(rest) - kStaffSpace / 2;
    while (std::ranges::any_of(heads, [&](OVPU head) { return head > y + bottom && head < y + top; }))
        y += up ? space : -space;
    return y;
}

void MoveRestsOffNotes(STGRAF& staff, const LayerAttributesList& layers, const TIMESIG& metre) {
    for (int layer = 0; layer < kLayers; ++layer) {
        TGRAF& frame = staff.frames[layer];
        const int16_t side = layers[layer].has(kLayerFixesRests) ? layers[layer].restOffset : int16_t(0);
        for (int16_t i = 0; i < frame.CountEntries(); ++i) {
            TENTRY& rest = *frame.entry(i);
            if (!IsFloatingRest(rest) || rest.IsGraceNote()) continue;
            const bool up = side ? side > 0 : layer % 2 == 0 && !rest.IsVoice2();
            const OVPU y = rest.staffBase + rest.noteOffsets[0];
            rest.noteOffsets[0] += HeightClearOfNotes(staff, rest, y, up, IsMeasureRest(frame, metre)) - y;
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
