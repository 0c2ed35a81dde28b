#include <algorithm>
#include <set>
#include <span>
#include <vector>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/old_measures.h"
#include "engine/records/bits.h"
#include "engine/records/measure_data.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/old_cells.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/score/pitch/clefs.h"
#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"

using namespace conversion;

namespace {

constexpr int kStandardDuration = 4096;  // of a measure

int32_t duration_of(const OLDMSPEC& measure) {
    if (measure.flags1 & (kCompositeBeats | kCompositeDurations)) return kStandardDuration;
    const int64_t duration = int64_t{measure.beats} * measure.beatDur;
    return duration > 0 && duration <= INT16_MAX ? int32_t(duration) : kStandardDuration;
}

// Lists of clefs that were drawn at a distance from the barline. They get times, and begin with the clef that
// was in force.
class ClefLists {
public:
    void convert(int16_t staff, int16_t measure) {
        GFHOLD_preR4b5 cell;
        if (!cell.LoadGFHOLD(staff, measure)) return;
        if (staff != staff_) {
            staff_ = staff;
            in_force_ = first_clef(staff);
        }
        if (cell.flags & kCellHasClefList && cell.clef) {
            convert_list(cell, measure);
            cell.SaveGFHOLD(staff, measure);
        }
        if (!(cell.flags & kCellHasClefList)) {
            in_force_ = cell.clef;
        } else if (const auto list = records_of<CLEFENUM>(kClefListTag, uint16_t(cell.clef)); !list.empty()) {
            in_force_ = list.back().clef;
        }
    }

    void delete_unused() const {
        for (eOtherKey key; key.SweepOthers(kClefListTag); key.inci = kAfterLastInci)
            if (!converted_.contains(key.cmper)) DeleteOthersMultiple(kClefListTag, key.cmper);
    }

private:
    static int16_t first_clef(int16_t staff) {
        OTHERBLOCK attributes;
        return LoadOther(kStaffTag, uint16_t(staff), 0, &attributes) ? int16_t(attributes.words[0] & 0xFF)
                                                                     : uDEFCLEF;
    }

    void convert_list(GFHOLD_preR4b5& cell, int16_t measure) {
        auto list = uint16_t(cell.clef);
        std::vector<CLEFENUM> clefs = records_of<CLEFENUM>(kClefListTag, list);
        if (converted_.contains(list)) {  // of another cell, which keeps it
            list = free_number(kClefListTag);
        } else {
            clefs = with_times(clefs, measure);
        }
        if (list == 0 || clefs.size() == 1) {
            cell.clef = clefs.back().clef;
            set_bits(cell.flags, kCellHasClefList, false);
            return;
        }
        save_records(kClefListTag, list, clefs);
        converted_.insert(list);
        cell.clef = int16_t(list);
    }

    // Never empty.
    std::vector<CLEFENUM> with_times(const std::vector<CLEFENUM>& old, int16_t number) const {
        OLDMSPEC measure;
        LoadOLDMSPEC(number, measure);
        const ODU duration(duration_of(measure));
        constexpr size_t kMost = 100;  // in a measure
        std::vector<CLEFENUM> clefs(1);
        clefs[0].clef = in_force_;
        for (CLEFENUM clef : std::span(old).first(std::min(old.size(), kMost))) {
            const ODU time = OvpuToOduExt(OVPU(measure.width), OVPU(clef.position), number, 0,
                                          measure.flags1 & kPositioningMask, duration,
                                          OVPU(DefMusSepar.frontMusic), OVPU(DefMusSepar.backMusic));
            if (time <= 0) {
                clefs[0].clef = clef.clef;
                continue;
            }
            clef.position = saturated<int16_t>(time.value);
            clefs.push_back(clef);
        }
        std::ranges::stable_sort(clefs, {}, &CLEFENUM::position);
        const auto repeated = std::ranges::unique(clefs, {}, &CLEFENUM::clef);
        clefs.erase(repeated.begin(), repeated.end());
        return clefs;
    }

    int16_t staff_ = 0;
    int16_t in_force_ = 0;
    std::set<uint16_t> converted_;
};

}  // namespace

void ConvertClefLists_30a1(Conversion&) {
    constexpr int16_t kDroppedTags[] = {266, 259};
    option_places::load(option_places::word(53, 0), DefMusSepar.frontMusic);
    option_places::load(option_places::word(53, 1), DefMusSepar.backMusic);
    ClefLists lists;
    for (int16_t staff = 0, measure = 0; GFHOLD::SweepGFHOLD(staff, measure);) lists.convert(staff, measure);
    lists.delete_unused();
    for (const int16_t tag : kDroppedTags) SweepDeleteOthers(tag);
}
