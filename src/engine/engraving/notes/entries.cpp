#include <algorithm>

#include "engine/engraving/beams/tuplet_signs.h"
#include "engine/engraving/notes/dots.h"
#include "engine/engraving/notes/entry_details.h"
#include "engine/engraving/notes/noteheads.h"
#include "engine/engraving/notes/stems.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/progress.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/object_marks.h"
#include "engine/records/callbacks.h"
#include "engine/records/drawing.h"
#include "engine/records/tags.h"
#include "engine/reports/cell.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/find_entries.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/pitch/percussion.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entry_details.h"

// One entry with everything around it, stage by stage.

namespace {

// While it lives, what is drawn belongs to one object; `into` receives its bounds.
class Drawn {
public:
    Drawn(EOBJTYPE type, EBOUNDRECT* into = nullptr) : into_(into) { object_.StartOrvenaObject(type); }
    ~Drawn() {
        object_.EndOrvenaObject();
        if (into_) *into_ = object_.GetBoundRect();
    }

private:
    EOBJDATA object_;
    EBOUNDRECT* into_;
};

// Hidden entries that are to be seen are lighter.
void shade() { SetTrueOrvenaColor(LightenColor(OrvenaColor(), HiddenTextShade::GetShade())); }

void report_place(const TENTRY& entry, EBOUNDRECT& bounds) {
    const Drawn point(kObjectStemAndHeads, &bounds);
    const OVPU x = entry.hpos + GState::CurGState.music_left, y = entry.staffBase + entry.noteOffsets[0];
    UpdateOrvenaObject(y, x, y, x);
}

// An unbeamed stem with its flag.
DrawnStems draw_stem(TENTRY& entry, const EntryPass& pass, const BEAMINFO* beam) {
    OFIX thickness = ScaledWithFonts(DefBeamWidth);
    if (beam) {
        const BeamLine& line = entry.IsUpstem() ? beam->upStems : beam->downStems;
        if (line.thickness >= 0) thickness = OFIX(line.thickness);
    }
    StemAdjustment moved;
    const bool altered = (entry.flags & kHasBeamAlterations) && (DrawFlags & kApplyStemAlterations) &&
                         LoadEntryDetail(kStemTag, entry.entnum, 0, &moved);
    if (altered) {
        entry.upStemEnd += OVPU(moved.upEnd), entry.downStemEnd += OVPU(moved.downEnd);
        entry.upStemX += OVPU(moved.up_horz()), entry.downStemX += OVPU(moved.down_horz());
    }
    if (entry.duration >= kWholeNote) return {{}, {}, entry.IsUpstem()};
    if (gPartListener)
        gPartListener->stem({entry.entnum, OFIX(entry.hpos) + entry.upStemX,
                             OFIX(entry.hpos) + entry.downStemX, entry.upStemEnd, entry.downStemEnd, altered,
                             false});
    const SAVECOLOR color;
    if (entry.GetAllNotesSelected() && GState::CurGState.IsScreen())
        SetTrueOrvenaColorFromItem(ECI_SELECTION, entry.visibility & kShownShaded, false);
    const bool flagged = entry.duration < kQuarterNote;
    if (flagged) DrawFlag(entry, true);
    return substem(entry, pass.state, entry.upStemEnd, entry.downStemEnd, flagged ? kFlaggedStem : kPlainStem,
                   thickness);
}

}  // namespace

