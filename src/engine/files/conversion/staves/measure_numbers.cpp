#include "engine/score/measures/measure_numbers.h"

#include <algorithm>
#include <map>
#include <vector>

#include "engine/files/conversion/early/old_slots.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/old_measures.h"
#include "engine/files/conversion/staves/measure_steps.h"
#include "engine/records/measure_data.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/store/tables/others.h"

namespace {

std::vector<MeasNumbRegion> all_regions() {
    std::vector<MeasNumbRegion> regions;
    for (int16_t index = -1; MeasNumbRegion::Sweep(index);) regions.emplace_back(index);
    return regions;
}

// Regions could overlap, and the first one that held a measure counted. Each keeps what the ones before it
// leave.
class FreeMeasures {
public:
    std::vector<MeasNumbRegion> take(const MeasNumbRegion& region) {
        std::vector<MeasNumbRegion> pieces;
        const int first = std::max<int>(region.startMeas, 0);
        for (int measure = first; measure < region.endMeas; ++measure) {
            if (taken_[size_t(measure)]) continue;
            taken_[size_t(measure)] = true;
            if (pieces.empty() || pieces.back().endMeas != measure) {
                MeasNumbRegion& piece = pieces.emplace_back(region);
                piece.startMeas = int16_t(measure);
                piece.startNumber = saturated<int16_t>(region.startNumber + measure - region.startMeas);
            }
            pieces.back().endMeas = int16_t(measure + 1);
        }
        return pieces;
    }

private:
    std::vector<bool> taken_ = std::vector<bool>(INT16_MAX);
};

void update_fields(MeasNumbRegion& region) {
    constexpr uint16_t kOtherCounting = kNumberTimeHasHours | kNumberTimeHasFrames | kNumberIsPlain;
    constexpr uint16_t kHasEnclosure = 0x0800;
    if (region.base == 10 && region.firstChar == '0' && !(region.options & kOtherCounting)) {
        --region.startNumber;
        region.options |= kNumberIsPlain;
    }
    region.intervalStart = 0;
    if (region.options & kHasEnclosure)
        region.view |= kNumberEnclosed;
    else
        region.enclosure.ResetEnclosure();
    set_bits(region.options, kHasEnclosure, false);
}

}  // namespace

void ConvertMEASNUMB_36(Conversion&) {
    FreeMeasures measures;
    std::vector<MeasNumbRegion> regions;
    for (const MeasNumbRegion& old : all_regions())
        for (MeasNumbRegion& piece : measures.take(old)) {
            update_fields(piece);
            piece.regionID = uint16_t(regions.size() + 1);
            regions.push_back(piece);
        }
    SweepDeleteOthers(kMeasureNumberRegionTag);
    for (size_t i = 0; i < regions.size(); ++i) regions[i].SaveMeasNumbRegion(int16_t(i));
}

