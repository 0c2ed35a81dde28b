#include "engine/score/frames/old_cells.h"

#include <algorithm>
#include <vector>

#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/staves/staff_steps.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"

using namespace conversion;

void ConvertLayers_TmxR4b5(Conversion&) {
    constexpr int16_t kOldLayersTag = 1076;
    GFHOLD_preR4b5 cell;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);)
        if (cell.LoadGFHOLD(staff, measure)) cell.GFHOLD_preR9v14::SaveGFHOLD(staff, measure);
    SweepDeleteDetails(kOldLayersTag);
}

// The size of clef changes was the document's; each cell begins with it.
void ConvertGFHOLD_TmxR9v14(Conversion&) {
    option_places::load(option_places::word(27, 2), uEMCPERCENT);
    GFHOLD::ConvertGFHOLD_TmxR9v14();
}

namespace {

// A layer of a cell, by the frame that it shows.
struct ShownFrame {
    uint16_t frame;
    int16_t staff, measure, layer;
};

std::vector<ShownFrame> all_shown_frames() {
    std::vector<ShownFrame> shown;
    GFHOLD_preR9v14 cell;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) {
        if (!cell.LoadGFHOLD(staff, measure)) continue;
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (cell.frames[layer]) shown.push_back({cell.frames[layer], staff, measure, layer});
    }
    std::ranges::stable_sort(shown, {}, &ShownFrame::frame);
    return shown;
}

// Copies of frames for cells that shared one.
class OwnFrames {
public:
    // 0 when there is no such frame, or no room.
    uint16_t copy(uint16_t frame) {
        constexpr uint16_t kHighest = kOptionsCmper - 1;
        const std::vector<OTHERBLOCK> records = records_of(kFrameTag, frame);
        const uint16_t number = free_number(kFrameTag, kHighest);
        if (number == 0 || records.empty() || records.size() > records_left_) return 0;
        records_left_ -= records.size();
        save_records(kFrameTag, number, records);
        CopyOthers(kFrameAttributesTag, frame, number);
        return number;
    }

private:
    size_t records_left_ = 1 << 20;  // a long frame that many share could fill the memory
};

}  // namespace

// Cells could share a frame. Of those one has the music, and the others are mirrors of it: all of them when
// the frame says how a mirror changes it.
void FixMirrors_TmxR5(Conversion&) {
    OwnFrames frames;
    const std::vector<ShownFrame> shown = all_shown_frames();
    for (auto first = shown.begin(); first != shown.end();) {
        const auto end = std::find_if(first, shown.end(),
                                      [&](const ShownFrame& each) { return each.frame != first->frame; });
        const auto is_mirror = [](const ShownFrame& each) {
            GFHOLD_preR9v14 cell;
            return cell.LoadGFHOLD(each.staff, each.measure) && (cell.flags & kMirrorCell);
        };
        if (end - first > 1) {
            auto owner = end;
            if (!ExistOther(kFrameAttributesTag, first->frame)) {
                owner = std::find_if_not(first, end, is_mirror);
                if (owner == end) owner = first;
            }
            for (auto each = first; each != end; ++each) {
                GFHOLD_preR9v14 cell;
                cell.LoadGFHOLD(each->staff, each->measure);
                set_bits(cell.flags, kMirrorCell, each != owner);
                if (each != first)
                    if (const uint16_t copy = frames.copy(each->frame)) cell.frames[each->layer] = copy;
                cell.SaveGFHOLD(each->staff, each->measure);
            }
        }
        first = end;
    }
}
