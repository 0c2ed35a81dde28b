#include "app/tools/simple_entry/eraser.h"

#include "app/tools/simple_entry/edited_entry.h"
#include "app/tools/simple_entry/mouse_target.h"
#include "app/tools/simple_entry/tuplets.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/hit_tests.h"
#include "engine/reports/page_space.h"
#include "engine/reports/shape_reports.h"
#include "engine/score/entries/durations.h"

namespace {

// A dot is small: the mouse may miss by a little.
bool IsNear(const EBOUNDRECT& r, EPOINT place) {
    const OFIX x = place.x, y = place.y, slack = dots_on_page_x(2);
    return !IsEmpty(r) && r.left - slack <= x && x <= r.right + slack && r.bottom - slack <= y &&
           y <= r.top + slack;
}

bool EraseAccidentalOrDots(EditedFrame& frame, EPOINT place) {
    for (int16_t index = 0; index < frame.CountEntries(); ++index) {
        const ENTREPORT* drawn = FindEntryReport(frame.staff, frame.measure, frame.entry(index)->entnum);
        if (!drawn) continue;
        for (const NOTEREPORT& head : drawn->notes) {
            const int16_t note = frame.entry(index)->FindNoteID(head.item);
            const bool accidental = IsNear(head.accidental, place);
            if (note < 0 || !(accidental || IsNear(head.dots, place))) continue;
            EditedEntry entry(frame, index);
            if (accidental)
                entry.RemoveAccidental(note);
            else
                entry.SetDuration(StripDots(entry->duration));
            entry.Select(note);
            entry.Save();
            return true;
        }
    }
    return false;
}

bool EraseTuplet(EditedFrame& frame, const Tuplet_Object& drawn) {
    if (!RemoveTuplet(frame, frame.IndexOf(drawn.start.entry), drawn.item)) return false;
    frame.Save();
    return true;
}

// From whichever of its ends lies in this measure.
bool EraseTie(EditedFrame& frame, const Tie_Object& drawn) {
    const bool starts_here = !drawn.arrives && frame.IndexOf(drawn.start.entry) >= 0;
    const NoteAnchor& anchor = starts_here || drawn.arrives ? drawn.start : drawn.end;
    const int16_t index = frame.IndexOf(anchor.entry);
    const int16_t note = index < 0 ? index : frame.entry(index)->FindNoteID(anchor.note);
    if (note < 0) return false;
    EditedEntry entry(frame, index);
    entry.FlipTies({note}, starts_here ? kTieStarts : kTieEnds);
    entry.Save();
    return true;
}

// Nothing when there is neither.
std::optional<bool> EraseTupletOrTie(EditedFrame& frame, EHPOINT point) {
    HitList hits;
    HitTestEPage({point.v, point.h, point.v, point.h}, kReportTuplet | kReportTie, 0, hits);
    for (const HitList_Item& hit : hits) {
        const auto* tuplet = dynamic_cast<const Tuplet_Object*>(hit.report());
        const auto* tie = dynamic_cast<const Tie_Object*>(hit.report());
        if (tuplet && frame.IndexOf(tuplet->start.entry) >= 0) return EraseTuplet(frame, *tuplet);
        if (tie && EraseTie(frame, *tie)) return true;
    }
    return {};
}

}  // namespace

bool EraseAt(EditedFrame& frame, const MouseTarget& target) {
    if (!target.note) {
        if (EraseAccidentalOrDots(frame, device_to_page(target.point))) return true;
        if (const std::optional<bool> erased = EraseTupletOrTie(frame, target.point)) return *erased;
    }
    const int16_t index = frame.IndexOf(target.entry);
    if (index < 0) return false;

    EditedEntry entry(frame, index);
    const int16_t note = NoteAimedAt(entry, target);
    if (note >= 0 && entry->numNotes > 1) {
        entry.DeleteNote(note);
        entry.Save();
    } else {
        entry.Delete();
    }
    return true;
}
