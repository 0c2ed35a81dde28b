#include "app/editing/region_pass.h"

#include <algorithm>
#include <optional>

#include "app/dialogs/dialog.h"
#include "app/editing/clearing.h"
#include "app/editing/measures/measure_items.h"
#include "app/editing/measures/new_staves.h"
#include "app/editing/measures/staff_items.h"
#include "app/editing/notes/entry_items.h"
#include "app/editing/notes/layer_swap.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/notes/tied_notes.h"
#include "app/editing/notes/ties.h"
#include "app/editing/shape_transfer.h"
#include "app/editing/voices/explode.h"
#include "app/editing/voices/retranscribe.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/staff_styles.h"

namespace {

bool ConvMirrorWarnDlg() { return TamsorModalDialogInt(13847) == 1; }

void edit_entries(const TMXREGION& in_measure, const MMMem& what) {
    for (const int16_t layer : LayersWithin(Reach::kSelection))
        if (what.entryAction.active)
            edit_eEnts(in_measure, what.entryAction, layer);
        else if (what.lyricBeaming)
            lybeam_eEnts(in_measure, *what.lyricBeaming, layer);
    if (what.convertMirrors && !what.entryAction.active) conv_mirror(in_measure);
}

// Where implode and explode write; new staves are made for it. Slot 0 when there is no room.
TMXMUSICPOINT make_target(const TMXREGION& region, const MMMem& what) {
    const bool explodes = what.explode == kExplodeOntoNewStaves;
    int16_t staff = what.explode == kExplodeOntoStaff ? what.explodeTarget : int16_t(0);
    for (int i = 0; i < (explodes ? what.explodeStaves : what.implode == kImplodeOntoNewStaff); ++i) {
        const int16_t clef = GetClefForNewExplodedStaff(explodes ? i : -1);
        const int16_t made = MMAppendInst({.clef = &clef}, 0, false);
        if (!made) return {};
        if (i == 0) staff = made;
    }
    return staff ? TMXMUSICPOINT{kScoreStaves, GetIUSlotFromInst(kScoreStaves, staff), 0, 0} : region.start;
}

void regroup_voices(const TMXREGION& in_measure, const MMMem& what, TMXMUSICPOINT target) {
    target.measure = in_measure.start.measure, target.odu = 0;
    for (const int16_t layer : LayersWithin(Reach::kSelection)) {
        if (what.implode) ImplodeMusic(in_measure, target, what.implode, layer);
        if (what.explode) ExplodeMusic(in_measure, target, layer);
    }
}

void clamp_width(const TMXREGION& in_measure, const LAYOUT_OPTIONS& options) {
    SpaceMeasureByTime(in_measure.start.measure, options);
    ClearRegionEntryPositions(in_measure, options.GetManualMode() == kManualCleared,
                              options.graceManualMode != kManualIgnored);
}

// Answers the next measure to space: those under a multimeasure rest stay as they are.
int16_t space(const TMXREGION& in_measure, const LAYOUT_OPTIONS& options) {
    if (options.layoutType == kBeatSpacing) ApplyBeatSpacing(options, in_measure);
    if (options.layoutType == kNoteSpacing) ApplyNoteSpacing(options, in_measure);
    if (options.layoutType == kClampWidths) clamp_width(in_measure, options);
    MULTIMEASREST rest;
    return options.layoutType != kClampWidths && rest.Load(in_measure.start.measure) ? rest.endMeasure
                                                                                     : int16_t(0);
}

}  // namespace

bool MMEditEdit(const TMXREGION& region, const MMMem& what, const LayerSwap* swap) {
    if (what.convertMirrors && !ConvMirrorWarnDlg()) return false;
    const std::vector<int16_t> measures = RegionMeasures(region);
    std::optional<Progress> progress;
    if (measures.size() > 1) progress.emplace(region, int32_t(measures.size()));
    const bool regroups = (what.implode || what.explode) && !what.entryAction.active;
    const TMXMUSICPOINT target = regroups ? make_target(region, what) : TMXMUSICPOINT();
    if ((regroups && !target.slot) || (what.retranscribe && !retranscribe(region))) return false;
    if (what.entryAction.active) TransposeTiedNotes(region, what.entryAction);
    const SSEntryTransfer transfer;
    int16_t next_to_space = 0;
    for (const int16_t measure : measures) {
        if (progress && !progress->step(0, measure)) return false;
        TMXREGION in_measure;
        IntersectOrvenaRegion(in_measure, region, measure);
        edit_entries(in_measure, what);
        if (regroups) regroup_voices(in_measure, what, target);
        if (what.spacing && measure >= next_to_space) next_to_space = space(in_measure, *what.spacing);
        if (swap) swap_LAYERS(in_measure, *swap);
    }
    if (what.checkTies && !check_ties(region)) return false;
    return true;
}

bool MMEditErase(const TMXREGION& region, const MMMem& what, int32_t undo_name, bool close_gap) {
    CancellableEdit edit(undo_name);
    const std::vector<int16_t> measures = RegionMeasures(region);
    Progress progress(region, int32_t(measures.size()));
    if (what.entryAction.active) ShortenSlurs(region, Reach::kSelection);
    DeleteSelectedInstMeasDetails(region, what.staffItems);
    if (CoversAllStaves(region))
        for (const int16_t measure : measures) DeletePartialOthers(what.measureItems, measure);
    else if (what.measureItems.has(kTempoItem))
        TempoDef::Delete(region);
    if (!what.entryAction.active)
        del_eEdetail(region, what.entryItems);
    else if (!DeleteGFHOLD(region, Reach::kSelection, close_gap ? Gap::kClosed : Gap::kRests, &progress))
        return false;
    if (what.clearStaffStyles) ClearStaffStylesFromRegion(region);
    edit.end();
    return true;
}
