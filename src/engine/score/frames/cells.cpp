#include "engine/score/frames/cells.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/utility/files/byte_order.h"

GFHOLD::GFHOLD() : percent(uEMCPERCENT) {}

bool GFHOLD::LoadGFHOLD(int16_t staff, int16_t measure) {
    if (LoadArrayFromDetails(kCellTag, uint16_t(staff), uint16_t(measure), 0, this, sizeof *this) ==
        sizeof *this) {
        if (percent == 0) percent = uEMCPERCENT;
        return true;
    }
    *this = GFHOLD();
    return false;
}

bool GFHOLD::ExistGFHOLD(int16_t staff, int16_t measure) {
    return ExistDetail(kCellTag, uint16_t(staff), uint16_t(measure));
}

bool GFHOLD::SaveGFHOLD(int16_t staff, int16_t measure) const {
    if (staff <= 0 || measure <= 0) return false;
    SaveArrayToDetails(kCellTag, uint16_t(staff), uint16_t(measure), 0, this, sizeof *this);
    return true;
}

void GFHOLD::SafeSaveGFHOLD(int16_t staff, int16_t measure) const {
    GFHOLD stored;
    if (stored.LoadGFHOLD(staff, measure)) {
        if (stored == *this) return;
        if (!(flags & kCellHasClefList) || clef != stored.clef) stored.DeleteClefList();
    }
    SaveGFHOLD(staff, measure);
}

bool GFHOLD::DeleteGFHOLD(int16_t staff, int16_t measure) {
    return DeleteDetailsMultiple(kCellTag, uint16_t(staff), uint16_t(measure));
}

bool GFHOLD::SweepGFHOLD(int16_t& staff, int16_t& measure, bool forward) {
    eDetailKey key{kCellTag, uint16_t(staff), uint16_t(measure), forward ? kAfterLastInci : int16_t(0)};
    const bool found = key.SweepDetails(kCellTag, 0, 0, forward);
    staff = found ? int16_t(key.cmper1) : int16_t(0);
    measure = found ? int16_t(key.cmper2) : int16_t(0);
    return found;
}

bool GFHOLD::load_before(int16_t staff, int16_t& measure, GFHOLD& cell) {
    eDetailKey key{kCellTag, uint16_t(staff), uint16_t(measure), 0};
    if (!key.SweepDetails(kCellTag, uint16_t(staff), 0, false)) return false;
    measure = int16_t(key.cmper2);
    return cell.LoadGFHOLD(staff, measure);
}

void GFHOLD::ReverseBytes() { reverse_words(*this); }

int16_t GFHOLD::CountLayers() const { return int16_t(kLayers - std::ranges::count(frames, 0)); }

void del_FRAME(int16_t staff, int16_t measure, uint16_t frame) {
    if (!frame) return;
    GFHOLD cell;
    if (cell.LoadGFHOLD(staff, measure)) {
        std::ranges::replace(cell.frames, frame, uint16_t(0));
        if (!cell.CountLayers()) set_bits(cell.flags, kMirrorCell, false);
        const bool changes_clef = cell.flags & (kCellHasClefList | kCellClefHidden) ||
                                  cell.GetClefMode() != kClefWhenChanged ||
                                  cell.clef != GetCurrentClef(staff, int16_t(measure - 1), ODU::max());
        if (cell.CountLayers() || changes_clef)
            cell.SaveGFHOLD(staff, measure);
        else
            GFHOLD::DeleteGFHOLD(staff, measure);
    }
    DeleteFrameRecords(frame);
}

uint16_t fetch_CURFRAME(int16_t staff, int16_t measure, bool mirrors_too, int16_t layer) {
    GFHOLD cell;
    if (layer < 0 || layer >= kLayers || !cell.LoadGFHOLD(staff, measure)) return 0;
    return cell.flags & kMirrorCell && !mirrors_too ? uint16_t(0) : cell.frames[layer];
}

uint16_t GetLayerUsage(int16_t staff, int16_t measure, uint16_t layers) {
    GFHOLD cell;
    uint16_t used = 0;
    if (cell.LoadGFHOLD(staff, measure))
        for (int i = 0; i < kLayers; ++i)
            if (cell.frames[i]) used |= uint16_t(1 << i);
    return used & layers;
}

uint16_t GetLayerUsageInRegion(const TMXREGION& region) {
    constexpr uint16_t kHasMirror = 0x8000;
    uint16_t used = 0;
    const std::vector<int16_t> measures = RegionMeasures(region);
    for (const int16_t staff : RegionStaves(region))
        for (const int16_t measure : measures) {
            used |= GetLayerUsage(staff, measure);
            if (GFHOLD(staff, measure).flags & kMirrorCell) used |= kHasMirror;
        }
    return used;
}
