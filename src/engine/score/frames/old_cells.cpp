#include "engine/score/frames/old_cells.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"

namespace {

constexpr int16_t kOldLayersTag = 1076;

struct OldCell {
    int16_t clef = 0;
    uint16_t flags = 0;
    uint16_t frame = 0, layerList = 0;
    uint16_t reserved = 0;
};
struct OtherLayers {
    uint16_t frames[kLayers - 1] = {};
    uint16_t reserved[2] = {};
};

}  // namespace

bool GFHOLD_preR9v14::LoadGFHOLD(int16_t staff, int16_t measure) {
    return LoadArrayFromDetails(kCellTag, uint16_t(staff), uint16_t(measure), 0, this, sizeof *this) ==
           sizeof *this;
}

void GFHOLD_preR9v14::SaveGFHOLD(int16_t staff, int16_t measure) const {
    SaveArrayToDetails(kCellTag, uint16_t(staff), uint16_t(measure), 0, this, sizeof *this);
}

bool GFHOLD_preR4b5::LoadGFHOLD(int16_t staff, int16_t measure) {
    *this = {};
    OldCell stored;
    if (!LoadDetail(kCellTag, uint16_t(staff), uint16_t(measure), 0, &stored)) return false;
    clef = stored.clef;
    flags = stored.flags;
    frames[0] = stored.frame;
    layerList = stored.layerList;
    OtherLayers others;
    if (layerList && LoadDetail(kOldLayersTag, layerList, 0, 0, &others))
        std::ranges::copy(others.frames, frames + 1);
    return true;
}

void GFHOLD_preR4b5::SaveGFHOLD(int16_t staff, int16_t measure) const {
    const OldCell stored{clef, flags, frames[0], layerList};
    SaveDetail(kCellTag, uint16_t(staff), uint16_t(measure), 0, &stored);
    if (!layerList) return;
    OtherLayers others;
    std::copy(frames + 1, frames + kLayers, others.frames);
    SaveDetail(kOldLayersTag, layerList, 0, 0, &others);
}

void GFHOLD::ConvertGFHOLD_TmxR9v14() {
    GFHOLD_preR9v14 old;
    for (int16_t staff = 0, measure = 0; SweepGFHOLD(staff, measure);) {
        if (!old.LoadGFHOLD(staff, measure)) continue;
        GFHOLD cell;
        cell.clef = old.clef;
        cell.flags = old.flags;
        std::ranges::copy(old.frames, cell.frames);
        cell.SaveGFHOLD(staff, measure);
    }
}
