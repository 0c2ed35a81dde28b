#pragma once

#include <cstdint>

#include "engine/records/bits.h"
#include "engine/records/links.h"

// MeasExprAssign::assignFlags.
enum MeasureExpressionFlag : uint16_t {
    kExpressionPlaceIsHeard = 0x0400,  // the horizontal offset counts in playback
    kExpressionPlacedPerStaff = 0x0800,
    kExpressionOnOneStaff = 0x1000,
    kExpressionIsShape = 0x2000,
    kExpressionIsHidden = 0x4000,
};

// An expression in a measure. A measure has several, by inci.
struct MeasExprAssign {
    int16_t exprID = 0;
    int16_t horzOffset = 0;   // OVPU, or ODU: see IsHorzOffsetODU
    int16_t vertOffset = 0;   // OVPU
    int16_t posID = 0;        // the key of its places on single staves
    int16_t staffOrList = 0;  // the staff, or a staff list (0: all staves)
    uint16_t assignFlags = 0;

    MeasExprAssign() = default;
    MeasExprAssign(int16_t measure, int16_t inci) { LoadExprAssign(measure, inci); }
    bool LoadExprAssign(int16_t measure, int16_t inci, int16_t* count = nullptr);
    // A negative inci makes a new one; its inci.
    int16_t SaveExprAssign(int16_t measure, int16_t inci, bool force = false,
                           LINK_ITEMS_TYPE items = kLinkAll);
    int16_t CreateExprAssignAndUpdateMeasFlag(int16_t measure);
    static bool DeleteMeasExprAssigns(int16_t measure);
    static bool DeleteMeasExprAssign(int16_t measure, int16_t inci);
    static bool ExistMeasExprAssigns(int16_t measure);
    static int16_t CountMeasExprAssignIncis(int16_t measure);
    static bool SweepMeasExprAssigns(int16_t& measure, int16_t& inci);
    static int16_t CopyInci(int16_t measure, int16_t inci, int16_t to_measure);
    // The wanted posID, or the next that no expression of the measure and no place has.
    static int16_t FreePosID(int16_t measure, int16_t wanted = 1);

    bool has(MeasureExpressionFlag flag) const { return (assignFlags & flag) != 0; }
    // These tell playback when timing changes.
    void SetExprDefID(int16_t number);
    void SetHorzOffset(int16_t offset);
    bool IsPlaybackTypeForTimeChanged() const;
    static bool MeasExprAssignIsTimeType(int16_t measure, int16_t inci);
    bool IsHorzOffsetODU(bool negative_is_ovpu) const;
    // Also by the place of that staff.
    bool GetHidden(int16_t measure, int16_t staff) const;

    LINK_STATE GetLinkState(int16_t measure, int16_t inci) const;
    void SetLinkState(LINK_STATE state, int16_t measure, int16_t inci, LINK_ITEMS_TYPE items) const;
    static bool IsIndividualPositioningLinked(int16_t measure, int16_t inci);

    // Answers how many damage has emptied; with `repair` they are deleted.
    static int16_t CheckMeasExprAssignCorruption(bool repair);
    void ReverseBytes();
    bool operator==(const MeasExprAssign&) const = default;
};
static_assert(sizeof(MeasExprAssign) == 12);

// NoteExprAssign::noteAssignFlags.
enum NoteExpressionFlag : uint16_t {
    kNoteExpressionIsHidden = 0x0001,
    kNoteExpressionPlaceIsHeard = 0x0100,
    kNoteExpressionIsText = 0x8000,  // else a shape
};

// An expression on an entry.
struct NoteExprAssign {
    int16_t exprID = 0;
    int16_t horzOffset = 0, vertOffset = 0;  // OVPU
    int16_t reserved = 0;
    uint16_t noteAssignFlags = 0;

    bool LoadExprAssign(int32_t entry, int16_t inci, int16_t* count = nullptr);
    int16_t SaveExprAssign(int32_t entry, int16_t inci, bool force = false, LINK_ITEMS_TYPE items = kLinkAll);
    static bool Delete(int32_t entry);
    static bool Delete(int32_t entry, int16_t inci);
    static bool Exist(int32_t entry, int16_t inci = 0);
    static bool SweepOnEntry(int32_t entry, int16_t& inci);
    static bool Sweep(int32_t& entry, int16_t& inci);

    bool has(NoteExpressionFlag flag) const { return (noteAssignFlags & flag) != 0; }
    void SetExprDefID(int16_t number);
    void SetHorzOffset(int16_t offset);
    void SetUsePositionInPlayback(bool on);
    bool IsPlaybackTypeForTimeChanged() const;
    static bool NoteExprAssignIsTimeType(int32_t entry, int16_t inci);
    static bool HasPlaybackTypeForTimeChanged(int32_t entry);
    static LINK_STATE GetLinkState(int32_t entry, int16_t inci);
    static void SetLinkState(LINK_STATE state, int32_t entry, int16_t inci, LINK_ITEMS_TYPE items);
    void ReverseBytes();
    bool operator==(const NoteExprAssign&) const = default;
};
static_assert(sizeof(NoteExprAssign) == 10);
