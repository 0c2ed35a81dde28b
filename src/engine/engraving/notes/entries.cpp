#include <algorithm>
#include <optional>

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

namespace {

// Draws one object; answers its bounds.
template <class Draw>
EBOUNDRECT bounds_of(EOBJTYPE type, Draw draw) {
    EOBJDATA object;
    object.StartOrvenaObject(type);
    draw();
    object.EndOrvenaObject();
    return object.GetBoundRect();
}

// Hidden entries that are to be seen are lighter.
void shade() { SetTrueOrvenaColor(LightenColor(OrvenaColor(), HiddenTextShade::GetShade())); }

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

// One entry with everything around it, stage by stage. Colour and font are the caller's to put back.
class EntryDrawer {
public:
    ENTRYBOUNDRECTS drawn;

    EntryDrawer(STGRAF& staff, int16_t index, bool single, const EntryPass& pass, const BEAMINFO* beam,
                Entry_Attached_Table* items)
        : staff_(staff),
          index_(index),
          entry_(*staff.frame().entry(index)),
          single_(single),
          pass_(pass),
          beam_(beam),
          attached_{items ? *items : own_items_, &drawn.attached},
          stems_{{}, {}, entry_.IsUpstem()} {}

    // Its place is known all the same.
    void draw_hidden() {
        draw_second_voice();
        if (DrawFlags & kDrawStems) UpdateNoteStemInfo(entry_);
        drawn.whole = bounds_of(kObjectEntry, [&] {
            drawn.notes = stems_.first = mark_place();
            std::ranges::fill(drawn.noteheads, drawn.notes);
            draw_details(pass_.flags, &drawn.notes);
        });
        if (!(entry_.visibility & kLeavesNoReport)) file_report();
    }

    void draw_shown() {
        if (entry_.visibility & kShownShaded) shade();
        notehead_width_ = OVPU(GetGraphicsContext().GetStroke());
        drawn.whole = bounds_of(kObjectEntry, [&] {
            if (DrawFlags & kDrawStems) UpdateNoteStemInfo(entry_);
            draw_details(uint16_t(pass_.flags & ~kPassAfterNotes), nullptr);
            draw_tuplets();
            if (DrawFlags & kDrawEntries) draw_notes_and_all();
            if (OrvenaCallBacks.entryDrawn)
                OrvenaCallBacks.entryDrawn(entry_.entnum, drawn.notes, stems_.first,
                                           single_ && entry_.IsUpstem(), stems_.second);
            if (DrawFlags & kDrawEntries) draw_second_voice();
            draw_details(uint16_t(pass_.flags & kPassAfterNotes), &drawn.entry);
        });
        entry_.bounds = drawn.entry;
        if (single_) file_report();
    }

private:
    void draw_second_voice() {
        if (single_ && entry_.launches_voice2()) staff_.cbemdec(index_, pass_);
    }

    void draw_details(uint16_t flags, const EBOUNDRECT* notes) {
        if (!flags) return;
        const SAVEFONT font;
        DrawEntryDetails(staff_.frame(), index_, pass_.with(uint16_t(flags | (pass_.flags & kPassAlone))),
                         notes, attached_);
    }

    void draw_tuplets() {
        if (!(DrawFlags & kDrawStems) || !(entry_.flags & kHasTuplets) ||
            (entry_.visibility & kShownShaded) ||
            (entry_.noteheadMode == kTablature && !(entry_.drawFlags & kDrawsTuplets)) ||
            (pass_.flags & kPassAlone))
            return;
        bounds_of(kObjectTuplet, [&] {
            DrawOldTuplets(staff_, index_, notehead_width_, beam_, !(pass_.flags & kPassWithoutReports));
        });
    }