namespace {

// OLDMSPEC::flags1
constexpr uint16_t kNumberWasHidden = 0x0200, kNumberWasForced = 0x0800;

void set_flags(int16_t number, OLDMSPEC measure, uint16_t flag, bool on) {
    set_bits(measure.flags1, flag, on);
    SaveOLDMSPEC(number, measure);
}

// Which region numbers a measure, by the regions' ends.
class NumberedMeasures {
public:
    NumberedMeasures() {
        for (const MeasNumbRegion& region : all_regions()) regions_.try_emplace(region.endMeas, region);
    }
    // Null when none does.
    const MeasNumbRegion* region_of(int16_t measure) const {
        const auto found = regions_.upper_bound(measure);
        return found != regions_.end() && found->second.holds(measure) ? &found->second : nullptr;
    }

private:
    std::map<int16_t, MeasNumbRegion> regions_;
};

void convert_places(const NumberedMeasures& numbers) {
    constexpr int16_t kOldPlaceTag = 260;
    for (eOtherKey key; key.SweepOthers(kOldPlaceTag);) {
        struct {
            int16_t staff, reserved, x_left, y, x_right, reserved_too;
        } old;
        LoadOther(key, &old);
        const auto number = int16_t(key.cmper);
        const MeasNumbRegion* const region = numbers.region_of(number);
        if (!region) continue;
        MeasNumbIndivPos place;
        place.regionID = region->regionID;
        place.xLeft = old.x_left;
        place.y = old.y;
        place.xRight = old.x_right;
        if (OLDMSPEC measure; LoadOLDMSPEC(number, measure)) {
            set_field<0, 2>(place.flags, measure.flags1 & kNumberWasHidden   ? kNumberHidden
                                         : measure.flags1 & kNumberWasForced ? kNumberForced
                                                                             : kNumberByRegion);
            set_flags(number, measure, kHasNumberPositions, true);
        }
        place.CreateMeasNumbIndivPos(old.staff, number);
    }
    SweepDeleteOthers(kOldPlaceTag);
}

int16_t top_staff() {
    const std::vector<OldSlot> staves = conversion::records_of<OldSlot>(kOldSlotTag, 0);
    return staves.empty() ? int16_t(1) : staves.front().staff;
}

// An enclosure was that of a measure; now each staff has its own.
void convert_enclosures(const NumberedMeasures& numbers) {
    constexpr int16_t kOldEnclosureTag = 178;
    int places_left = 1 << 20;  // many measures and staves could fill the memory
    std::vector<OldSlot> staves = conversion::records_of<OldSlot>(kOldSlotTag, 0);
    staves.erase(std::ranges::find(staves, 0, &OldSlot::staff), staves.end());
    for (eOtherKey key; key.SweepOthers(kOldEnclosureTag); key.inci = kAfterLastInci) {
        const auto number = int16_t(key.cmper);
        const MeasNumbRegion* const region = numbers.region_of(number);
        OLDMSPEC measure;
        if (!region || !LoadOLDMSPEC(number, measure) || places_left < 0) continue;
        places_left -= int(staves.size());
        ENCLSPEC enclosure;
        LoadOther(key, &enclosure);
        for (const OldSlot& slot : staves) {
            MeasNumbIndivPos place;
            place.LoadMeasNumbIndivPosForRegion(slot.staff, number, region->regionID);
            place.enclosure = enclosure;
            place.flags |= kNumberHasOwnEnclosure;
            place.SaveMeasNumbIndivPosForRegion(slot.staff, number, region->regionID);
        }
        set_flags(number, measure, kHasNumberPositions, true);
    }
    SweepDeleteOthers(kOldEnclosureTag);
}

}  // namespace

void ConvertMeasNumbIndivPos_37a3(Conversion&) {
    const NumberedMeasures numbers;
    convert_places(numbers);
    OLDMSPEC measure;
    for (int16_t number = 1; LoadOLDMSPEC(number, measure); ++number)
        if (measure.flags1 & (kNumberWasHidden | kNumberWasForced)) {
            // Those that were never moved have no place yet. Numbers stand over the top staff.
            const MeasNumbRegion* const region = numbers.region_of(number);
            if (region && !(measure.flags1 & kHasNumberPositions)) {
                MeasNumbIndivPos place;
                place.regionID = region->regionID;
                place.flags = measure.flags1 & kNumberWasHidden ? kNumberHidden : kNumberForced;
                place.CreateMeasNumbIndivPos(top_staff(), number);
                measure.flags1 |= kHasNumberPositions;
            }
            set_flags(number, measure, kNumberWasHidden | kNumberWasForced, false);
        }
    convert_enclosures(numbers);
}

void ConvertMEASNUMB_TmxR12b21(Conversion&) {
    constexpr uint16_t kDropped = 0x0010;
    for (int16_t index = -1; MeasNumbRegion::Sweep(index);) {
        MeasNumbRegion region(index);
        set_bits(region.options, kDropped, false);
        region.SaveMeasNumbRegion(index);
    }
}
