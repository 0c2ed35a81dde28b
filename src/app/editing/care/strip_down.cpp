#include "app/editing/care/strip_down.h"

#include <optional>

#include "app/editing/care/asks.h"
#include "app/editing/care/integrity.h"
#include "app/editing/care/status_dialog.h"
#include "app/editing/care/text_references.h"
#include "app/editing/care/unused_data.h"
#include "app/editing/clearing.h"
#include "app/editing/measures/measure_items.h"
#include "app/editing/measures/staff_items.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/libraries/definitions/duplicates.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/measure_rests.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/pages/part_specs.h"
#include "engine/score/staves/staff_list_making.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/staves/style_removing.h"

namespace {

void remove_all_measures() {
    const TMXREGION all = MakeStackRegion(kScoreStaves, 1, CountMeasures());
    DeleteInstMeasDetails(all, Reach::kEverything);
    DeleteGFHOLD(all, Reach::kEverything, Gap::kRests);
    DeleteMultiMeasureRests(1, CountMeasures());
    // They would shrink to nothing with their measures.
    const MeasNumbRegionListEditor number_regions;
    const std::vector<int16_t> staves = AllStaves();
    for (int16_t measure = CountMeasures(); measure > 0; --measure) {
        DeleteMeasureBasedOthers(measure, true);
        for (const int16_t staff : staves) FLOATS::Delete(staff, measure);
        MSPEC::Delete(measure);
    }
    number_regions.SaveMeasNumbRegionList();
}

std::optional<INSTUSED> first_audio_slot() {
    for (const INSTUSED& slot : IULIST(kStudioStaves))
        if (slot.GetIUTrackType() == kAudioTrack) return slot;
    return {};
}

void remove_all_staff_lists() {
    UnOptimizeStaves(1, 0);
    DeleteIUList(kScoreStaves, true);
    for (uint16_t list = kFirstStaffSet; list <= kLastStaffSet; ++list) DeleteIUList(list, true);
    for (uint16_t list = kStudioStaves; list <= kLastStudioSet; ++list) DeleteIUList(list, true);
    DeleteExistingStaffLists();
}

void remove_what_is_unused(int16_t audio_track) {
    StatusDialog status(StatusDialog::kNeverShown);
    REMOVE_STUFF unused(status);
    CLEANUP_STATS stats;
    const bool stopped = unused.DeleteUnusedStaves(audio_track) || unused.DeleteUnusedGFHOLD() ||
                         unused.DeleteUnusedFrames() || unused.DeleteUnusedEntries() ||
                         unused.DeleteUnusedSmartShapes() || StripUnusedFonts(&unused) ||
                         StripDupLibItems().StripDuplicateLibElements(true, true, true, true) ||
                         MendDocument(stats, status);
    if (!stopped) CheckTextReferences(true, true);
}

}  // namespace

void StripDownOrvenaFile(bool remove_measures) {
    RemoveAllParts();
    const std::optional<INSTUSED> audio =
        remove_measures || AllowMultipleAudioTracks() ? std::nullopt : first_audio_slot();
    RemoveAllStaffStyles();
    if (remove_measures) remove_all_measures();
    remove_all_staff_lists();
    remove_what_is_unused(audio ? audio->staff : int16_t(0));
    STAFFSPEC_BASE::DeleteStaffSpec(0);
    if (audio) InsertIU(kStudioStaves, 1, *audio);
}
