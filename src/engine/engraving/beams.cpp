#include "engine/engraving/beams.h"

#include <algorithm>

#include "engine/engraving/dots.h"
#include "engine/engraving/entry_details.h"
#include "engine/engraving/staff_frames.h"
#include "engine/engraving/stems.h"
#include "engine/graphics/bounds.h"
#include "engine/graphics/context.h"
#include "engine/graphics/gstate.h"
#include "engine/graphics/object_marks.h"
#include "engine/graphics/scaling.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/find_entries.h"
#include "engine/store/option_variables.h"

namespace {

template <class Visit>
void for_group(LTGRAF& frame, int16_t first, int16_t last, Visit visit) {
    for (int16_t i = first; i >= 0 && i <= last; i = frame.NextEntryVoice(i)) visit(i, *frame.entry(i));
}

int count_beams(ODU shortest) {
    int beams = 0;
    for (ODU longest = kQuarterNote; shortest > 0 && shortest < longest; longest /= 2) ++beams;
    return beams;
}

OFIX stem_x(const TENTRY& entry, bool up) {
    return OFIX(entry.hpos) + (up ? entry.upStemX : entry.downStemX);
}

STEMTYPE stem_type(int16_t i, int16_t first, int16_t last) {
    return i == first ? kBeamStartStem : i == last ? kBeamEndStem : kBeamInsideStem;
}

void draw_beam(const BeamLine& line, OFIX left, OFIX right, OFIX drop, OFIX thickness) {
    const OVPU origin = GState::CurGState.music_left;
    GetGraphicsContext().EGC_Beam(left + origin, beam_height(line, left) - drop, right + origin,
                                  beam_height(line, right) - drop, thickness, kPenCentred, kPenCentred);
}

}  // namespace

OFIX beam_height(const BeamLine& line, OFIX x) {
    return line.y + OFIX(scaled(line.rise.value, (x - line.x).value, std::max(line.run.value, 1)));
}

// Flat, over the highest or under the lowest note.
BEAMINFO calcbeam(const LTGRAF& frame, int16_t first, int16_t last, bool grace_group) {
    BEAMINFO beam;
    beam.first = first, beam.last = last;
    OVPU high = OVPU::min(), low = OVPU::max();
    ODU shortest = kQuarterNote;
    const TENTRY& start = *frame.entry(first);
    for (int16_t i = first; i >= 0 && i <= last; i = frame.NextEntryVoice(i)) {
        const TENTRY& entry = *frame.entry(i);
        if (entry.IsGraceNote() != grace_group) continue;
        shortest = std::min(shortest, entry.duration);
        if (entry.is_rest()) continue;
        high = std::max(high, adjstemhi(entry));
        low = std::min(low, adjstemlo(entry));
    }
    beam.beams = int16_t(count_beams(shortest));
    const OVPU line = start.stemReversalLine;
    const bool fixed = grace_group || (start.flags & (kStemFrozen | kVoice2 | kLaunchesVoice2));
    beam.up = fixed ? start.IsUpstem() : high - line < line - low;

    const OVPU length = to_ovpu(ScaledWithFonts(uSTEMLENGTH)) +
                        std::max(beam.beams - 2, 0) * to_ovpu(ScaledWithFonts(uBEAMSEPAR));
    const TENTRY& end = *frame.entry(last);
    const auto flat = [&](BeamLine& side, bool up, OFIX y) {
        side.x = stem_x(start, up), side.y = y;
        side.run = std::max(to_ovpu(stem_x(end, up) - side.x), OVPU(1));
        side.thickness = -1;
    };
    flat(beam.upStems, true, grace_group ? high + length : std::max(high + length, line));
    flat(beam.downStems, false,
         OFIX(grace_group ? low - length : std::min(low - length, line)) + ScaledWithFonts(DefBeamWidth));
    return beam;
}

void STGRAF::beam(int16_t first, int16_t last, bool grace_group, const EntryPass& pass) {
    if (!(DrawFlags & (kDrawEntries | kDrawArticulations))) return;
    const BEAMINFO info = calcbeam(frame(), first, last, grace_group);
    const BeamLine& line = info.up ? info.upStems : info.downStems;
    const OFIX thickness = line.thickness < 0 ? ScaledWithFonts(DefBeamWidth) : OFIX(line.thickness);

    for (int16_t i = first; i >= 0 && i <= last;) {
        TENTRY& entry = *frame().entry(i);
        const int16_t next = frame().NextEntryVoice(i);
        if (entry.IsGraceNote() && !grace_group) {
            grace(i, i, pass);
            i = next;
            continue;
        }
        set_bits(entry.flags, kStemUp, info.up);
        ENTRYBOUNDRECTS drawn;
        Entry_Attached_Table items;
        DrawnStems stems{{}, {}, info.up};
        uint32_t object = 0;
        {
            const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY);
            object = mark.id();
            edraw(i, false, pass.with(uint16_t(pass.flags & ~kPassAfterNotes)), &info, &drawn, &items);
            if (entry.is_note() && (entry.visibility & kShowsEntry) && (DrawFlags & kDrawStems)) {
                const float end = float(beam_height(line, stem_x(entry, info.up))) / 64;
                stems = substem(entry, pass.state, end, end, stem_type(i, first, last), thickness);
            }
        }
        Union(drawn.entry, stems.first);
        DrawEntryDetails(frame(), i, pass.with(uint16_t(pass.flags & kPassAfterNotes)), &drawn.entry,
                         {items, &drawn.attached});
        if (!(pass.flags & kPassWithoutReports) && (entry.visibility & (kShowsEntry | kShownShaded))) {
            ENTREPORT report(entry, pass.state.layer, stem_type(i, first, last), drawn, stems.first,
                             stems.up);
            report.attached.AddTable(items);
            report.objectID = object;
            if (cell)
                AddEntryReport(*cell, report);
            else
                ProcessEntryReport(pass.state, report);
        }
        if (entry.launches_voice2()) cbemdec(i, pass);
        i = next;
    }
    if (DrawFlags & kDrawStems) bmdraw(frame(), first, last, info, grace_group, pass);
}

// The first beam joins all stems, each further one those that are short enough; a lone one gets a stub.
void bmdraw(LTGRAF& frame, int16_t first, int16_t last, const BEAMINFO& beam, bool grace_group,
            const EntryPass&) {
    const BeamLine& line = beam.up ? beam.upStems : beam.downStems;
    const OFIX thickness = line.thickness < 0 ? ScaledWithFonts(DefBeamWidth) : OFIX(line.thickness);
    const OFIX step = (beam.up ? 1 : -1) * ScaledWithFonts(uBEAMSEPAR);
    EOBJDATA object;
    object.StartOrvenaObject(kObjectBeam);
    ODU longest = kQuarterNote;
    for (int level = 0; level < beam.beams; ++level, longest /= 2) {
        OFIX left, right;
        int stems = 0;
        const auto end_run = [&] {
            if (!stems) return;
            const OFIX stub = ScaledWithFonts(uBeamStubLength);
            if (stems == 1)
                (right < line.x + OFIX(line.run) ? right : left) +=
                    right < line.x + OFIX(line.run) ? stub : -stub;
            draw_beam(line, left, right, level * step, thickness);
            stems = 0;
        };
        for_group(frame, first, last, [&](int16_t, const TENTRY& entry) {
            if (entry.IsGraceNote() != grace_group) return;
            if (entry.duration >= longest) return end_run();
            right = stem_x(entry, beam.up);
            if (!stems++) left = right;
        });
        end_run();
    }
    object.EndOrvenaObject();
}
