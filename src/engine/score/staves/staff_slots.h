#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/records/staff_lists.h"
#include "engine/records/units.h"
#include "engine/score/staves/staff_record.h"
#include "engine/score/time/time_range.h"

inline constexpr int16_t kScrollSystem = -9;  // the system number in scroll and studio view

// A staff in a staff list.
struct INSTUSED {
    int16_t staff = 0;
    int16_t trackType = 0;
    int16_t reserved[2] = {};
    OVPU separation;  // from the top of the system, negative downwards
    StoredRange range = MEASRANGE::all();

    IU_TRACK_TYPE GetIUTrackType() const { return trackType == kAudioTrack ? kAudioTrack : kStaffTrack; }
    void SetIUTrackType(IU_TRACK_TYPE track) { trackType = track == kAudioTrack; }

    // The index counts from 0. `in_step` changes the matching studio or scroll list too.
    bool Load(uint16_t list, int16_t index, int16_t* count = nullptr);
    int16_t Save(uint16_t list, int16_t index, bool in_step) const;  // -1 appends; the index, or -1
    static bool Exist(uint16_t list, int16_t index);
    static bool Delete(uint16_t list, bool in_step);
    static bool Delete(uint16_t list, int16_t index, bool in_step);
    static bool Sweep(uint16_t& list, bool forward = true);

    static bool IsStudioViewIUCmper(uint16_t list) { return is_studio_list(list); }
    static bool IsScrollViewIUCmper(uint16_t list) {
        return list == kScoreStaves || (list >= kFirstStaffSet && list <= kLastStaffSet);
    }
    static uint16_t GetMatchingStudioViewIUCmper(uint16_t list);
    static uint16_t GetMatchingScrollViewIUCmper(uint16_t list);
    static void RespaceStudioIUList(uint16_t list);
    static void DuplicateIULISTForStudio(uint16_t list);
    void ReverseBytes();
};
static_assert(sizeof(INSTUSED) == 24);

class IULIST : public TMXLIST<INSTUSED> {
public:
    IULIST() = default;
    explicit IULIST(uint16_t list) { Load(list); }
    int16_t Load(uint16_t list);  // the number of slots
    void Save(uint16_t list, bool in_step);
    uint16_t list_number() const { return list_; }

    // Slots count from 1.
    int16_t GetInstFromIUSlot(int16_t slot, IU_TRACK_TYPE track = kAnyTrack, INSTUSED* out = nullptr) const;
    int16_t GetIUSlotFromInst(int16_t staff, IU_TRACK_TYPE track = kAnyTrack, INSTUSED* out = nullptr) const;
    bool set_IU(int16_t slot, const INSTUSED& record);
    bool SortSepar();

    OVPU GetTopStaffSepar() const;
    OVPU GetBottomStaffSepar(bool all_tracks) const;
    OVPU ResetSeparValues(OVPU amount);
    OVPU GetStaffSystemBottom(int16_t system, bool all_tracks) const;
    // The staff nearest to a height.
    int16_t ssys_spot(OVPU position, IU_TRACK_TYPE* track = nullptr) const;

private:
    uint16_t list_ = 0;
};

// The same on stored lists. Slots count from 1; 0 means that there is none.
int16_t GetInstFromIUSlot(uint16_t list, int16_t slot, IU_TRACK_TYPE track = kAnyTrack,
                          INSTUSED* out = nullptr);
int16_t GetIUSlotFromInst(uint16_t list, int16_t staff, IU_TRACK_TYPE track = kAnyTrack,
                          INSTUSED* out = nullptr);
int16_t ConvertIUSlot(int16_t slot, uint16_t from, uint16_t to);
int16_t CountInstruments(uint16_t list, IU_TRACK_TYPE track = kAnyTrack);
int16_t GetTopSlot(uint16_t list);
int16_t AppendIU(uint16_t list, int16_t start_slot, const INSTUSED& record);
int16_t InsertIU(uint16_t list, int16_t slot, const INSTUSED& record);
bool DeleteIUSlot(uint16_t list, int16_t slot, bool close_gap);
void MoveSlotsBelow(uint16_t list, int16_t slot, OVPU down);
void DeleteIUList(uint16_t list, bool with_groups);
OVPU stave_depth(uint16_t list, bool all_tracks);
OVPU GetStaffSystemBottom(uint16_t list, int16_t system, bool all_tracks);
int16_t ssys_spot(uint16_t list, OVPU position, IU_TRACK_TYPE* track = nullptr);

// The studio list of a scroll list, and the other way round; any other list itself.
uint16_t GetMatchingList(uint16_t list);
// What a changed slot, or a whole stored list, asks of the matching one. Without a staff there was, or is, no
// slot.
void KeepListsInStep(uint16_t list, const INSTUSED& before, const INSTUSED& after);
void KeepListsInStep(const IULIST& staves);

// The list that a system is drawn with: its own, or the given one.
uint16_t GetIUListOfSystem(int16_t system, uint16_t list);
// Where the studio view puts a slot; the index counts from 0.
OVPU CalcStudioSepar(int16_t index);

// How far apart new staves stand.
OVPU GetDefaultStaffSepar();
void SetDefaultStaffSepar(OVPU separation);
OVPU GetDefaultStaffSeparIncr();
void SetDefaultStaffSeparIncr(OVPU increment);
bool GetAutoAdjustStaffSepar();
void SetAutoAdjustStaffSepar(bool on);
