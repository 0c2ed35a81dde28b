#include "engine/score/pages/systems.h"

#include <cstring>

#include "engine/records/page_format.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int16_t kStandardStaffHeight = 1536;  // as the record has it
constexpr int kResetBytes = 26;                 // the last word is kept for plug-ins

struct StaffSize {
    int16_t percent = 100;
    int16_t reserved[4] = {};
};

}  // namespace

SSPEC::SSPEC(int16_t system) { Load(system); }

bool SSPEC::Load(int16_t system) {
    SSPEC stored;
    if (system > 0 &&
        LoadArrayFromOthers(kSystemTag, uint16_t(system), 0, &stored, kSystemBytes) == kSystemBytes) {
        *this = stored;
        systemNumber = system;
        return true;
    }
    Reset();
    systemNumber = 0;
    return false;
}

bool SSPEC::Save() const { return systemNumber > 0 && Save(systemNumber); }
bool SSPEC::Save(int16_t system) const {
    return system > 0 && SaveArrayToOthers(kSystemTag, uint16_t(system), 0, this, kSystemBytes) > 0;
}

void SSPEC::Reset() {
    const SSPEC fresh;
    std::memcpy(static_cast<void*>(this), &fresh, kResetBytes);
}

bool SSPEC::Exist(int16_t system) { return system > 0 && ExistOther(kSystemTag, uint16_t(system)); }
bool SSPEC::Delete(int16_t system) {
    return system > 0 && DeleteOthersMultiple(kSystemTag, uint16_t(system));
}

bool SSPEC::Sweep(int16_t& system, bool forward) {
    eOtherKey key{kSystemTag, uint16_t(system), forward ? kAfterLastInci : int16_t(0)};
    const bool found = key.SweepOthers(kSystemTag, 0, forward);
    system = found ? int16_t(key.cmper) : int16_t(0);
    return found;
}

int16_t SSPEC::GetNewStaffSystemID(int16_t minimum) {
    return int16_t(GetNewOthersCmper(kSystemTag, uint16_t(minimum), INT16_MAX, true));
}

void SSPEC::InitToDefault(int16_t system, int16_t start_measure, int16_t end_measure,
                          const PAGEFORMAT& format) {
    const bool first = system == 1 && format.useFirstSystem;
    *this = {};
    systemNumber = system;
    topMargin = first ? format.firstSystemTop : format.systemTop;
    leftMargin = first ? format.firstSystemLeft : format.systemLeft;
    rightMargin = format.systemRight;
    bottomMargin = format.systemBottom;
    startMeasure = start_measure;
    endMeasure = end_measure;
    systemFlags = kSystemInUse | kSystemIsScaled;
    systemPercent = format.systemPercent;
    distanceBetweenSystems = first ? format.firstSystemDistance : format.systemDistance;
    staffHeight = format.staffHeight;
}

OFIX SSPEC::GetStaffHeight() const { return OFIX((staffHeight ? staffHeight : kStandardStaffHeight) * 4); }
void SSPEC::SetStaffHeight(OFIX height) { staffHeight = saturated<int16_t>(scaled(height.value, 1, 4)); }

int32_t SSPEC::ComputeReduction() const {
    return scaled(scaled(GetStaffHeight().value, 10000, kStandardStaffHeight * 4), systemPercent, 100);
}

OVPU SSPEC::GetSystemHeight(bool top_margin) const {
    IULIST staves;
    if (PartExtractMode == kPrintsPart)
        staves.Load(kPrintedStaves);
    else if (!systemNumber || !staves.Load(uint16_t(systemNumber)))
        staves.Load(PartExtractMode == kShowsExtraction ? kExtractedPartStaves : kScoreStaves);
    OVPU staff = staves.GetBottomStaffSepar(false), bottom(bottomMargin);
    if (systemFlags & kSystemIsScaled) {
        staff = scaled(staff, ComputeReduction(), 10000);
        bottom = scaled(bottom, ComputeReduction(), 10000);
    }
    return staff + bottom + OVPU(top_margin ? topMargin : 0);
}

int32_t SSPEC::GetHorzStretch() const {
    return int32_t(uint32_t(horzStretch[0]) << 16 | uint16_t(horzStretch[1]));
}
void SSPEC::SetHorzStretch(int32_t stretch) {
    horzStretch[0] = int16_t(stretch >> 16);
    horzStretch[1] = int16_t(stretch);
}

int16_t SSPEC::GetStaffPerc(int16_t staff) const {
    StaffSize size;
    if (!(systemFlags & kSystemHasStaffSizes) ||
        !LoadDetail(kStaffSizeTag, uint16_t(systemNumber), uint16_t(staff), 0, &size))
        return 100;
    return size.percent;
}

int16_t FindSystem(int16_t measure) {
    SSPEC record;
    for (int16_t system = 1; record.Load(system); ++system) {
        if (record.ContainsMeasure(measure)) return system;
        if (system == INT16_MAX) break;
    }
    return 0;
}

int16_t GetStaffPerc(int16_t system, int16_t staff) { return SSPEC(system).GetStaffPerc(staff); }

void SetStaffPerc(int16_t system, int16_t staff, int16_t percent) {
    SSPEC record;
    if (!record.Load(system)) return;
    if (percent == 100) {
        DeleteDetailsMultiple(kStaffSizeTag, uint16_t(system), uint16_t(staff));
        eDetailKey key{kStaffSizeTag, uint16_t(system), 0, kBeforeFirstInci};
        set_bits(record.systemFlags, kSystemHasStaffSizes, key.SweepDetails(kStaffSizeTag, uint16_t(system)));
    } else {
        const StaffSize size{percent};
        SaveDetail(kStaffSizeTag, uint16_t(system), uint16_t(staff), 0, &size);
        record.systemFlags |= kSystemHasStaffSizes;
    }
    record.Save();
}
