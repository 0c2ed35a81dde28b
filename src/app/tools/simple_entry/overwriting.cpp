#include "app/tools/simple_entry/overwriting.h"

#include <algorithm>

#include "app/editing/notes/rhythm.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/tuplets.h"

namespace {

// Times inside of tuplets are rounded.
constexpr ODU kTolerance = 5;

bool HasLength(const TupletRec& tuplet) {
    return tuplet.definition.total() > 0 && tuplet.definition.reference() > 0;
}

// Null when the entry is in none. They are sorted from the outermost in.
const TupletRec* InnermostTuplet(const EditedFrame& frame, int16_t index) {
    const TupletRec* found = nullptr;
    for (const TupletRec& tuplet : frame.tuplets)
        if (tuplet.first <= index && index <= tuplet.last && !frame.entry(tuplet.first)->IsVoice2() &&
            HasLength(tuplet))
            found = &tuplet;
    return found;
}

// The entry behind this one in the first voice; -1 when there is none.
int16_t Follower(const EditedFrame& frame, int16_t index) {
    do ++index;
    while (frame.entry(index) && frame.entry(index)->IsVoice2());
    return frame.entry(index) ? index : int16_t(-1);
}

// A second voice that it launched is then launched by the entry before it.
void DeleteFollower(EditedFrame& frame, int16_t index) {
    const int16_t gone = Follower(frame, index);
    frame.ReleaseTiesTo(gone);
    frame.ReleaseSlurs(gone);
    frame.entry(index)->flags |= frame.entry(gone)->flags & kLaunchesVoice2;
    frame.DeleteTGFEntry(gone, true, true, false);
    frame.UpdatePositions();
}

}  // namespace

int16_t FindEntryAt(const EditedFrame& frame, ODU position) {
    for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i)
        if (!entry->IsVoice2() && !entry->IsGraceNote() && position + kTolerance < entry->end()) return i;
    return frame.CountEntries();
}

ODU PlaceToEnter(const EditedFrame& frame, ODU position) {
    if (!gSimpleLaunchLayerMidMeas) position = std::min(position, frame.End());
    const int16_t index = FindEntryAt(frame, position);
    if (position % kShortestPiece == 0 || frame.EntryIsInTuplet(index)) return position;
    const ODU start = frame.entry(index) ? frame.entry(index)->elldur : frame.End();
    return std::max(start, frame.metre.GetBeatStart(frame.metre.FindBeat(position)));
}

int16_t CutEntryAt(EditedFrame& frame, ODU position) {
    const int16_t index = FindEntryAt(frame, position);
    const TENTRY* entry = frame.entry(index);
    if (!entry || position - entry->elldur < kShortestEntry || frame.EntryIsInTuplet(index)) return index;
    frame.ReleaseTiesFrom(index);
    Overwrite(frame, index, position - entry->elldur);
    MakeDurationsLegal(frame);
    return FindEntryAt(frame, position);
}

ODU RoomFrom(const EditedFrame& frame, int16_t index) {
    const ODU start = frame.entry(index)->elldur;
    const TupletRec* tuplet = InnermostTuplet(frame, index);
    if (!tuplet) return frame.Length() - start;
    const ODU left = frame.entry(tuplet->first)->elldur + tuplet->span - start;
    const int64_t written =
        scaled(left.value, tuplet->definition.total().value, std::max(tuplet->span.value, 1));
    return ODU(scaled(written, 1, kShortestPiece.value) * kShortestPiece.value);
}

bool DissolveTupletAt(EditedFrame& frame, int16_t index) {
    const auto outermost = std::ranges::find(frame.tuplets, index, &TupletRec::first);
    if (outermost == frame.tuplets.end() || frame.entry(index)->IsGraceNote()) return false;
    const TupletRec tuplet = *outermost;
    int followers = 0;
    for (int16_t i = index; (i = Follower(frame, i)) >= 0 && i <= tuplet.last;) ++followers;
    while (followers-- > 0) DeleteFollower(frame, index);

    TENTRY& first = *frame.entry(index);
    TUPLETDEF::DeleteTupletDefs(first.entnum);
    set_bits(first.flags, kHasTuplets, false);
    if (HasLength(tuplet)) first.duration = tuplet.definition.reference();
    frame.UpdatePositions();
    return true;
}

void Overwrite(EditedFrame& frame, int16_t index, ODU length) {
    ODU covered = frame.entry(index)->duration;
    // A rest that is alone and too long stands for an empty measure.
    if (frame.CountEntries() == 1 && frame.entry(0)->is_rest() && covered > frame.Length()) covered = length;
    const ODU left_over = covered - length;

    for (int16_t next; covered < length && (next = Follower(frame, index)) >= 0;) {
        if (DissolveTupletAt(frame, next)) ChangePitch(frame, next, std::nullopt, false);
        TENTRY& entry = *frame.entry(next);
        if (!entry.IsGraceNote()) covered += entry.duration;
        // The time stays with the overwritten entry, so that the tuplets behind it keep their entries.
        if (covered - length < kShortestEntry) {
            frame.entry(index)->duration = covered;
            DeleteFollower(frame, index);
        } else {
            frame.ReleaseTiesTo(next);
            entry.duration = covered - length;
        }
    }
    frame.entry(index)->duration = length;
    if (left_over >= kShortestEntry) frame.InsertRest(int16_t(index + 1), left_over);
    frame.UpdatePositions();
}

ODU RestsBehind(const EditedFrame& frame, int16_t index) {
    const TupletRec* tuplet = InnermostTuplet(frame, index);
    ODU length;
    for (int16_t next = index; (next = Follower(frame, next)) >= 0;) {
        if (frame.entry(next)->is_note() || InnermostTuplet(frame, next) != tuplet) return length;
        length += frame.entry(next)->duration;
    }
    const TENTRY& entry = *frame.entry(index);
    return RoomFrom(frame, index) - (entry.IsGraceNote() ? ODU(0) : entry.duration);
}

bool TakeFromRestsAtEnd(EditedFrame& frame, int16_t index, ODU time) {
    const TupletRec* tuplet = InnermostTuplet(frame, index);
    if (!tuplet) return false;
    int16_t last = tuplet->last, kept = last;
    ODU rests;
    for (; kept > index && rests < time; --kept) {
        const TENTRY& rest = *frame.entry(kept);
        if (!IsPlainRest(rest) || rest.IsVoice2() || InnermostTuplet(frame, kept) != tuplet) break;
        rests += rest.duration;
    }
    if (rests < time) return false;
    for (; last > kept; --last) frame.DeleteTGFEntry(last, true, true, false);
    frame.InsertRestsBehind(kept, rests - time);
    return true;
}

void MakeDurationsLegal(EditedFrame& frame) {
    for (int16_t i = 0; TENTRY* entry = frame.entry(i); ++i) {
        ODU longest;
        if (entry->IsVoice2() || entry->IsGraceNote() || legaldur(entry->duration, &longest, true)) continue;
        if (entry->flags2 & kInTuplet) {
            if (longest > 0) frame.InsertRestsBehind(i, std::exchange(entry->duration, longest) - longest);
        } else {
            const ODU start = entry->elldur;
            ReduceEntries(frame, frame.metre, {.from = start, .to = start});
        }
        frame.UpdatePositions();
    }
}
