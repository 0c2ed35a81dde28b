#include "engine/files/conversion/early/old_slots.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/staves/staff_steps.h"
#include "engine/records/bits.h"
#include "engine/records/tags.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"

namespace {

constexpr int16_t kFrozenSystemTag = 153, kReductionTag = 224;

#pragma pack(push, 2)
struct FrozenSystem {
    int16_t start_measure = 0, end_measure = 0, reserved = 0;
    int32_t stretch = 0;  // in hundredths of a percent
    uint16_t flags = 0;
};
#pragma pack(pop)
static_assert(sizeof(FrozenSystem) == kOtherSize);

}  // namespace

void ConvertFROZENSTAVE(Conversion&) {
    constexpr int16_t kOldTag = 250;
    SweepDeleteOthers(kFrozenSystemTag);
    for (eOtherKey key; key.SweepOthers(kOldTag);) {
        struct {
            int16_t start_measure, end_measure, percent, reserved[2];
            uint16_t flags;
        } old;
        LoadOther(key, &old);
        const FrozenSystem system{old.start_measure, old.end_measure, 0, old.percent * 100, old.flags};
        SaveOther(kFrozenSystemTag, key.cmper, key.inci, &system);
    }
    SweepDeleteOthers(kOldTag);
}

// A system's size and its frozen measures lay beside it.
void Convert380_SSPEC(Conversion&) {
    constexpr uint16_t kWasFrozen = 0x0080, kWasReduced = 0x0800;
    constexpr uint16_t kFrozenKeepsStretch = 0x0400, kKeepsStretch = 0x0004;
    struct OldSystem {
        int16_t top, left, right, bottom, start_measure;
        uint16_t flags;
    };
    for (eOtherKey key; key.SweepOthers(kSystemTag); key.inci = kAfterLastInci) {
        OldSystem old;
        LoadOther(kSystemTag, key.cmper, 0, &old);
        SSPEC system;
        system.topMargin = old.top;
        system.leftMargin = old.left;
        system.rightMargin = old.right;
        system.bottomMargin = old.bottom;
        system.startMeasure = old.start_measure;
        system.systemPercent = 100;
        uint16_t scaling = kSystemInUse;

        struct {
            int16_t percent, reserved[4];
            uint16_t flags;
        } reduction;
        if (old.flags & kWasReduced && LoadOther(kReductionTag, key.cmper, 0, &reduction) &&
            reduction.percent) {
            system.systemPercent = reduction.percent;
            const bool is_scaled = get_field<13, 1>(reduction.flags),
                       in_use = get_field<14, 1>(reduction.flags);
            scaling = uint16_t((is_scaled ? kSystemIsScaled : 0) | (in_use ? kSystemInUse : 0));
        }
        FrozenSystem frozen;
        if (old.flags & kWasFrozen && LoadOther(kFrozenSystemTag, key.cmper, 0, &frozen)) {
            system.endMeasure = frozen.end_measure;
            system.horzStretch[0] = int16_t(frozen.stretch >> 16);
            system.horzStretch[1] = int16_t(frozen.stretch);
            if (frozen.flags & kFrozenKeepsStretch) scaling |= kKeepsStretch;
        }
        system.systemFlags = uint16_t((old.flags & ~(kWasFrozen | kWasReduced)) | scaling);
        system.Save(int16_t(key.cmper));
    }
    SweepDeleteOthers(kFrozenSystemTag);
    SweepDeleteOthers(kReductionTag);
}

void ConvertSSPECStaffHeight_TmxR7b3(Conversion&) {
    constexpr OFIX kFourSpaces = 6144;
    SSPEC system;
    for (int16_t number = 0; SSPEC::Sweep(number);) {
        if (!system.Load(number)) continue;
        system.SetStaffHeight(kFourSpaces);
        system.Save(number);
    }
}

void ConvertINSTUSED37toR4x(Conversion&) {
    for (eOtherKey key; key.SweepOthers(kOldSlotTag);) {
        OldSlot old;
        LoadOther(key, &old);
        INSTUSED slot;
        slot.staff = old.staff;
        slot.separation = OVPU(old.position);
        slot.Save(key.cmper, -1, false);
    }
    SweepDeleteOthers(kOldSlotTag);
}

// Studio view got distances of its own.
void ConvertSeqInstUsed_R11b13(Conversion&) {
    constexpr uint16_t kFirstList = 65400, kLastList = 65408;
    INSTUSED slot;
    for (uint16_t list = kFirstList; list <= kLastList; ++list)
        for (int16_t index = 0; slot.Load(list, index); ++index) {
            slot.separation = CalcStudioSepar(index);
            slot.Save(list, index, false);
        }
}
