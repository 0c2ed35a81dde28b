#include <algorithm>
#include <optional>

#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/files/byte_order.h"

namespace {

enum NumberStaves { kTopStaff = 0, kAllStaves = 1, kBottomStaff = 2, kTopAndBottomStaff = 3 };

// Whether a staff is the first, or the last, ordinary one of a list that shows in a measure.
bool is_outermost(uint16_t list, int16_t staff, int16_t measure, bool top) {
    const int16_t count = CountInstruments(list);
    for (int16_t i = 1; i <= count; ++i) {
        const int16_t found = GetInstFromIUSlot(list, top ? i : int16_t(count + 1 - i), kStaffTrack);
        if (found && found != kTapTempoStaff && !STAFFSPEC(found, measure, 0).has(kStaffIsHidden))
            return found == staff;
    }
    return false;
}

bool is_numbered(int staves, uint16_t list, int16_t staff, int16_t measure) {
    if (staves == kAllStaves) return true;
    return (staves != kBottomStaff && is_outermost(list, staff, measure, true)) ||
           (staves != kTopStaff && is_outermost(list, staff, measure, false));
}

// Moves the starts and ends of all regions; those that are left without a measure go.
void move_regions(int16_t above, int by) {
    MeasNumbRegionListEditor regions;
    const auto moved = [&](int16_t& measure) {
        if (measure > above && measure != kToTheEnd)
            measure = int16_t(std::min<int>(measure + by, kToTheEnd));
    };
    for (int16_t i = 0; i < regions.GetCount(); ++i) {
        MeasNumbRegion region;
        regions.GetMeasNumbRegion(i, region);
        // A pickup has no number.
        const bool behind_pickup = i == 0 && region.startMeas == 2 && GetPickupValue(1) > 0;
        if (!behind_pickup) moved(region.startMeas);
        moved(region.endMeas);
        regions.SetMeasNumbRegion(i, region);
    }
    for (int16_t i = regions.GetCount(); i-- > 0 && regions.GetCount() > 1;) {
        MeasNumbRegion region;
        regions.GetMeasNumbRegion(i, region);
        if (region.startMeas >= region.endMeas) regions.Remove(i);
    }
    regions.SaveMeasNumbRegionList();
}

}  // namespace

MeasNumbRegion MeasNumbRegion::new_region() {
    MeasNumbRegion region, other;
    const ORVENAFONT& font = OrvenaFonts[kFontMeasureNumbers];
    region.fontID = font.id;
    region.fontSize = font.size;
    region.fontEffects = font.effects;
    region.startMeas = GetPickupValue(1) > 0 ? 2 : 1;
    region.endMeas = kToTheEnd;
    region.firstChar = '0';
    region.base = 10;
    region.yOffset = 24;
    region.options = kNumberIsPlain;
    region.restBefore = '[';
    region.restAfter = ']';
    for (int16_t i = -1; Sweep(i);)
        if (other.LoadMeasNumbRegion(i)) region.regionID = std::max(region.regionID, other.regionID);
    ++region.regionID;
    return region;
}

bool MeasNumbRegion::LoadMeasNumbRegion(int16_t index) {
    return index >= 0 && LoadArrayFromOthers(kMeasureNumberRegionTag, uint16_t(index + 1), 0, this,
                                             sizeof *this) == sizeof *this;
}
bool MeasNumbRegion::SaveMeasNumbRegion(int16_t index) const {
    return index >= 0 &&
           SaveArrayToOthers(kMeasureNumberRegionTag, uint16_t(index + 1), 0, this, sizeof *this) > 0;
}

bool MeasNumbRegion::Sweep(int16_t& index) {
    eOtherKey key{kMeasureNumberRegionTag, uint16_t(index + 1), kAfterLastInci};
    const bool found = key.SweepOthers(kMeasureNumberRegionTag);
    if (found) index = int16_t(key.cmper - 1);
    return found;
}

int16_t MeasNumbRegion::LoadMeasNumbRegionForMeas(int16_t measure) {
    for (int16_t i = 0; LoadMeasNumbRegion(i); ++i)
        if (holds(measure)) return i;
    return -1;
}

