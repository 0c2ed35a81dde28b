#include "app/editing/notes/mirrors.h"

#include "app/editing/notes/entry_items.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

// The stretches of entries that a frame shows.
std::vector<FRAMESPEC> entry_ranges(uint16_t frame) {
    std::vector<FRAMESPEC> ranges;
    FRAMESPEC record;
    for (int16_t inci = 0; frame && record.LoadFrameSpec(frame, inci); ++inci)
        if (!record.is_start_offset() && record.firstEntry) ranges.push_back(record);
    return ranges;
}

void make_mirror(uint16_t source, const FramePlace& to, const FRAMEATTS& attributes) {
    const std::vector<FRAMESPEC> ranges = entry_ranges(source);
    GFHOLD cell;
    if (!cell.LoadGFHOLD(to.staff, to.measure)) cell.clef = GetCurrentClef(to.staff, to.measure, 0);
    if (ranges.empty() || (cell.CountLayers() && !(cell.flags & kMirrorCell))) return;
    const uint16_t frame = GetNewOthersCmper(kFrameTag, 1, INT16_MAX, true);
    if (!frame) return;
    SaveAllOthers(kFrameTag, frame, ranges.data(), int(ranges.size()));
    attributes.Save(frame);
    if (cell.frames[to.layer]) DeleteFrameRecords(cell.frames[to.layer]);
    cell.frames[to.layer] = frame;
    cell.flags |= kMirrorCell;
    cell.SafeSaveGFHOLD(to.staff, to.measure);
}

void convert(int16_t staff, int16_t measure) {
    TGRAF shown[kLayers];
    for (int16_t layer = 0; layer < kLayers; ++layer)
        if (const uint16_t frame = shown[layer].fetch_GHFRAME(staff, measure, layer, true))
            shown[layer].ApplyFrameAttributes(frame, staff, measure, TIMESIG(staff, measure),
                                              EKeySig(staff, measure), false);
    DeleteDetailsMultiple(kHocketTag, uint16_t(staff), uint16_t(measure));
    for (int16_t layer = 0; layer < kLayers; ++layer) del_GHFR(staff, measure, layer);
    for (int16_t layer = 0; layer < kLayers; ++layer)
        if (shown[layer].CountEntries())
            SaveCopyOfFrame(shown[layer], {staff, measure, layer}, {staff, measure, layer});
}

}  // namespace

void mirror_meas(const TMXREGION& region, const TMXMUSICPOINT& destination, const FRAMEATTS& attributes,
                 int16_t layer) {
    const std::vector<CopyPair> staves = PairStaves(region, destination);
    for (const CopyPair measure : PairMeasures(region, destination))
        for (const CopyPair staff : staves)
            if (MSPEC::Exist(measure.to))
                make_mirror(fetch_CURFRAME(staff.from, measure.from, true, layer),
                            {staff.to, measure.to, layer}, attributes);
}

void conv_mirror(const TMXREGION& region) {
    for (const int16_t staff : RegionStaves(region))
        for (const int16_t measure : RegionMeasures(region))
            if (IsMirror(staff, measure)) convert(staff, measure);
}

void DeleteMirrorsOfLostEntries() {
    if (!CountOtherCmpers(kFrameAttributesTag, 1, false)) return;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        const GFHOLD cell(staff, measure);
        for (int16_t layer = 0; cell.flags & kMirrorCell && layer < kLayers; ++layer)
            for (const FRAMESPEC& range : entry_ranges(cell.frames[layer]))
                if (!HENTRY::ExistEntry(range.firstEntry) || !HENTRY::ExistEntry(range.lastEntry))
                    del_GHFR(staff, measure, layer);
    }
}
