#include "app/tools/staves/staff_edits.h"

#include "app/editing/current_region.h"
#include "app/editing/measures/new_staves.h"
#include "app/editing/staves/deleted_staves.h"
#include "app/editing/staves/staff_distances.h"
#include "app/settings/staves/staff_attributes_dialog.h"
#include "app/shell/current_view.h"
#include "app/tools/selection_table.h"
#include "engine/layout/pages/even_systems.h"
#include "engine/layout/update.h"
#include "engine/playback/settings/play_spec_handler.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/top_staff.h"
#include "engine/score/time/regions.h"
#include "engine/store/asks.h"
#include "engine/store/notices.h"
#include "engine/store/undo/edits.h"
#include "platform/texts.h"
#include "texts/1000-staff-edits.h"

namespace {

// Ends an edit after which there are other staves than before.
bool show_other_staves(Edit& edit) {
    Force_UpdateLayout(!RecalcGlobals.autoUpdate);
    if (!edit.end()) return false;
    gPlaySpecHandler.Init();
    notices::times_settled(false);
    SetTamsorScrollRange();
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

int16_t audio_track() {
    for (const INSTUSED& slot : IULIST(kStudioStaves))
        if (slot.GetIUTrackType() == kAudioTrack) return slot.staff;
    return 0;
}

}  // namespace

bool DoStaffAttrDlg(uint16_t list, int16_t slot) {
    bool changed = false;
    StaffAttributesDialog(nullptr, list, slot ? slot : GetTopSlot(list), changed);
    if (!changed) return false;
    gPlaySpecHandler.Init();  // windows show names
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

bool DeleteStaves(const std::vector<ListedStaff>& staves, bool close_gap) {
    Edit edit(kUndoDeleteStaves);
    for (const auto [staff, list] : staves)
        if (CountInstruments(list, kStaffTrack) > 1)
            DeleteStaffAssociations(list, staff, kStaffTrack, close_gap);
    ShowMarksOfTopStaff(GetInstFromIUSlot(kScoreStaves, 1));
    // More of the smaller systems may find room on a page.
    if (RecalcGlobals.autoUpdate) SpaceSystemsEvenly({.resetDistances = true});
    SelectTable().deselect();
    ClearCurrentRegion();
    return show_other_staves(edit);
}

bool AddStavesAndUpdate(int16_t count, OVPU separation, int16_t slot) {
    const bool stack = IsStackSelection(GetCurrentRegion(false));
    Edit edit(kUndoAddStaves);
    AddStaves(kScoreStaves, count, separation, slot, false);
    if (!show_other_staves(edit)) return false;
    TMXREGION region = GetCurrentRegion(false);
    if (stack) SetToStackSelection(region), SetCurrentRegion(region);
    return true;
}

bool DoSortStaves(uint16_t list) {
    Edit edit(kUndoSortStaves);
    return SortStaves(list) && show_other_staves(edit);
}

bool HasAudioTrack() { return audio_track() != 0; }

bool AddRemoveAudioTrack(bool remove) {
    const int16_t old = audio_track();
    if (old && !remove) return false;
    Edit edit(old ? kUndoDeleteStaves : kUndoAddStaves);
    if (old) {
        DeleteStaffAssociations(kStudioStaves, old, kAudioTrack, true);
    } else {
        if (!INSTUSED::Exist(kStudioStaves, 0)) INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
        INSTUSED track;
        track.staff = STAFFSPEC::GetNewStaffNumber(kAudioTrack, 0);
        track.SetIUTrackType(kAudioTrack);
        if (track.staff <= 0) return false;
        STAFFSPEC(kAudioTrack).SaveStaffSpec(track.staff);
        constexpr int16_t kBelowTapTempo = 2;
        InsertIU(kStudioStaves, kBelowTapTempo, track);
    }
    return show_other_staves(edit);
}
