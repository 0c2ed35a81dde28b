#include "engine/engraving/beams/beams.h"

#include <algorithm>

#include "engine/engraving/notes/entry_details.h"
#include "engine/engraving/notes/rests.h"
#include "engine/engraving/notes/stems.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/object_marks.h"
#include "engine/records/callbacks.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/find_entries.h"
#include "engine/score/entries/note_details.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

namespace {

// The entries that also have a stem away from the group's beam. Several share a beam of their own, a lone one
// has a flag.
struct OtherSide {
    int16_t first = -1, last = -1;
    bool lone(int16_t i) const { return i == first && i == last; }
    bool has_beam() const { return first != last; }
};
OtherSide find_other_side(const LTGRAF& frame, int16_t first, int16_t last, bool grace_group) {
    OtherSide found;
    for (int16_t i = first; i >= 0 && i <= last; i = frame.NextEntryVoice(i)) {
        const TENTRY& entry = *frame.entry(i);
        if (!(entry.flags & (kSplitStem | kDoubleStem)) || !(entry.visibility & kShowsEntry) ||
            entry.IsGraceNote() != grace_group)
            continue;
        if (found.first < 0) found.first = i;
        found.last = i;
    }
    return found;
}

STEMTYPE stem_type(int16_t i, int16_t first, int16_t last) {
    return i == first ? kBeamStartStem : i == last ? kBeamEndStem : kBeamInsideStem;
}

// Of the beams at a rest, how many end there as stubs of its neighbours.
int levels_of_stubs(const LTGRAF& frame, int16_t rest, int16_t first, int16_t last) {
    const auto beams = [&](int16_t i) {
        const bool carries =
            i >= first && i <= last && frame.entry(i)->is_note() && !frame.entry(i)->IsGraceNote();
        return carries ? CountFlags(frame.entry(i)->duration) : 0;
    };
    const int16_t before = frame.PrevEntryVoice(rest), after = frame.NextEntryVoice(rest);
    const auto stubs = [&](int16_t note, int16_t beyond) {
        return beams(note) > std::max(beams(beyond), 1) ? beams(note) - 1 : 0;
    };
    return std::max(stubs(before, frame.PrevEntryVoice(before)), stubs(after, frame.NextEntryVoice(after)));
}

// Rests under or over a beam keep clear of it, and then of other layers' notes, by whole spaces.
void clear_rest(const STGRAF& staff, TENTRY& rest, const BEAMINFO& beam, int stubs, const EKeySig& key) {
    const OVPU space = to_ovpu(rest.lineSpacing);
    if (space <= 0) return;
    const int beams = CountFlags(rest.duration);
    const bool over_rests = gBeamSettings & kSecondaryOverRests;
    const OVPU more_beams =
        (over_rests ? beams > 1 ? beams : 0 : stubs) * to_ovpu(ScaledWithFonts(uBEAMSEPAR));
    const auto whole_spaces = [&](OVPU distance) { return (distance + space - 1) / space * space; };
    const bool both = rest.flags & kDoubleStem;
    OVPU y = rest.staffBase + rest.noteOffsets[0];
    // It goes to the middle line at least, unless a note stands there.
    const auto give_way = [&](OVPU least, bool up) {
        const OVPU usual =
            up ? std::max(least, rest.stemReversalLine) : std::min(least, rest.stemReversalLine);
        y = HeightClearOfNotes(staff, rest, key, usual, up);
        if (y == usual) return;
        y = HeightClearOfNotes(staff, rest, key, least, up);
        // Beyond another voice it would read as that voice's rest: rather close to the notes than there.
        const bool is_far = std::abs((y - least).value) > 3 * space.value;
        if (is_far && HeightClearOfNotes(staff, rest, key, least, up, false, 0) == least) y = least;
    };
    if (rest.IsUpstem() || both) {
        const OVPU edge = to_ovpu(beam_height(beam.upStems, stem_place(rest, true))) - more_beams;
        const OVPU missing = 2 * space - (edge - y);
        if (missing > 0) give_way(y - whole_spaces(missing), false);
    }
    if (!rest.IsUpstem() || both) {
        const OVPU edge = to_ovpu(beam_height(beam.downStems, stem_place(rest, false))) + more_beams;
        const OVPU missing = (beams > 3 ? beams - 1 : 2) * space - (y - edge);
        if (missing > 0) give_way(y + whole_spaces(missing), true);
    }
    rest.noteOffsets[0] = y - rest.staffBase;
}

// The ends and places of the stems as the user moved them; whether there is such a record.
bool apply_adjustment(TENTRY& entry, float& up_end, float& down_end) {
    StemAdjustment moved;
    if (!(entry.flags & kHasBeamAlterations) || !(DrawFlags & kApplyStemAlterations) ||
        !LoadEntryDetail(kBeamedStemTag, entry.entnum, 0, &moved))
        return false;
    up_end += moved.upEnd, down_end += moved.downEnd;
    entry.upStemX += OVPU(moved.up_horz()), entry.downStemX += OVPU(moved.down_horz());
    return true;
}

DrawnStems draw_stems(TENTRY& entry, STEMTYPE type, bool lone, const BEAMINFO& beam, const EntryPass& pass) {
    float up_end = EFLOAT(beam_height(beam.upStems, stem_place(entry, true)));
    float down_end = EFLOAT(beam_height(beam.downStems, stem_place(entry, false)));
    const bool altered = apply_adjustment(entry, up_end, down_end);
    if (gPartListener)
        gPartListener->stem({entry.entnum, OFIX(entry.hpos) + entry.upStemX,
                             OFIX(entry.hpos) + entry.downStemX, OVPU(up_end), OVPU(down_end), altered,
                             true});
    StemEnd up{up_end, type}, down{down_end, type};
    if (lone) {
        StemEnd& free = beam.up ? down : up;
        free = {preflag(entry, beam, !beam.up, true), kFlaggedStem};
    }
    return substem(entry, pass.state, up, down, beam_thickness(beam.up ? beam.upStems : beam.downStems));
}

}  // namespace

