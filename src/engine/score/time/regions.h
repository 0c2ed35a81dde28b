#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/region.h"

// What can be asked of a selection, and done to it, with nothing but the score. Growing and shrinking it as
// the keyboard does stands in region_steps.h.

// The staff at a point; 0 for an empty slot or the audio track.
int16_t GetInst(const TMXMUSICPOINT& point);

// ---- Making

// From staff numbers; a staff that isn't in the list gives slot 0.
TMXREGION MakeRegion(uint16_t list, int16_t start_staff, int16_t start_measure, ODU start_odu,
                     int16_t end_staff, int16_t end_measure, ODU end_odu);
// Whole measures on all staves of a list.
TMXREGION MakeStackRegion(uint16_t list, int16_t first_measure, int16_t last_measure);
// `studio_staves`: in a studio list also the tap-tempo staff.
void SetRegionToEntireDocument(TMXREGION& region, uint16_t list, bool studio_staves);
// One staff from a point on for so long, by that staff's metres. Behind the score the last metre goes on.
void CalcMusicRegion(TMXREGION& region, const TMXMUSICPOINT& start, ODU duration);
// Widens it to hold a whole measure of a staff.
void AddToRegion(TMXREGION& region, uint16_t list, int16_t staff, int16_t measure);
// The start before the end, and above it.
void NormalizeMusicRegion(TMXREGION& region);
// Whether it changed.
bool ForceFullMeasureSelection(TMXREGION& region);
void SetToStackSelection(TMXREGION& region);
// The part of `source` that lies in a measure. False, and `region` stays, when there is none.
bool IntersectOrvenaRegion(TMXREGION& region, const TMXREGION& source, int16_t measure);
// Leaves out the tap-tempo staff and the audio track; `convert` makes it a region of the score's own list.
void RemoveStudioOnlyStavesFromRegion(TMXREGION& region, bool convert);

// ---- Asking

// The empty region is; the order of the points doesn't count.
bool IsOrvenaRegionValid(const TMXREGION& region);
bool IsFullMeasureSelection(const TMXREGION& region);
// Whole measures on all staves.
bool IsStackSelection(const TMXREGION& region);
// Whether it would be one when dropped there.
bool IsStackSelection(const TMXREGION& region, const TMXMUSICPOINT& drop);
// The first slot of its list with an ordinary staff.
int16_t GetTopInstrumentSlot(const TMXREGION& region);
ODU CalcRegionDuration(const TMXREGION& region);

// A staff, slot or measure of 0 stands for any.
bool IsInRegion(const TMXREGION& region, int16_t staff, int16_t measure);
bool IsSlotMeasInRegion(const TMXREGION& region, int16_t slot, int16_t measure);
bool IsMusicPointInRegion(const TMXREGION& region, const TMXMUSICPOINT& point);
// Whether an item at this position of one of the region's measures belongs to it. What stands before the
// first beat does when the measure's start is selected.
bool IsODUItemInMeasRange(const TMXREGION& region, int16_t measure, ODU position);
// The same for a distance in a measure of this width.
bool IsOVPUItemInMeasRange(const TMXREGION& region, OVPU width, int16_t measure, int16_t staff,
                           OVPU position);

// ---- Walking
//
//     for (const int16_t measure : RegionMeasures(region))
//         for (const int16_t staff : RegionStaves(region)) use(staff, measure, RegionSpan(region, measure));

// First and last slot, rising; false when it names none.
bool set_ABSLOT(const TMXREGION& region, int16_t& first, int16_t& last);
// Top to bottom, without the audio track.
std::vector<int16_t> RegionStaves(const TMXREGION& region);
// Of the document, whichever part is current: the tap-tempo staff too.
std::vector<int16_t> AllStaves();
// Those that the score has.
std::vector<int16_t> RegionMeasures(const TMXREGION& region);

// A stretch of one measure; both ends belong to it.
struct MeasureSpan {
    ODU from, to = kMeasureEnd;

    bool holds(ODU position) const { return from <= position && position <= to; }
    bool is_whole() const { return from <= 0 && to == kMeasureEnd; }
};
// Positions count as in loaded frames. Where the region reaches an end of the measure's music, the span is
// open there: a selected pickup measure is a whole one.
MeasureSpan RegionSpan(const TMXREGION& region, int16_t measure);

// A staff or a measure, and the one that it is copied to.
struct CopyPair {
    int16_t from = 0, to = 0;
    bool operator==(const CopyPair&) const = default;
};
// In an order in which nothing is overwritten before it was copied. Pairs with an empty slot or the audio
// track are left out.
std::vector<CopyPair> PairStaves(const TMXREGION& region, const TMXMUSICPOINT& destination);
std::vector<CopyPair> PairMeasures(const TMXREGION& region, const TMXMUSICPOINT& destination);