    // What the display list finds again as the entry; in a beam group that has its stem too.
    void draw_notes_and_all() {
        std::optional<OBJECT_MARKER_ADDER> mark;
        if (single_) object_ = mark.emplace(DLOBJ_ENTRY).id();
        drawn.notes_and_all = bounds_of(kObjectNotes, [&] {
            if (!(DrawFlags & kDrawStems))
                drawn.notes = drawn.entry = mark_place();
            else if (entry_.is_rest())
                drawn.notes = drawn.entry = draw_rest();
            else
                draw_notes();
        });
    }

    // Draws nothing: a point stands for the notes.
    EBOUNDRECT mark_place() const {
        return bounds_of(kObjectStemAndHeads, [&] {
            const OVPU x = entry_.hpos + GState::CurGState.music_left,
                       y = entry_.staffBase + entry_.noteOffsets[0];
            UpdateOrvenaObject(y, x, y, x);
        });
    }

    EBOUNDRECT draw_rest() const {
        return bounds_of(kObjectStemAndHeads,
                         [&] { DrawRest(entry_, entry_.staffBase + entry_.noteOffsets[0]); });
    }

    void draw_notes() {
        if (entry_.noteheadMode == kTablature) {
            entry_.upStemX = (DefStemWidth + OFIX(kStaffSpace)) / 2;
            entry_.downStemX = (OFIX(kStaffSpace) - DefStemWidth) / 2;
        }
        entry_.upStemX += entry_.stemHorzOffsetUp;
        entry_.downStemX += entry_.stemHorzOffsetDown;
        if (entry_.drawFlags & kDrawsDots) DrawDots(staff_, entry_, single_, notehead_width_, drawn);

        OVPU notes_left;
        drawn.entry = bounds_of(kObjectStemAndHeads, [&] {
            if (single_) stems_ = draw_stem(entry_, pass_, beam_);
            tell_progress(kStageNoteheads, pass_.state);
            notes_left = doent(staff_.frame(), index_, pass_, drawn);
        });
        drawn.accidentals = bounds_of(kObjectAccidentals, [&] { draw_accidentals(notes_left); });
    }

    void draw_accidentals(OVPU notes_left) {
        const bool shown = entry_.noteheadMode == kOrdinaryNotes || entry_.noteheadMode == kShapeNotes;
        if (!shown || GetPercussionOn()) return;
        tell_progress(kStageAccidentals, pass_.state);
        staff_.doAccidentals(index_, notes_left, notehead_width_, drawn.accidental, pass_.key);
    }

    void file_report() const {
        if (pass_.flags & kPassWithoutReports) return;
        const bool flagged = entry_.duration < kQuarterNote;
        ENTREPORT filed(entry_, pass_.state.layer, flagged ? kFlaggedStem : kPlainStem, drawn, stems_.first,
                        stems_.up);
        filed.attached.AddTable(attached_.reports);
        filed.objectID = object_;
        if (staff_.cell)
            AddEntryReport(*staff_.cell, filed);
        else
            ProcessEntryReport(pass_.state, filed);
    }

    STGRAF& staff_;
    const int16_t index_;
    TENTRY& entry_;
    const bool single_;
    const EntryPass& pass_;
    const BEAMINFO* const beam_;
    Entry_Attached_Table own_items_;
    const DrawnItems attached_;
    DrawnStems stems_;
    OVPU notehead_width_;
    uint32_t object_ = 0;
};

}  // namespace

int16_t STGRAF::edraw(int16_t index, bool single, const EntryPass& pass, const BEAMINFO* beam,
                      ENTRYBOUNDRECTS* out, Entry_Attached_Table* items) {
    TENTRY& entry = *frame().entry(index);
    if (single) set_bits(entry.flags, kStemUp, calcstem(entry));
    set_bits(entry.visibility, kDrawnInBeam, !single);
    const bool shown = entry.visibility & (kShowsEntry | kShownShaded);

    const SAVECOLOR color;
    const SAVEFONT font;
    EntryDrawer drawer(*this, index, single, pass, beam, items);
    shown ? drawer.draw_shown() : drawer.draw_hidden();
    if (out) *out = std::move(drawer.drawn);
    return shown ? entry.numNotes : int16_t(0);
}
