#include "app/editing/voices/note_mover.h"

#include <algorithm>

#include "app/editing/notes/entry_items.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/notes/rhythm.h"
#include "app/editing/shape_transfer.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/transcription/floating_grid.h"
#include "engine/transcription/grid_tuplets.h"
#include "engine/transcription/performed_notes.h"
#include "engine/transcription/settings.h"
#include "engine/utility/scoped_value.h"

namespace {

FramePlace place_of_point(const TMXMUSICPOINT& point, int16_t layer) {
    return {MSPEC::Exist(point.measure) ? GetInstFromIUSlot(point.list, point.slot) : int16_t(0),
            point.measure, layer};
}

bool load_for_moving(TGRAF& frame, const FramePlace& place) {
    if (!frame.fetch_GHFRAME(place.staff, place.measure, place.layer)) return false;
    frame.ReverseEnharmonicSpelling(place.staff, place.measure);
    frame.ID_tgfnotes(false);
    return true;
}

// `stored`: their records go too; else the frame is only a copy. Answers the index of the entry that follows.
int16_t leave_without_notes(TGRAF& frame, int16_t index, bool stored) {
    constexpr uint32_t kOnNotes = kHasChords | kHasLyrics | kHasArticulations | kHasNoteAlterations |
                                  kHasDotOrTieAlterations | kTiesFollowStem | kHasBeamExtensions |
                                  kHasBeamAlterations;
    TENTRY& entry = *frame.entry(index);
    if (entry.IsGraceNote()) return frame.DeleteTGFEntry(index, stored, stored, true), index;
    entry.flags = (entry.flags & ~(kNoteEntry | (stored ? 0 : kOnNotes))) | kFloatingRest;
    if (!stored) entry.flags2 &= uint16_t(~(kHasNoteExpressions | kHasSmartShapes));
    return int16_t(index + 1);
}

bool uncross(TENTRY& entry, ENOTE& note) {
    const bool was_crossed = note.has(kCrossStaffNote) && entry.flags & kHasCrossStaffNotes;
    note.set(kCrossStaffNote, false);
    return was_crossed && CROSSSTAF::Delete(entry.entnum, int16_t(note.id()));
}

// The picked notes go from the stored frame, but one on another staff only comes home; or all others go from
// a copy.
void del_seltgf(TGRAF& frame, const PickedNotes& picked, bool selected) {
    for (int16_t i = 0; TENTRY* entry = frame.entry(i);) {
        const bool had_notes = entry->is_note();
        int left = had_notes ? entry->numNotes : 0;
        for (auto n = int16_t(left - 1); n >= 0; --n) {
            ENOTE& note = entry->notes[n];
            if (picked.contains({entry->entnum, int16_t(note.id())}) != selected ||
                (selected && uncross(*entry, note)))
                continue;
            entry->DeleteTGFNote(n, selected, false);
            --left;
        }
        i = had_notes && !left ? leave_without_notes(frame, i, selected) : int16_t(i + 1);
    }
}

void save_tidied(TGRAF& frame, const FramePlace& place) {
    const TIMESIG metre(place.staff, place.measure);
    const EKeySig key(place.staff, place.measure);
    frame.set_positions(place.measure, 0, true);
    ReduceEntries(frame, metre, {});
    frame.tgf_resec(key);
    frame.harm_const(place.staff, place.measure, false, &key, true);
    frame.rebeam(metre, 0, LTGRAF::kWholeFrame, false, false);
    SaveFrame(frame, place.staff, place.measure, place.layer);
}

void take_out(const FramePlace& place, const PickedNotes* picked) {
    TGRAF frame;
    if (!picked) return void(del_GHFR(place.staff, place.measure, place.layer));
    if (!load_for_moving(frame, place)) return;
    del_seltgf(frame, *picked, true);
    save_tidied(frame, place);
}

void replace_frame(const TGRAF& source, const FramePlace& from, const FramePlace& to) {
    del_GHFR(to.staff, to.measure, to.layer);
    SaveCopyOfFrame(source, from, to);
    if (TGRAF copy; load_for_moving(copy, to)) save_tidied(copy, to);
}

// Of a copy: the stored rests stay.
void drop_outer_rests(TGRAF& frame, bool leading) {
    while (frame.CountEntries() && frame.entry(int16_t(frame.CountEntries() - 1))->is_rest())
        frame.DeleteTGFEntry(int16_t(frame.CountEntries() - 1), false, false, true);
    while (leading && frame.CountEntries() && frame.entry(0)->is_rest())
        frame.DeleteTGFEntry(0, false, false, true);
}

void put_in_a_row(TGRAF& source, TGRAF& destination, bool source_first, ODU start) {
    drop_outer_rests(source, true);
    if (!source_first) drop_outer_rests(destination, false);
    TGRAF &first = source_first ? source : destination, &second = source_first ? destination : source;
    first.relDur(start, true);
    second.relDur(first.CountEntries() ? first.CalcTotalElapsedDuration() : start, true);
}

// Fills the frame with what of the notes lies in the measure.
void em_krunch(int16_t staff, int16_t measure, ScrbList& notes, TGRAF& frame, bool quantize, bool key_changed,
               const EKeySig& key, const TIMESIG& metre) {
    constexpr int16_t kFinest = 32;  // ODU
    const StValue resolution(StandardQuantResolution, quantize ? StandardQuantResolution : kFinest);
    const ODU end = metre.CalcTotalDuration();
    notes.protocal();
    notes.dropout3(end);
    for (SCRBRECORD& note : notes) note.end = std::min(note.end, end);
    if (quantize) {
        notes.fq_quantize(end);
        notes.dropout3(end);
        if (GraceNoteMode == kDropShortNotes) notes.dropout();
        if (GraceNoteMode == kLengthenShortNotes) notes.expnd_min();
        notes.protocal();
    }
    notes.dropout2();
    notes.krunch(staff, measure, GetCurrentClef(staff, measure, 0), frame, key_changed, end, metre, key);
    frame.harm_const(staff, measure, false, &key, true);
}

void merge_frames(TGRAF source, const FramePlace& from, TGRAF old, const FramePlace& to,
                  EntryMoverOperation how) {
    const EKeySig source_key(from.staff, from.measure), key(to.staff, to.measure);
    if (how == kCopyBefore || how == kCopyAfter)
        put_in_a_row(source, old, how == kCopyBefore, GetMeasureStart(to.measure));
    ScrbList notes;
    tgf_smeb(old, notes, false, key);
    tgf_smeb(source, notes, true, source_key);

    NoteIDMap moved;
    TGRAF merged = RewriteFrame(notes, old, to, true, source_key.key != key.key, &moved);
    const bool in_place = from.staff == to.staff && from.measure == to.measure;
    if (CopyTGFDetails(source, from, merged, to, {.moved_notes = in_place ? &moved : nullptr}))
        SaveFrame(merged, to.staff, to.measure, to.layer);
}

}  // namespace

