#include "app/midi/export.h"

#include <optional>
#include <utility>

#include "app/devices/ports/device_prefs.h"
#include "app/documents/asks.h"
#include "app/editing/care/status_dialog.h"
#include "app/midi/expressive_playback.h"
#include "app/mixer/transport/lively.h"
#include "app/shell/documents/bookmark.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/playback/files/play_file.h"
#include "engine/playback/run/play_state.h"
#include "engine/playback/run/playback.h"
#include "engine/playback/time/score_times.h"
#include "engine/records/callbacks.h"
#include "engine/records/tags.h"
#include "engine/records/view_kinds.h"
#include "engine/score/entries/created_entries.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/error_reports.h"
#include "texts/29590-midi-files.h"
#include "texts/4600-edits.h"

namespace {

// While it lives a run asks it whether to stop.
class ExportProgress {
public:
    explicit ExportProgress(const std::string& name) : status_(29590, name) {
        current_ = this;
        before_ = std::exchange(OrvenaCallBacks.stopsPlaying, [] { return current_->is_cancelled(); });
    }
    ~ExportProgress() { OrvenaCallBacks.stopsPlaying = before_; }

    bool is_cancelled() {
        status_.ShowOldDataCount(GetCurrentProcessMeasure());
        return status_.CheckStatusAbort() != OD_STAT_CONTINUE;
    }

private:
    inline static ExportProgress* current_;
    StatusDialog status_;
    bool (*before_)();
};

// kTemporaryStaves holds those of a region.
class StavesOfRegion {
public:
    explicit StavesOfRegion(const TMXREGION& region) {
        const QuietStore quiet;
        DeleteIUList(kTemporaryStaves, false);
        INSTUSED staff;
        for (int16_t slot = region.start.slot; slot <= region.end.slot; ++slot) {
            if (!GetInstFromIUSlot(region.start.list, slot, kAnyTrack, &staff)) break;
            AppendIU(kTemporaryStaves, 0, staff);
        }
    }
    ~StavesOfRegion() {
        const QuietStore quiet;
        DeleteIUList(kTemporaryStaves, false);
    }
};

PlayRequest request_for_export(WRITEMIDITYPE type, const TMXREGION* region) {
    PlayRequest request;
    request.mode = kPlayForExport;
    request.adjustPickup = true;
    request.staves = region || type == kPracticeMidi ? kTemporaryStaves : kScoreStaves;
    if (g_bUseMeasRangeForMIDIExport && (type == kSavedAsMidi || type == kMidiWithMaster)) {
        request.start = {gPlaybackSettings.m_stMeasPoint.measure, 0},
        request.startPass = gPlaybackSettings.m_stPass;
        request.end = {gPlaybackSettings.m_enMeasPoint.measure, 0},
        request.endPass = gPlaybackSettings.m_enPass;
    } else if (region) {
        request.start = {region->start.measure, 0};
        request.end = {int16_t(region->end.measure < INT16_MAX ? region->end.measure + 1 : 0), 0};
    }
    return request;
}

std::multimap<int16_t, std::string> markers_of_bookmarks() {
    std::multimap<int16_t, std::string> markers;
    for (eOtherKey key; key.SweepOthers(kBookmarkTag);)
        if (BOOKMARK mark; key.inci == 0 && mark.Load(key.cmper) && mark.viewKind == kScrollingView)
            markers.emplace(mark.where, FromDocumentText(mark.name));
    return markers;
}

MidiFilePlan plan_for_export(WRITEMIDITYPE type, const PlayRequest& request) {
    const bool from_top = request.start.measure == 1 && request.startPass <= 1;
    const auto tempo = from_top ? std::nullopt : ChaseODUandRTURatios(request.start, request.startPass);
    MidiFilePlan plan{.type = type,
                      .sendPatches = type == kPracticeMidi || GetPlayDefs_SendPatchesBeforePlay(),
                      .timeCode = type == kSavedAsMidi && (!g_bUseMeasRangeForMIDIExport || from_top),
                      .tempo = tempo.value_or(TempoRatios::of_document()).RTUtoODU,
                      .deviceName = MIDIPref_GetOutputDeviceNameForVirtChan};
    if (type == kSavedAsMidi) plan.format = g_nMIDIOptionsExportFormat;
    if (type == kSavedAsMidi && DoBookmarksToMarkers) plan.markers = markers_of_bookmarks();
    return plan;
}

// A run into a temporary file. PlayState is afterwards as it was before the first packet.
class ExportedRun : PLAYFILE {
public:
    ~ExportedRun() {
        file.CloseOrvenaFile();
        if (file.OrvenaFileExists()) file.DeleteOrvenaFile();
        if (!GetPlaybackON()) PlayState.Clear();
    }

    ORVENA_ERROR play(PlayRequest request, std::vector<PLAYPACKET>& packets) {
        if (!GetPlaybackFileName(kPlayToTemporaryFile)) return kNoTemporaryFolder;
        request.file = this;
        if (!playback(request)) return file.error ? kTemporaryStoreFailed : kMusicNotPlayed;
        if (init_pDISK(false, true)) return kTemporaryStoreFailed;
        const PLAYPACKET* packet = GetPlayPacket(kFirstPlayPacket);
        for (; packet && packet->time != kEndTime; packet = GetPlayPacket(kNextPlayPacket))
            packets.push_back(*packet);
        return packet ? 0 : kTemporaryStoreFailed;
    }
};

}  // namespace

ORVENA_ERROR WriteMidiFile(ORVENAFILE& file, WRITEMIDITYPE type, const TMXREGION* region, int arrangements,
                           bool general_midi) {
    const bool is_expressive = LivelyPlaybackPlugin && EnsureExpressiveStyle() != kNotExpressive;
    std::optional<Edit> taken_back;
    if (is_expressive && (type == kSavedAsMidi || type == kPlainMidi))
        taken_back.emplace(kUndoChange, kNoTool, true);
    std::optional<StavesOfRegion> staves;
    if (region && type != kPracticeMidi) staves.emplace(*region);
    if (is_expressive) ApplyExpressivePlayback();

    const PlayRequest request = request_for_export(type, region);
    MidiFilePlan plan = plan_for_export(type, request);
    plan.arrangements = arrangements, plan.generalMidi = general_midi;

    ExportProgress progress(file.CopyFileName());
    ExportedRun run;
    std::vector<PLAYPACKET> packets;
    const ORVENA_ERROR error = run.play(request, packets);
    if (progress.is_cancelled()) return kMidiExportCancelled;
    if (error) return error;
    const std::error_code said =
        platform::replace_file(file.GetFullPath(), MakeMidiFile(std::move(packets), PlayState, plan));
    file.system_error = system_error_number(said);
    return said ? kFileNotWritten : 0;
}

std::optional<std::string> ExportMidiFile(ORVENAFILE& file) {
    switch (const ORVENA_ERROR error = WriteMidiFile(file, kSavedAsMidi)) {
        case 0:
            return {};
        case kMidiExportCancelled:
            return HardGetString(kExportCancelled);
        case kMusicNotPlayed:
            return HardGetString(kExportNotPlayed);
        default:
            return ReasonOfFileError(error, file);
    }
}
