#include "app/tools/mirrors/mirror_edits.h"

#include <algorithm>
#include <vector>

#include "app/editing/current_region.h"
#include "app/editing/mass_edit.h"
#include "app/editing/notes/mirrors.h"
#include "app/shell/current_view.h"
#include "app/tools/mirrors/mirror_attributes_dialog.h"
#include "app/tools/mirrors/mirror_shards_dialog.h"
#include "app/tools/mirrors/placeholder_dialog.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/frames/layers.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/tables/others.h"
#include "platform/texts.h"
#include "platform/windows/alerts.h"
#include "texts/2200-region-edits.h"
#include "texts/3900-mirror-edits.h"

namespace {

void show_new_music(Edit& edit, int16_t measure) {
    ApplyAutomaticSpacing(measure);
    if (RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
    if (edit.end()) NewUpdateMusicView(kUpdateSoon);
}

std::vector<FRAMESPEC> records_of(uint16_t frame) {
    std::vector<FRAMESPEC> records;
    for (FRAMESPEC record; record.LoadFrameSpec(frame, int16_t(records.size()));) records.push_back(record);
    return records;
}

// ---- mirrors

void save_shards(uint16_t frame, const MirrorShards& shards) {
    std::vector<FRAMESPEC> used;
    for (const FRAMESPEC& shard : shards)
        if (shard.firstEntry) used.push_back(shard);
    SaveAllOthers(kFrameTag, frame, used.data(), int(used.size()));
}

bool has_music(const MirrorShards& shards) {
    return std::ranges::any_of(shards, [](const FRAMESPEC& shard) { return shard.firstEntry != 0; });
}

// An edit that isn't ended takes all back that the dialogs have stored.
void new_mirror(int16_t staff, int16_t measure) {
    Edit edit(kUndoNewMirror);
    MirrorShards shards;
    const uint16_t frame = GetNewOthersCmper(kFrameTag, 1, INT16_MAX, true);
    if (!frame || !MirrorShardsDialog(shards, staff, measure) || !has_music(shards)) return;
    save_shards(frame, shards);
    GFHOLD cell;
    if (!cell.LoadGFHOLD(staff, measure)) cell.clef = GetCurrentClef(staff, measure, 0);
    cell.flags |= kMirrorCell;
    cell.frames[GetCurrentLayer()] = frame;
    cell.SaveGFHOLD(staff, measure);
    FRAMEATTS attributes;
    if (!MirrorAttsDlg(attributes, {staff, measure, frame})) return;
    attributes.Save(frame);
    show_new_music(edit, measure);
}

void edit_mirror(int16_t staff, int16_t measure, uint16_t frame) {
    MirrorShards shards;
    const std::vector<FRAMESPEC> records = records_of(frame);
    std::copy_n(records.begin(), std::min(records.size(), shards.size()), shards.begin());
    if (!MirrorShardsDialog(shards, staff, measure)) return;
    Edit edit(kUndoEditMirror);
    has_music(shards) ? save_shards(frame, shards) : del_FRAME(staff, measure, frame);
    show_new_music(edit, measure);
}

void edit_attributes(int16_t staff, int16_t measure, uint16_t frame) {
    Edit edit(kUndoMirrorAttributes);
    FRAMEATTS attributes;
    attributes.Load(frame);
    if (!MirrorAttsDlg(attributes, {staff, measure, frame})) return;
    attributes.Save(frame);
    show_new_music(edit, measure);
}

// ---- placeholders

// 0: the music starts with its measure again.
void SavePlaceHolder(uint16_t frame, ODU duration) {
    std::vector<FRAMESPEC> records = records_of(frame);
    if (records.empty()) return;
    if (records.front().is_start_offset()) records.erase(records.begin());
    if (duration > 0) records.insert(records.begin(), {duration.value, 0, kFrameStartsLater});
    SaveAllOthers(kFrameTag, frame, records.data(), int(records.size()));
}

void edit_placeholder(int16_t measure, uint16_t frame) {
    FRAMESPEC header;
    header.LoadFrameSpec(frame, 0);
    ODU duration = header.start_offset();
    if (!PlaceHolderDialog(duration, frame)) return;
    Edit edit(kUndoPlaceHolder);
    SavePlaceHolder(frame, duration);
    show_new_music(edit, measure);
}

// The first measure's music starts where its pickup says.
void new_placeholder(int16_t measure, uint16_t frame) {
    if (measure == 1) return;
    constexpr int16_t kScopeQuestion = 14618;
    enum Answer { kThisStaff = 1, kAllStaves = 2 };
    ODU duration = 0;
    if (!PlaceHolderDialog(duration, frame) || duration <= 0) return;
    const int answer = platform::show_alert(platform::alert(kScopeQuestion));
    if (answer != kThisStaff && answer != kAllStaves) return;
    Edit edit(kUndoNewPlaceHolder);
    if (answer == kThisStaff) SavePlaceHolder(frame, duration);
    if (answer == kAllStaves)
        for (const INSTUSED& slot : IULIST(GetViewStaffList()))
            if (uint16_t each = 0; MusicOfCell(slot.staff, measure, &each) == CellMusic::kEntries)
                SavePlaceHolder(each, duration);
    show_new_music(edit, measure);
}

}  // namespace

CellMusic MusicOfCell(int16_t staff, int16_t measure, uint16_t* frame) {
    const GFHOLD cell(staff, measure);
    const uint16_t number = cell.frames[GetCurrentLayer()];
    if (frame) *frame = number;
    if (!number) return CellMusic::kNothing;
    if (cell.flags & kMirrorCell) return CellMusic::kMirror;
    FRAMESPEC first;
    first.LoadFrameSpec(number, 0);
    return first.is_start_offset() && measure > 1 ? CellMusic::kPlaceHolder : CellMusic::kEntries;
}

void EditCellMusic(int16_t staff, int16_t measure, bool attributes) {
    uint16_t frame = 0;
    switch (MusicOfCell(staff, measure, &frame)) {
        case CellMusic::kMirror:
            return attributes ? edit_attributes(staff, measure, frame) : edit_mirror(staff, measure, frame);
        case CellMusic::kNothing:
            return new_mirror(staff, measure);
        case CellMusic::kPlaceHolder:
            return edit_placeholder(measure, frame);
        case CellMusic::kEntries:
            return new_placeholder(measure, frame);
    }
}

bool MMCopyMirror(const TMXMUSICPOINT& to) {
    const TMXREGION region = GetCurrentRegion(false);
    FRAMEATTS attributes;
    if (!MirrorAttsDlg(attributes)) return false;
    CancellableEdit edit(kUndoCopyMirrors);
    Progress progress(region, region.end.measure - region.start.measure + 1);
    for (const int16_t measure : RegionMeasures(region)) {
        if (!progress.step(0, measure)) return false;
        TMXREGION source;
        IntersectOrvenaRegion(source, region, measure);
        TMXMUSICPOINT destination = to;
        destination.measure = saturated<int16_t>(to.measure + measure - region.start.measure);
        for (const int16_t layer : LayersWithin(Reach::kSelection))
            mirror_meas(source, destination, attributes, layer);
        ApplyAutomaticSpacing(destination.measure);
    }
    if (RecalcGlobals.autoUpdate) Force_UpdateLayout(false);
    if (!edit.end()) return false;
    NewUpdateMusicView(kUpdateSoon);
    return true;
}