int16_t STGRAF::edraw(int16_t index, bool single, const EntryPass& pass, const BEAMINFO* beam,
                      ENTRYBOUNDRECTS* out, Entry_Attached_Table* items) {
    TENTRY& entry = *frame().entry(index);
    if (single) set_bits(entry.flags, kStemUp, calcstem(entry));
    set_bits(entry.visibility, kDrawnInBeam, !single);
    const bool shown = entry.visibility & (kShowsEntry | kShownShaded);
    const bool alone = pass.flags & kPassAlone;

    ENTRYBOUNDRECTS drawn;
    Entry_Attached_Table own_items;
    const DrawnItems attached{items ? *items : own_items, &drawn.attached};
    DrawnStems stems{{}, {}, entry.IsUpstem()};
    uint32_t object = 0;

    const auto details = [&](uint16_t flags, const EBOUNDRECT* notes) {
        if (!flags) return;
        const SAVEFONT font;
        DrawEntryDetails(frame(), index, pass.with(uint16_t(flags | (pass.flags & kPassAlone))), notes,
                         attached);
    };
    const auto second_voice = [&] {
        if (single && entry.launches_voice2()) cbemdec(index, pass);
    };
    const auto report = [&] {
        if (pass.flags & kPassWithoutReports) return;
        const bool flagged = entry.duration < kQuarterNote;
        ENTREPORT filed(entry, pass.state.layer, flagged ? kFlaggedStem : kPlainStem, drawn, stems.first,
                        stems.up);
        filed.attached.AddTable(attached.reports);
        filed.objectID = object;
        if (cell)
            AddEntryReport(*cell, filed);
        else
            ProcessEntryReport(pass.state, filed);
    };

    const SAVECOLOR color;
    const SAVEFONT font;
    if (!shown) {
        second_voice();
        if (DrawFlags & kDrawStems) UpdateNoteStemInfo(entry);
        {
            const Drawn whole(kObjectEntry, &drawn.whole);
            report_place(entry, drawn.notes);
            stems.first = drawn.notes;
            std::ranges::fill(drawn.noteheads, drawn.notes);
            details(pass.flags, &drawn.notes);
        }
        if (!(entry.visibility & kLeavesNoReport)) report();
        if (out) *out = drawn;
        return 0;
    }

    if (entry.visibility & kShownShaded) shade();
    const OVPU notehead_width = OVPU(GetGraphicsContext().GetStroke());
    {
        const Drawn whole(kObjectEntry, &drawn.whole);
        if (DrawFlags & kDrawStems) UpdateNoteStemInfo(entry);
        details(uint16_t(pass.flags & ~kPassAfterNotes), nullptr);
        if ((DrawFlags & kDrawStems) && (entry.flags & kHasTuplets) && !(entry.visibility & kShownShaded) &&
            (entry.noteheadMode != kTablature || (entry.drawFlags & kDrawsTuplets)) && !alone) {
            const Drawn tuplets(kObjectTuplet);
            DrawOldTuplets(*this, index, notehead_width, beam, !(pass.flags & kPassWithoutReports));
        }

        if (DrawFlags & kDrawEntries) {
            const std::unique_ptr<OBJECT_MARKER_ADDER> mark =
                single ? std::make_unique<OBJECT_MARKER_ADDER>(DLOBJ_ENTRY) : nullptr;
            if (mark) object = mark->id();
            const Drawn notes(kObjectNotes, &drawn.notes_and_all);
            if (!(DrawFlags & kDrawStems)) {
                report_place(entry, drawn.entry);
                drawn.notes = drawn.entry;
            } else if (entry.is_rest()) {
                {
                    const Drawn rest(kObjectStemAndHeads, &drawn.entry);
                    DrawRest(entry, entry.staffBase + entry.noteOffsets[0]);
                }
                drawn.notes = drawn.entry;
            } else {
                if (entry.noteheadMode == kTablature) {
                    entry.upStemX = (DefStemWidth + OFIX(kStaffSpace)) / 2;
                    entry.downStemX = (OFIX(kStaffSpace) - DefStemWidth) / 2;
                }
                entry.upStemX += entry.stemHorzOffsetUp;
                entry.downStemX += entry.stemHorzOffsetDown;
                if (entry.drawFlags & kDrawsDots) DrawDots(*this, entry, single, notehead_width, drawn);

                OVPU notes_left;
                {
                    const Drawn heads(kObjectStemAndHeads, &drawn.entry);
                    if (single) stems = draw_stem(entry, pass, beam);
                    tell_progress(kStageNoteheads, pass.state);
                    notes_left = doent(frame(), index, pass, drawn);
                }
                const Drawn accidentals(kObjectAccidentals, &drawn.accidentals);
                if ((entry.noteheadMode == kOrdinaryNotes || entry.noteheadMode == kShapeNotes) &&
                    !GetPercussionOn()) {
                    tell_progress(kStageAccidentals, pass.state);
                    doAccidentals(index, notes_left, notehead_width, drawn.accidental, pass.key);
                }
            }
        }
        if (OrvenaCallBacks.entryDrawn)
            OrvenaCallBacks.entryDrawn(entry.entnum, drawn.notes, stems.first, single && entry.IsUpstem(),
                                       stems.second);
        if (DrawFlags & kDrawEntries) second_voice();
        details(uint16_t(pass.flags & kPassAfterNotes), &drawn.entry);
    }
    entry.bounds = drawn.entry;
    if (single) report();
    if (out) *out = drawn;
    return entry.numNotes;
}