bool emover(const TMXMUSICPOINT& source, const TMXMUSICPOINT& destination, EntryMoverOperation operation,
            const PickedNotes* picked, int16_t layer) {
    const FramePlace from = place_of_point(source, layer), to = place_of_point(destination, layer);
    TGRAF taken;
    if (!from.staff || !load_for_moving(taken, from)) return from.staff != 0;
    if (operation == kDeleteNotes) return take_out(from, picked), true;
    const bool replaces = operation == kCopyReplacing || operation == kMoveReplacing;
    const bool in_a_row = operation == kCopyBefore || operation == kCopyAfter;
    const bool moves = operation == kMoveReplacing || operation == kMoveMerging;
    const bool in_place = from.staff == to.staff && from.measure == to.measure;
    if (!to.staff || !(replaces || in_a_row || moves || operation == kCopyMerging) || (in_place && !in_a_row))
        return true;

    if (picked) del_seltgf(taken, *picked, false);
    if (IsMirror(to.staff, to.measure)) conv_mirror({destination, destination});
    {
        const SSEntryTransfer transfer;
        if (TGRAF old; !replaces && load_for_moving(old, to))
            merge_frames(taken, from, old, to, operation);
        else
            replace_frame(taken, from, to);
    }
    if (moves) take_out(from, picked);
    return true;
}

bool ncrosser(const TMXMUSICPOINT& source, const TMXMUSICPOINT& destination, int16_t layer,
              const PickedNotes& picked) {
    const FramePlace from = place_of_point(source, layer);
    const int16_t staff = GetInstFromIUSlot(destination.list, destination.slot);
    TGRAF frame;
    if (!from.staff || !staff || !load_for_moving(frame, from)) return false;
    bool changed = false;
    for (int16_t i = 0; TENTRY* entry = frame.entry(i); ++i)
        for (int n = 0; entry->is_note() && n < entry->numNotes; ++n) {
            ENOTE& note = entry->notes[n];
            if (!picked.contains({entry->entnum, int16_t(note.id())})) continue;
            if (staff == from.staff) {
                changed |= uncross(*entry, note);
            } else {
                CROSSSTAF::SaveCross(entry->entnum, int16_t(note.id()), staff);
                entry->flags |= kHasCrossStaffNotes;
                note.set(kCrossStaffNote, changed = true);
            }
        }
    if (changed) SaveFrame(frame, from.staff, from.measure, layer);
    return changed;
}

bool kill_tupls(LTGRAF& frame, bool remove) {
    bool found = false;
    for (int16_t i = 0; TENTRY* entry = frame.entry(i); ++i) {
        if (!(entry->flags & kHasTuplets)) continue;
        found = true;
        if (!remove || !entry->entnum) continue;
        entry->flags &= ~kHasTuplets;
        TUPLETDEF::DeleteTupletDefs(entry->entnum);
    }
    return found;
}

TGRAF RewriteFrame(ScrbList notes, TGRAF old, const FramePlace& place, bool quantize, bool key_changed,
                   NoteIDMap* moved) {
    const auto [staff, measure, layer, span] = place;
    const SaveTranscriptionSettings run;
    const StValue mode(FQ_Mode, quantize ? kFloatingGridWithTuplets : kFixedGrid);
    const TIMESIG metre(staff, measure);
    TGRAF stored, written;
    stored.fetch_GHFRAME(staff, measure, layer);
    kill_tupls(old, true);
    SetMeasureBeats(measure, metre);
    em_krunch(staff, measure, notes, written, quantize, key_changed, EKeySig(staff, measure), metre);

    written.remasktgf(old, moved);
    for (int16_t i = 0; const TENTRY* entry = stored.entry(i); ++i)
        if (written.SearchTGF(entry->entnum) < 0) DeleteStoredEntry(entry->entnum);
    if (quantize) fq_tuplize(written, notes, GetCurrentClef(staff, measure, 0), staff, measure);
    written.set_positions(measure, 0, true);
    written.rebeam(metre, 0, LTGRAF::kWholeFrame, false, false);
    SaveFrame(written, staff, measure, layer);
    return written;
}
