#include "app/tools/tuplets/tuplet_edits.h"

#include <algorithm>

#include "app/editing/mass_edit.h"
#include "app/editing/notes/entry_actions.h"
#include "app/settings/tuplet_dialog.h"
#include "app/shell/current_view.h"
#include "app/shell/tool_messages.h"
#include "app/tools/music_menu.h"
#include "app/tools/simple_entry/new_entries.h"
#include "app/tools/simple_entry/options.h"
#include "engine/engraving/beams/tuplet_signs.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/score/frames/frame.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/regions.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/2400-tuplet-edits.h"

namespace {

using platform::command;

constexpr int16_t kTupletContextMenu = 18022;

// What the context menu sets, and shows as set.
constexpr std::pair<platform::Command, TupletFlag> kTupletSwitches[] = {
    {command("xTuA"), kTupletOutsideStaff},
    {command("xTuD"), kTupletFullDuration},
    {command("xTuM"), kTupletMetricCentre},
    {command("xTuL"), kTupletLevel}};
constexpr std::pair<platform::Command, TupletBracket> kTupletBrackets[] = {
    {command("xTuN"), kNoTupletBracket}, {command("xTuS"), kTupletCurve}, {command("xTuB"), kTupletStraight}};
constexpr std::pair<platform::Command, TupletPlace> kTupletPlaces[] = {{command("xTum"), kTupletManual},
                                                                       {command("xTub"), kTupletStemSide},
                                                                       {command("xTun"), kTupletNoteSide},
                                                                       {command("xTua"), kTupletAbove},
                                                                       {command("xTul"), kTupletBelowNotes}};

TupletPlace other_side(const TUPLETDEF& tuplet, const TupSelection& which) {
    constexpr TupletPlace kOpposites[] = {kTupletManual, kTupletNoteSide, kTupletStemSide, kTupletBelowNotes,
                                          kTupletAbove};
    const TupletPlace place = tuplet.placement();
    // Over words it stands above, wherever the stems are.
    if (place == kTupletStemSide && which.above && HENTRY(which.entry).flags & kHasLyrics)
        return kTupletBelowNotes;
    return CanFlipTuplet(tuplet) && place < std::size(kOpposites) ? kOpposites[place] : place;
}

// Those that reach over the end of a tuplet.
int count_cut_notes(const TGRAF& frame) {
    int count = 0;
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        const TENTRY& entry = *frame.entry(i);
        double length = entry.duration.value;
        for (const TupletRec& tuplet : frame.tuplets)
            if (tuplet.first <= i && i <= tuplet.last &&
                entry.IsVoice2() == frame.entry(tuplet.first)->IsVoice2())
                length *= double(tuplet.definition.reference()) / double(tuplet.definition.total());
        count += !entry.IsGraceNote() && entry.actdur.value + 2 < length;
    }
    return count;
}

// With the rests that its tuplets still lack.
ODU completed_length(const TGRAF& frame) {
    ODU end = frame.CalcTotalElapsedDuration();
    for (const TupletRec& tuplet : frame.tuplets)
        if (const TENTRY& first = *frame.entry(tuplet.first); !first.IsGraceNote())
            end = std::max(end, first.elldur + tuplet.span);
    return end;
}

// A change of tuplets, after which all that follows in the measure stands at other times.
class Retiming {
public:
    Retiming(int32_t undo_name, int32_t entry, int16_t staff, int16_t measure)
        : entry_(entry), staff_(staff), measure_(measure), before_(frame()), edit_(undo_name) {}

    // False, and the change is taken back, where the measure has no room for it.
    bool finish() {
        const TGRAF now = frame();
        const ODU room = std::max(TIMESIG(staff_, measure_).CalcTotalDuration(), completed_length(before_));
        if (sECheckExtraNotes &&
            (completed_length(now) > room + 1 || count_cut_notes(now) > count_cut_notes(before_)))
            return TellThereIsNoRoom(), false;

        TMXREGION region = MakeStackRegion(kScoreStaves, measure_, measure_);
        region.start.slot = region.end.slot = GetIUSlotFromInst(kScoreStaves, staff_);
        RebeamRegion(region);
        ApplyAutomaticSpacing(measure_, measure_, staff_);
        edit_.end();
        notices::times_settled(false);
        NewUpdateMusicView(kUpdateNow);
        return true;
    }

private:
    // That holds the entry.
    TGRAF frame() const {
        TGRAF frame;
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (frame.fetch_GHFRAME(staff_, measure_, layer) && frame.SearchTGF(entry_) >= 0) return frame;
        return {};
    }

