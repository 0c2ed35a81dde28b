#include "app/editing/clips/copying.h"

#include <algorithm>
#include <filesystem>

#include "app/editing/clearing.h"
#include "app/editing/clips/clip_files.h"
#include "app/editing/clips/clip_writer.h"
#include "app/editing/current_region.h"
#include "app/editing/measures/measures.h"
#include "app/shell/current_view.h"
#include "engine/layout/asks.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_flags.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/message_box.h"
#include "texts/2200-region-edits.h"

namespace {

std::vector<TMXREGION> runs_of_staves(const TMXREGION& region) {
    return region == GetCurrentRegion(false) ? GetCurrentRegionRuns() : std::vector{region};
}

// The old clip stays until the new one is whole.
ORVENA_ERROR write_clip(const clips::Selection& selection, LIBFILE& clip) {
    const StCurrentPart score(0);
    LIBFILE file;
    ORVENA_ERROR error = CreateClipFile(file);
    if (!error) error = WritePacketFile(file, kClipSegment, [&] { clips::WriteClip(file, selection); });
    if (error) {
        HardError(error, &file);
        file.DeleteOrvenaFile();
        return error;
    }
    std::error_code refused;
    std::filesystem::rename(file.GetFullPath(), clip.GetFullPath(), refused);
    // The folder for temporary files can be another one by now.
    if (refused) clip.SetFSSpec(file.GetFullPath());
    return 0;
}

bool cut(const TMXREGION& region, CopyMode mode) {
    CancellableEdit edit(kUndoCut);
    if (mode == kCutMeasures) {
        if (!MMDeleteRegion(region)) return false;
    } else {
        for (const TMXREGION& run : runs_of_staves(region))
            if (!MMEraseRegion(run, Gap::kRests, false)) return false;
        ApplyAutomaticSpacing(region);
        if (RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
    }
    edit.end();
    notices::times_settled(false);
    NewUpdateMusicView(kUpdateSoon);
    return true;
}

}  // namespace

bool DoCopyCutMusic(const TMXREGION& region, CopyMode mode, LIBFILE& clip) {
    clips::Selection selection{.region = region, .mode = mode};
    NormalizeMusicRegion(selection.region);
    for (const TMXREGION& run : runs_of_staves(region))
        for (const int16_t staff : RegionStaves(run))
            if (staff != kTapTempoStaff) selection.staves.push_back(staff);
    if (selection.staves.empty() || !MSPEC::Exist(selection.region.start.measure)) return false;
    return !write_clip(selection, clip) && (mode == kCopyMusic || cut(region, mode));
}

bool CopyCutMusic(const TMXREGION& region, bool cut, bool drag) {
    const CopyMode mode = !cut ? kCopyMusic : CoversAllStaves(region) ? kCutMeasures : kCutMusic;
    return DoCopyCutMusic(region, mode, ClipFile(drag));
}
