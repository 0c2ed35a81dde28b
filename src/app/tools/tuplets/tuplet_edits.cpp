#include "app/tools/tuplets/tuplet_edits.h"

#include "app/editing/notes/entry_actions.h"
#include "app/settings/tuplet_dialog.h"
#include "app/shell/current_view.h"
#include "app/shell/tool_messages.h"
#include "app/tools/music_menu.h"
#include "engine/engraving/beams/tuplet_signs.h"
#include "engine/layout/spacing/spacing.h"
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

// All that follows in the measure stands at other times now.
void finish_retiming(Edit& edit, int16_t staff, int16_t measure) {
    TMXREGION region = MakeStackRegion(kScoreStaves, measure, measure);
    region.start.slot = region.end.slot = GetIUSlotFromInst(kScoreStaves, staff);
    RebeamRegion(region);
    ApplyAutomaticSpacing(measure, measure, staff);
    edit.end();
    notices::times_settled(false);
    NewUpdateMusicView(kUpdateNow);
}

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
    Edit edit(kUndoEditTuplet);
    tuplet.SaveTupletDef(which.entry, which.index);
    if (tuplet.total() != before.total() || tuplet.reference() != before.reference())
        return finish_retiming(edit, which.staff, which.measure);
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

    Edit edit(kUndoNewTuplet);
    const int16_t index = tuplet.CreateTupletDef(number);
    if (index < 0) return -1;
    mark_entry(number);
    finish_retiming(edit, staff, measure);
    return index;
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
    Edit edit(kUndoDeleteTuplet);
    if (!TUPLETDEF::DeleteTupletDef(which.entry, which.index)) return;
    mark_entry(which.entry);
    finish_retiming(edit, which.staff, which.measure);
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