    const int32_t entry_;
    const int16_t staff_, measure_;
    const TGRAF before_;
    CancellableEdit edit_;
};

void mark_entry(int32_t number) {
    HENTRY entry(number);
    set_bits(entry.flags, kHasTuplets, TUPLETDEF::ExistTupletDef(number));
    entry.SaveEntry();
}

void change_tuplet(const TupSelection& which, auto change) {
    TUPLETDEF before;
    if (!before.LoadTupletDef(which.entry, which.index)) return;
    TUPLETDEF tuplet = before;
    change(tuplet);
    if (tuplet == before) return;
    if (tuplet.total() != before.total() || tuplet.reference() != before.reference()) {
        Retiming change(kUndoEditTuplet, which.entry, which.staff, which.measure);
        tuplet.SaveTupletDef(which.entry, which.index);
        change.finish();
        return;
    }
    Edit edit(kUndoEditTuplet);
    tuplet.SaveTupletDef(which.entry, which.index);
    edit.end();
    NewUpdateMusicView(kUpdateSoon);
}

void DoTupletEdit(platform::Command chosen, const TupSelection& which) {
    change_tuplet(which, [&](TUPLETDEF& tuplet) {
        for (const auto& [code, flag] : kTupletSwitches)
            if (code == chosen) tuplet.tupFlags ^= flag;
        for (const auto& [code, bracket] : kTupletBrackets)
            if (code == chosen) tuplet.set_bracket(bracket);
        for (const auto& [code, place] : kTupletPlaces)
            if (code == chosen) tuplet.set_placement(place);
        if (chosen == command("xTuF")) tuplet.set_placement(other_side(tuplet, which));
    });
}

}  // namespace

int16_t NewTuplet(int32_t number, int16_t staff, int16_t measure) {
    HENTRY entry;
    if (!entry.LoadEntry(number) || TUPLETDEF::ExistTupletDef(number, TUPLETDEF::kMostOnEntry - 1)) return -1;
    TUPLETDEF tuplet(DefaultTuplet);
    tuplet.symbolicNum = 3, tuplet.refNum = 2;
    tuplet.symbolicDur = tuplet.refDur = UsualTupletDuration(ODU(entry.duration));
    if (!TupletDialog(nullptr, tuplet)) return -1;

    Retiming change(kUndoNewTuplet, number, staff, measure);
    const int16_t index = tuplet.CreateTupletDef(number);
    if (index < 0) return -1;
    mark_entry(number);
    return change.finish() ? index : int16_t(-1);
}

void EditTuplet(const TupSelection& which) {
    change_tuplet(which, [](TUPLETDEF& tuplet) { TupletDialog(nullptr, tuplet); });
}

void ResetTuplet(const TupSelection& which) {
    change_tuplet(which, [](TUPLETDEF& tuplet) {
        TUPLETDEF usual(DefaultTuplet);
        usual.symbolicNum = tuplet.symbolicNum, usual.symbolicDur = tuplet.symbolicDur;
        usual.refNum = tuplet.refNum, usual.refDur = tuplet.refDur;
        tuplet = usual;
    });
}

void DeleteTuplet(const TupSelection& which) {
    Retiming change(kUndoDeleteTuplet, which.entry, which.staff, which.measure);
    if (!TUPLETDEF::DeleteTupletDef(which.entry, which.index)) return;
    mark_entry(which.entry);
    change.finish();
}

platform::Command TP_ContextMenu(const TupSelection& which, EHPOINT place) {
    TUPLETDEF tuplet;
    if (!tuplet.LoadTupletDef(which.entry, which.index)) return UTamsorContextMenu::kNothingChosen;
    return OpenMenuOverMusic(place, kTupletContextMenu, [&](UTamsorContextMenu& menu) {
        for (const auto& [code, flag] : kTupletSwitches) menu.CheckItem(code, tuplet.tupFlags & flag);
        for (const auto& [code, bracket] : kTupletBrackets) menu.CheckItem(code, tuplet.bracket() == bracket);
        for (const auto& [code, side] : kTupletPlaces) menu.CheckItem(code, tuplet.placement() == side);
        menu.SetItemEnabled(command("xTuF"), other_side(tuplet, which) != tuplet.placement());
    });
}

void DoTP_ContextMenuCommand(platform::Command chosen, const TupSelection& which) {
    if (chosen == command("xTuE")) return EditTuplet(which);
    if (chosen == command("xTuR")) return ResetTuplet(which);
    if (chosen == command("xTuX")) return DeleteTuplet(which);
    DoTupletEdit(chosen, which);
}
