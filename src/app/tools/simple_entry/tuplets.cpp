#include "app/tools/simple_entry/tuplets.h"

#include <algorithm>

#include "app/editing/notes/rhythm.h"
#include "app/settings/tuplet_dialog.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "app/tools/simple_entry/overwriting.h"
#include "engine/score/entries/durations.h"

namespace {

bool AskForSimpleTuplet(TUPLETDEF& tuplet) {
    const StCaretPause pause;
    KCSimpleTupletDialog dialog;
    dialog.Init(&tuplet);
    if (!dialog.DoModal()) return false;
    if (dialog.SaveAsDefault()) SetDefaultSimpleTuplet(tuplet);
    return true;
}

// By how much written time its entries are too long for it.
ODU Excess(const LTGRAF& frame, const TupletRec& tuplet) {
    ODU written;
    for (int16_t i = tuplet.first; i >= 0 && i <= tuplet.last; i = frame.NextEntryVoice(i))
        if (!frame.entry(i)->IsGraceNote()) written += frame.entry(i)->duration;
    return written - tuplet.definition.total();
}

bool HasNotesBehind(const EditedFrame& frame, int16_t index) {
    return std::any_of(frame.entry(index) + 1, frame.entry(0) + frame.CountEntries(),
                       [](const TENTRY& entry) { return entry.is_note(); });
}

// For two in the time of three, which need more than their own: what follows moves, or rests there make room.
// False when neither is possible.
bool TakeTimeBehind(EditedFrame& frame, int16_t index, ODU time) {
    int16_t last = index;
    for (int16_t i = index; i >= 0; i = frame.NextEntryVoice(i)) last = i;
    if (CheckSimpleDuration(frame, frame.entry(last)->end() + time - frame.End())) return true;
    if (frame.entry(index)->IsVoice2() || RestsBehind(frame, index) < time) return false;
    const ODU duration = frame.entry(index)->duration;
    Overwrite(frame, index, duration + time);
    frame.entry(index)->duration = duration;
    frame.UpdatePositions();
    return true;
}

// It takes in the entries that follow, unless one of them starts a tuplet itself. A note that is too long for
// it stays behind, and rests complete it. Of a rest at its end there stays what notes behind it need to keep
// their time.
void StartOverFollowingEntries(EditedFrame& frame, int16_t index, const TUPLETDEF& tuplet) {
    const ODU start = frame.entry(index)->elldur;
    ODU written;
    int16_t last = frame.LastIndex();
    for (int16_t i = index; i >= 0 && written < tuplet.total(); i = frame.NextEntryVoice(i)) {
        TENTRY& entry = *frame.entry(i);
        if (entry.flags & kHasTuplets) return;
        if (entry.IsGraceNote()) continue;
        const ODU room = tuplet.total() - written;
        if (i > index && entry.is_note() && entry.duration > room) {
            if (!CheckSimpleDuration(frame, tuplet.reference() - written)) return TellThereIsNoRoom();
            last = int16_t(i - 1);
            break;
        }
        written += std::min(entry.duration, room);
        if (entry.duration < room) continue;
        const ODU left = entry.end() - start - tuplet.reference();
        if (left < 0 && !TakeTimeBehind(frame, i, -left)) return TellThereIsNoRoom();
        if (frame.entry(i)->is_note()) continue;
        frame.entry(i)->duration = room;
        if (HasNotesBehind(frame, i)) frame.InsertRestsBehind(i, left);
    }
    StartTuplet(frame, index, tuplet, last, tuplet.total() - written);
    MakeDurationsLegal(frame);
}

}  // namespace

std::optional<TUPLETDEF> ChooseSimpleTuplet(ODU duration, bool ask) {
    TUPLETDEF tuplet = GetDefaultSimpleTuplet();
    if (ask && !AskForSimpleTuplet(tuplet)) return {};
    if (!tuplet.symbolicDur) tuplet.symbolicDur = int16_t(duration.value);
    if (!tuplet.refDur) tuplet.refDur = int16_t(duration.value);
    if (tuplet.total() <= 0 || tuplet.reference() <= 0) return {};
    return tuplet;
}

bool TupletFits(const EditedFrame& frame, ODU start, const TUPLETDEF& tuplet) {
    return !sECheckExtraNotes || start + tuplet.reference() <= frame.Length();
}

void StartTuplet(EditedFrame& frame, int16_t index, const TUPLETDEF& tuplet, int16_t last, ODU rests) {
    frame.Store(index);
    tuplet.CreateTupletDef(frame.entry(index)->entnum);
    frame.entry(index)->flags |= kHasTuplets;
    // An odd length comes first, so that the others stand on the tuplet's beats.
    const ODU unit(tuplet.symbolicDur);
    if (rests > 0) last = frame.InsertRestsBehind(last, ODU(rests.value % unit.value));
    for (; rests >= unit; rests -= unit) last = frame.InsertRestsBehind(last, unit);
    frame.UpdatePositions();
}

int CountStrainedTuplets(const LTGRAF& frame) {
    return int(std::ranges::count_if(frame.tuplets, [&](const TupletRec& tuplet) {
        int16_t outermost;
        return Excess(frame, tuplet) > 0 ||
               (frame.EntryIsInTuplet(tuplet.first, &outermost) && outermost != tuplet.first);
    }));
}

bool RemoveTuplet(EditedFrame& frame, int16_t index, int16_t inci) {
    TENTRY& first = *frame.entry(index);
    TUPLETDEF tuplet;
    const auto found = std::ranges::find_if(
        frame.tuplets, [=](const TupletRec& one) { return one.first == index && one.inci == inci; });
    if (found == frame.tuplets.end() || !tuplet.LoadTupletDef(first.entnum, inci)) return false;

    const ODU growth = tuplet.total() - tuplet.reference();
    int16_t last = found->last, kept = last;
    ODU rests;
    for (; kept > index && rests < growth && IsPlainRest(*frame.entry(kept)); --kept)
        rests += frame.entry(kept)->duration;
    if (rests < growth && !CheckSimpleDuration(frame, growth - rests)) return TellThereIsNoRoom(), false;

    TUPLETDEF::DeleteTupletDef(first.entnum, inci);
    set_bits(first.flags, kHasTuplets, TUPLETDEF::ExistTupletDef(first.entnum));
    for (; last > kept; --last) frame.DeleteTGFEntry(last, true, true, false);
    frame.InsertRestsBehind(kept, rests - growth);
    frame.UpdatePositions();
    return true;
}

void SimpleTuplet(EditedFrame& frame, int16_t index, bool ask) {
    TENTRY& entry = *frame.entry(index);
    if (entry.flags & kHasTuplets) {
        while (RemoveTuplet(frame, index, 0)) {
        }
    } else if (!frame.EntryIsInTuplet(index) && !entry.IsGraceNote()) {
        const std::optional<TUPLETDEF> tuplet = ChooseSimpleTuplet(entry.duration, ask);
        if (!tuplet) return;
        if (TupletFits(frame, entry.elldur, *tuplet))
            StartOverFollowingEntries(frame, index, *tuplet);
        else
            TellThereIsNoRoom();
    }
}
