// Plug-ins move notes, and copy music.
#include <vector>

#include "app/editing/clips/clip_files.h"
#include "app/editing/clips/copying.h"
#include "app/editing/clips/pasting.h"
#include "app/editing/current_region.h"
#include "app/editing/item_switches.h"
#include "app/editing/mass_edit.h"
#include "app/editing/shape_transfer.h"
#include "app/editing/voices/note_mover.h"
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/plug_in.h"
#include "app/shell/life/start_up.h"
#include "engine/engraving/items/lyric_lines.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_slots.h"

namespace {

// Nothing while the plug-in has picked none.
std::optional<PickedNotes> picked_by_plug_in;

int16_t staff_at(const PXCellPlace& place) {
    return MSPEC::Exist(place.measure) ? GetInstFromIUSlot(place.list, place.slot, kStaffTrack) : int16_t(0);
}

PickedNotes all_notes(int16_t staff, int16_t measure, int16_t layer) {
    TGRAF music;
    music.fetch_GHFRAME(staff, measure, layer);
    PickedNotes notes;
    for (int16_t i = 0; i < music.CountEntries(); ++i)
        for (int n = 0; n < music.entry(i)->numNotes; ++n)
            notes.insert({music.entry(i)->entnum, int16_t(music.entry(i)->notes[n].id())});
    return notes;
}

EntryMoverOperation possible(int16_t operation, int16_t staff, int16_t measure) {
    const bool is_empty = !GFHOLD::ExistGFHOLD(staff, measure);
    if (is_empty && operation == kCopyMerging) return kCopyReplacing;
    if (is_empty && operation == kMoveMerging) return kMoveReplacing;
    return EntryMoverOperation(operation);
}

void move_notes(const PXCellPlace& from, const PXCellPlace& to, int16_t operation, int16_t only_layer,
                bool whole) {
    const int16_t source_staff = staff_at(from), staff = staff_at(to);
    if (!source_staff || !staff || operation < kCopyReplacing || operation > kCrossToStaff) return;
    const TMXMUSICPOINT source{from.list, from.slot, from.measure, 0};
    const TMXMUSICPOINT target{to.list, to.slot, to.measure, 0};
    const EntryMoverOperation how = possible(operation, staff, to.measure);
    {
        const SSEntryTransfer shapes_follow;
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            if (only_layer >= 0 && layer != only_layer) continue;
            const bool takes_all = whole || !picked_by_plug_in;
            if (how == kCrossToStaff)
                ncrosser(source, target, layer,
                         whole ? all_notes(source_staff, from.measure, layer)
                               : picked_by_plug_in.value_or(PickedNotes()));
            else
                emover(source, target, how, takes_all ? nullptr : &*picked_by_plug_in, layer);
        }
    }
    picked_by_plug_in.reset();
    UpdateHyphensAndWordExtensions(true, true, 0, true);
}

// A token is a place in this list, from 1. Places that were given back have files without a name.
std::vector<LIBFILE> clips;

LIBFILE* find_clip(int32_t token) {
    if (token < 1 || size_t(token) > clips.size()) return nullptr;
    LIBFILE& clip = clips[size_t(token - 1)];
    return clip.GetFullPath().empty() ? nullptr : &clip;
}

void forget(LIBFILE& clip) {
    clip.DeleteOrvenaFile();
    clip = LIBFILE();
}

const StartUpStep kClipsOfPlugIns(
    Stage::kEngine, [] {},
    [] {
        for (LIBFILE& clip : clips)
            if (!clip.GetFullPath().empty()) forget(clip);
        clips.clear();
    });

}  // namespace

int32_t PX_SelectNote(const EXENTRY* entry, int16_t index) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        if (!entry) {
            if (picked_by_plug_in) picked_by_plug_in->clear();
            return 1;
        }
        const int32_t number = entry->number;
        if (!number) return 0;
        if (!picked_by_plug_in) picked_by_plug_in.emplace();
        for (int16_t n = 0; n < std::min<int>(entry->count, kMostNotes); ++n)
            if (index < 0 || n == index) picked_by_plug_in->insert({number, int16_t(entry->notes[n].id)});
        return 1;
    });
}

int32_t PX_NoteMover(const PXCellPlace* from, const PXCellPlace* to, int16_t operation, int16_t layer,
                     int16_t whole) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        if (from && to) move_notes(*from, *to, operation, layer, whole != 0);
        ClearCurrentRegion();
        return int32_t(from && to && staff_at(*from) && staff_at(*to));
    });
}

int32_t PX_CopyCutMusic(const EREGION* given, int32_t cut) {
    return ServePlugIn(cut ? PlugInNeeds::kChanges : PlugInNeeds::kDocument, [&]() -> int32_t {
        const auto region = RegionOfPlugIn(given);
        LIBFILE clip;
        if (!region || CreateClipFile(clip)) return 0;
        const CopyMode mode = !cut ? kCopyMusic : CoversAllStaves(*region) ? kCutMeasures : kCutMusic;
        if (!DoCopyCutMusic(*region, mode, clip)) {
            forget(clip);
            return 0;
        }
        const auto free =
            std::ranges::find_if(clips, [](const LIBFILE& place) { return place.GetFullPath().empty(); });
        const auto place = free == clips.end() ? clips.insert(free, clip) : free;
        *place = clip;
        return int32_t(place - clips.begin()) + 1;
    });
}

int32_t PX_InsertMergeMusic(int32_t token, const EREGION* given, int32_t insert) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        const LIBFILE* clip = find_clip(token);
        std::optional<TMXREGION> region = RegionOfPlugIn(given);
        return int32_t(clip && region && DoInsertMergeMusic(*region, !insert, MMMemDefaultOn(), *clip));
    });
}

int32_t PX_DisposeTmxClipFileToken(int32_t token) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        LIBFILE* clip = find_clip(token);
        if (clip) forget(*clip);
        return int32_t(clip != nullptr);
    });
}

const HostCalls kMovingCalls([](TamsorFuncs& table) {
    table.PX_SelectNote = PX_SelectNote;
    table.PX_NoteMover = PX_NoteMover;
    table.PX_CopyCutMusic = PX_CopyCutMusic;
    table.PX_InsertMergeMusic = PX_InsertMergeMusic;
    table.PX_DisposeTmxClipFileToken = PX_DisposeTmxClipFileToken;
});