bool MeasNumbRegion::QueryShowMeasureNumberHere(uint16_t list, int16_t staff, int16_t measure, bool is_rest,
                                                bool starts_system, const MSPEC& record,
                                                const STAFFSPEC& definition, bool any_view,
                                                int16_t page) const {
    if (!holds(measure) || staff == kTapTempoStaff || definition.has(kStaffIsHidden)) return false;
    if (!any_view && view & (page ? kNumberNotInPageView : kNumberNotInScrollView)) return false;

    const bool shows_range = is_rest && options & kNumbersOnMeasureRests;
    MeasNumbIndivPos place;
    if (!shows_range && record.flags1 & kHasNumberPositions &&
        place.LoadMeasNumbIndivPosForRegion(staff, measure, regionID) >= 0 &&
        place.shown() != kNumberByRegion)
        return place.shown() == kNumberForced;

    const auto is_due = [&] {
        if (measure == startMeas && !(options & kNumberOnFirstMeasure)) return false;
        if (page && starts_system && !(options & kNoNumberAtSystemStart)) return true;
        return interval > 0 && (number_of(measure) - intervalStart) % interval == 0;
    };
    return !definition.has(kStaffHidesMeasureNumbers) && (shows_range || is_due()) &&
           is_numbered(view & kNumberStavesMask, list, staff, measure);
}

int16_t MeasNumbRegion::GetMeasureNumberTimeStyle(bool& hours) const {
    constexpr int16_t kFrames = 4;
    hours = options & kNumberTimeHasHours;
    return options & kNumberTimeHasFrames ? kFrames
                                          : std::min<int16_t>(int16_t(get_field<8, 4>(view)), kFrames - 1);
}

void MeasNumbRegion::ReverseBytes() {
    reverse_words(*this, 0, offsetof(MeasNumbRegion, prefix));
    reverse_words(*this, offsetof(MeasNumbRegion, enclosure));
}

int16_t MeasNumbRegionList::LoadMeasNumbRegionList(int16_t measure, bool all) {
    regions_.SetSize(0);
    indexes_.SetSize(0);
    MeasNumbRegion region;
    for (int16_t i = 0; region.LoadMeasNumbRegion(i); ++i)
        if (all || measure == 0 || region.holds(measure)) {
            regions_.AddItem(region);
            indexes_.AddItem(i);
        }
    return GetCount();
}
bool MeasNumbRegionList::GetMeasNumbRegion(int16_t i, MeasNumbRegion& out) const {
    return regions_.GetItem(i, out);
}
int16_t MeasNumbRegionList::GetRegionIndex(int16_t i) const {
    int16_t index = -1;
    indexes_.GetItem(i, index);
    return index;
}

bool MeasNumbRegionListEditor::SetMeasNumbRegion(int16_t i, const MeasNumbRegion& region) {
    if (i < 0 || i >= GetCount()) return false;
    regions_[i] = region;
    return true;
}
bool MeasNumbRegionListEditor::Insert(int16_t i, const MeasNumbRegion& region) {
    if (i < 0 || i > GetCount() || !regions_.InsertItems(i, 1, &region)) return false;
    indexes_.AddItem(int16_t(GetCount() - 1));
    return true;
}
bool MeasNumbRegionListEditor::Remove(int16_t i) {
    if (i < 0 || i >= GetCount()) return false;
    regions_.DeleteItems(i, 1);
    indexes_.DeleteItems(GetCount(), 1);
    return true;
}
void MeasNumbRegionListEditor::SaveMeasNumbRegionList() const {
    for (int16_t i = 0; i < GetCount(); ++i) regions_[i].SaveMeasNumbRegion(i);
    for (int16_t i = int16_t(GetCount() - 1); MeasNumbRegion::Sweep(i);)
        DeleteOthersMultiple(kMeasureNumberRegionTag, uint16_t(i + 1));
}

void MoveRegionsForInsert(int16_t before, int16_t count) { move_regions(before, count); }
void MoveRegionsForDelete(int16_t measure) { move_regions(measure, -1); }
