#include "app/tools/simple_entry/tuplets.h"

#include <algorithm>

#include "app/settings/simple_tuplet_dialog.h"
#include "app/tools/simple_entry/edited_frame.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "engine/score/durations.h"

namespace {

bool AskForSimpleTuplet(TUPLETDEF& tuplet) {
    const StCaretPause pause;
    KCSimpleTupletDialog dialog;
    dialog.Init(&tuplet);
    if (!dialog.DoModal()) return false;
    if (dialog.SaveAsDefault()) SetDefaultSimpleTuplet(tuplet);
    return true;
}

void RemoveTuplets(EditedFrame& frame, TENTRY& entry) {
    ODU growth;
    TUPLETDEF tuplet;
    for (int16_t i = 0; tuplet.LoadTupletDef(entry.entnum, i); ++i)
        growth += tuplet.total() - tuplet.reference();
    if (!CheckSimpleDuration(frame, growth)) return;
    TUPLETDEF::DeleteTupletDefs(entry.entnum);
    set_bits(entry.flags, kHasTuplets, false);
    frame.UpdatePositions();
}

// It takes in the entries that follow, unless one of them starts a tuplet itself.
void StartOverFollowingEntries(EditedFrame& frame, int16_t index, const TUPLETDEF& tuplet) {
    ODU written;
    for (int16_t i = index; i >= 0 && written < tuplet.total(); i = frame.NextEntryVoice(i)) {
        if (frame.entry(i)->flags & kHasTuplets) return;
        if (!frame.entry(i)->IsGraceNote()) written += frame.entry(i)->duration;
    }
    StartTuplet(frame, index, tuplet, int16_t(frame.CountEntries() - 1), tuplet.total() - written);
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

bool SimpleTuplet(EditedFrame& frame, int16_t index, bool ask) {
    TENTRY& entry = *frame.entry(index);
    if (entry.flags & kHasTuplets) {
        RemoveTuplets(frame, entry);
    } else if (!frame.EntryIsInTuplet(index) && !entry.IsGraceNote()) {
        const std::optional<TUPLETDEF> tuplet = ChooseSimpleTuplet(entry.duration, ask);
        if (!tuplet) return false;
        if (TupletFits(frame, entry.elldur, *tuplet)) StartOverFollowingEntries(frame, index, *tuplet);
    }
    return true;
}
