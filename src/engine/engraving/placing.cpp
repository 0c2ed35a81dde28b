#include "engine/engraving/placing.h"

#include <algorithm>

#include "engine/engraving/measuring.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/records/far_limits.h"
#include "engine/reports/drawing_state.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/scoped_value.h"

namespace {

OVPU limited(OVPU x) { return OVPU(saturated<int16_t>(x.value)); }

// Grace notes stand before the entry that they lead to, squeezed when there is no room.
void place_grace_notes(LTGRAF& frame, OVPU width, const EKeySig& key) {
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        if (!frame.entry(i)->IsGraceNote()) continue;
        const int16_t first = i;
        while (i < frame.CountEntries() && frame.entry(i)->IsGraceNote()) ++i;
        const std::vector<OVPU> offsets = GraceOffsets(frame, i, key);
        const TENTRY* main = frame.entry(i);
        const TENTRY* before = frame.entry(int16_t(first - 1));
        const OVPU end = main ? main->hpos : width;
        const OVPU room = end - (before ? before->hpos + kStaffSpace : -OVPU(DefMusSepar.frontMusic));
        const OVPU needed = offsets.empty() ? OVPU() : offsets[0];
        for (size_t g = 0; g < offsets.size(); ++g) {
            const OVPU offset = needed > room && needed > 0
                                    ? OVPU(scaled(offsets[g].value, std::max(room.value, 0), needed.value))
                                    : offsets[g];
            frame.entry(int16_t(size_t(first) + g))->hpos = limited(end - offset);
        }
    }
}

}  // namespace

void scale_pos(LTGRAF& frame, const MusicPlace& place, const TIMESIG& metre, bool evenly, MS_POSMODE mode,
               int16_t measure, const EKeySig& key, bool manual_offsets) {
    if (place.width <= 0) {
        for (int16_t i = 0; i < frame.CountEntries(); ++i) frame.entry(i)->hpos = 0;
        return;
    }
    const ODU total = evenly ? frame.CalcTotalElapsedDuration() : metre.CalcTotalDuration();
    const bool piece = place.from != OVPU::max();
    const OVPU natural = place.naturalWidth > 0 ? place.naturalWidth : place.width;
    const MusicScale scale(measure, mode, piece ? natural : place.width);
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        TENTRY& entry = *frame.entry(i);
        OVPU x = total == 0 ? OVPU() : scale.place(std::max(entry.elldur, ODU()), total);
        if (piece) x = OVPU(scaled((x - place.from).value, place.width.value, natural.value));
        entry.hpos = limited(x);
    }
    place_grace_notes(frame, std::min(place.width, place.free), key);
    if (!manual_offsets) return;
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        TENTRY& entry = *frame.entry(i);
        const OVPU offset = ScaleManualPositioning
                                ? OVPU(scaled(entry.posOffset.value, place.width.value, natural.value))
                                : entry.posOffset;
        entry.hpos = limited(entry.hpos + offset);
    }
}

bool IsMeasureRest(const LTGRAF& frame, const TIMESIG& metre) {
    if (frame.CountEntries() != 1 || frame.entry(0)->is_note()) return false;
    const TENTRY& rest = *frame.entry(0);
    const bool whole = rest.duration == kWholeNote || rest.duration == 2 * kWholeNote;  // that of 4/2
    return whole && rest.actdur >= metre.CalcTotalDuration();
}

void CentreMeasureRest(LTGRAF& frame, OVPU width) {
    const SAVEFONT font;
    EGraphicsContext& context = GetGraphicsContext();
    context.font.SetFont(kFontRests);
    TENTRY& rest = *frame.entry(0);
    rest.hpos = limited((width - context.EGC_CharWidthOVPU(GetNoteheadChar(rest))) / 2);
}

// From right to left, each as far from the next as its heads, accidentals and flag need. A slash reaches into
// the distance behind the flag.
std::vector<OVPU> GraceOffsets(const LTGRAF& frame, int16_t entry, const EKeySig& key) {
    int16_t first = entry;
    while (frame.entry(int16_t(first - 1)) && frame.entry(int16_t(first - 1))->IsGraceNote()) --first;
    if (first == entry) return {};

    const StValue no_slashes(SlashFlaggedGraceNotes, false);
    STGRAF staff;
    for (int16_t i = first; i <= entry && frame.entry(i); ++i) {
        TENTRY copy = *frame.entry(i);
        copy.hpos = 0;
        set_bits(copy.flags2, kGraceSlash, false);
        staff.frames[0].AddTGFEntry(copy);
    }
    const std::vector<bool> beamed = FindBeamedEntries(staff.frame());
    const MeasuringScope measuring;
    const ORVENASTATE state;
    const TIMESIG metre;
    const auto bounds_of = [&](int16_t i) {
        ENTRYBOUNDRECTS drawn;
        Entry_Attached_Table items;
        MeasureEntry(staff, i, beamed[size_t(i)], {state, metre, key, 0}, drawn, items);
        EBOUNDRECT bounds = drawn.notes_and_all;
        if (IsEmpty(bounds)) return EBOUNDRECT{0, 0, 0, 0};
        bounds.left = within_limits(bounds.left);
        bounds.right = within_limits(bounds.right);
        return bounds;
    };
    const int16_t count = int16_t(entry - first);
    std::vector<OVPU> offsets;
    offsets.resize(size_t(count));
    OFIX edge = staff.frame().entry(count) ? std::min(bounds_of(count).left, OFIX()) : OFIX();
    for (int16_t i = count; i-- > 0;) {
        const EBOUNDRECT bounds = bounds_of(i);
        OFIX x = edge - OVPU(DefaultLayoutOptions.graceDistance) - std::max(bounds.right, OFIX());
        if (i == count - 1) x = std::min(x, OFIX(-GRACEbackup));
        offsets[size_t(i)] = OVPU((-x.value + 63) / 64);
        edge = within_limits(x + std::min(bounds.left, OFIX()));
    }
    return offsets;
}
