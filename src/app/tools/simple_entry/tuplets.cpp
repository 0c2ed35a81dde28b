#include "app/tools/simple_entry/tuplets.h"

#include <algorithm>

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

// A rest that reaches over the end of the tuplet on this entry is cut off there. No time changes by that.
void TrimLastRest(EditedFrame& frame, int16_t index) {
    const auto tuplet = std::ranges::find(frame.tuplets, index, &TupletRec::first);
    if (tuplet == frame.tuplets.end()) return;
    TENTRY& last = *frame.entry(tuplet->last);
    const ODU excess = Excess(frame, *tuplet);
    if (last.is_note() || excess <= 0 || last.duration - excess < kShortestEntry) return;
    last.duration -= excess;
    MakeDurationsLegal(frame);
    frame.UpdatePositions();
}

// It takes in the entries that follow, unless one of them starts a tuplet itself. A note that is too long for
// it stays behind, and rests complete it.
void StartOverFollowingEntries(EditedFrame& frame, int16_t index, const TUPLETDEF& tuplet) {
    ODU written;
    int16_t last = frame.LastIndex();
    for (int16_t i = index; i >= 0 && written < tuplet.total(); i = frame.NextEntryVoice(i)) {
        const TENTRY& entry = *frame.entry(i);
        if (entry.flags & kHasTuplets) return;
        if (entry.IsGraceNote()) continue;
        if (i > index && entry.is_note() && written + entry.duration > tuplet.total()) {
            if (!CheckSimpleDuration(frame, tuplet.reference() - written)) return;
            last = int16_t(i - 1);
            break;
        }
        written += entry.duration;
    }
    StartTuplet(frame, index, tuplet, last, tuplet.total() - written);
    TrimLastRest(frame, index);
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
    if (!tuplet.LoadTupletDef(first.entnum, inci) ||
        !CheckSimpleDuration(frame, tuplet.total() - tuplet.reference()))
        return false;
    TUPLETDEF::DeleteTupletDef(first.entnum, inci);
    set_bits(first.flags, kHasTuplets, TUPLETDEF::ExistTupletDef(first.entnum));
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
        if (tuplet && TupletFits(frame, entry.elldur, *tuplet))
            StartOverFollowingEntries(frame, index, *tuplet);
    }
}
