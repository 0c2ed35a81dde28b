#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/records/units.h"

struct PAGEFORMAT;

// SSPEC::systemFlags.
enum SystemFlag : uint16_t {
    kSystemInUse = 0x0001,
    kSystemIsScaled = 0x0002,
    kSystemHasStaffSizes = 0x0400,  // staves with a size of their own in this system
    kSystemHasOwnStaves = 0x4000,   // its staff list has the system's number
};

// A line of music on a page of the current part. Distances are in OVPU, negative downwards.
struct SSPEC {
    int16_t topMargin = 0, leftMargin = 0, rightMargin = 0, bottomMargin = 0;
    int16_t startMeasure = 0;
    uint16_t systemFlags = kSystemInUse;
    int16_t endMeasure = 0;  // the first one after the system
    int16_t horzStretch[2] = {};
    int16_t systemPercent = 0;
    int16_t distanceBetweenSystems = 0;  // from the system above
    int16_t staffHeight = 1536;          // in 1/16 OVPU; 0 is the standard height
    int16_t reserved[2] = {};
    int16_t systemNumber = 0;  // in memory only; 0 = not loaded

    SSPEC() = default;
    explicit SSPEC(int16_t system);
    bool Load(int16_t system);
    bool Save() const;
    bool Save(int16_t system) const;
    void Reset();
    static bool Exist(int16_t system);
    static bool Delete(int16_t system);
    static bool Sweep(int16_t& system, bool forward = true);
    static int16_t GetNewStaffSystemID(int16_t minimum);

    void InitToDefault(int16_t system, int16_t start_measure, int16_t end_measure, const PAGEFORMAT& format);

    bool ContainsMeasure(int16_t measure) const { return startMeasure <= measure && measure < endMeasure; }
    OFIX GetStaffHeight() const;
    void SetStaffHeight(OFIX height);
    // How much the system is scaled, in hundredths of a percent.
    int32_t ComputeReduction() const;
    // From its staves' top to below the bottom margin, negative.
    OVPU GetSystemHeight(bool top_margin) const;
    // How far measures are stretched to fill the line, in hundredths of a percent.
    int32_t GetHorzStretch() const;
    void SetHorzStretch(int32_t stretch);
    // The size of one staff, 100 when it has none of its own.
    int16_t GetStaffPerc(int16_t staff) const;
};
inline constexpr int kSystemBytes = 28;  // what is stored: everything up to systemNumber
static_assert(offsetof(SSPEC, systemNumber) == kSystemBytes);

// The system that holds a measure; 0 while it isn't laid out.
int16_t FindSystem(int16_t measure);
int16_t GetStaffPerc(int16_t system, int16_t staff);
void SetStaffPerc(int16_t system, int16_t staff, int16_t percent);