void STGRAF::beam(int16_t first, int16_t last, bool grace_group, const EntryPass& pass) {
    if (!(DrawFlags & (kDrawEntries | kDrawArticulations))) return;
    const BEAMINFO info = calcbeam(frame(), first, last, grace_group);
    const OtherSide other = find_other_side(frame(), first, last, grace_group);

    for (int16_t i = first; i >= 0 && i <= last;) {
        TENTRY& entry = *frame().entry(i);
        if (entry.IsGraceNote() && !grace_group) {
            const int16_t end = std::min(group_entries(frame(), i), last);
            grace(i, end, pass);
            i = frame().NextEntryVoice(end);
            continue;
        }
        if (!(entry.flags & (kSplitStem | kDoubleStem))) set_bits(entry.flags, kStemUp, info.up);
        if (!(gBeamSettings & kBeamsMindRests) && IsFloatingRest(entry))
            clear_rest(*this, entry, info, levels_of_stubs(frame(), i, first, last), pass.key);

        const STEMTYPE type = stem_type(i, first, last);
        ENTRYBOUNDRECTS drawn;
        Entry_Attached_Table items;
        DrawnStems stems{{}, {}, info.up};
        uint32_t object = 0;
        {
            const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY);
            object = mark.id();
            edraw(i, false, pass.with(uint16_t(pass.flags & ~kPassAfterNotes)), &info, &drawn, &items);
            const bool has_stem = entry.is_note() || (gBeamSettings & kBeamedRestStems);
            if (has_stem && (entry.visibility & kShowsEntry) && (DrawFlags & kDrawStems) &&
                (DrawFlags & kDrawEntries))
                stems = draw_stems(entry, type, other.lone(i), info, pass);
        }
        if (entry.visibility & (kShowsEntry | kShownShaded)) {
            if (!IsEmpty(drawn.entry)) {
                Union(drawn.entry, stems.first);
                Union(drawn.entry, stems.second);
                entry.bounds = drawn.entry;
            }
            if (OrvenaCallBacks.entryDrawn)
                OrvenaCallBacks.entryDrawn(entry.entnum, drawn.notes, stems.first, stems.up, stems.second);
        }
        DrawEntryDetails(frame(), i, pass.with(uint16_t(pass.flags & kPassAfterNotes)), &drawn.entry,
                         {items, &drawn.attached});
        if (!(pass.flags & kPassWithoutReports) && (entry.visibility & (kShowsEntry | kShownShaded))) {
            ENTREPORT report(entry, pass.state.layer, type, drawn, stems.first, stems.up);
            report.attached.AddTable(items);
            report.objectID = object;
            if (cell)
                AddEntryReport(*cell, report);
            else
                ProcessEntryReport(pass.state, report);
        }
        const int16_t next = frame().NextEntryVoice(i);
        if (entry.launches_voice2()) cbemdec(i, pass);
        i = next;
    }

    if (!(DrawFlags & kDrawStems)) return;
    bmdraw(*this, first, last, info, grace_group, pass);
    if (!other.has_beam()) return;
    BEAMINFO flipped = info;
    flipped.up = !info.up;
    bmdraw(*this, other.first, other.last, flipped, grace_group, pass);
}
