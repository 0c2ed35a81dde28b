#pragma once

#include <cstdint>
#include <string>

#include "engine/containers/list.h"
#include "engine/records/tags.h"

struct TMXREGION;

// Staff numbers with a meaning of their own in a staff list.
inline constexpr int16_t SHOW_ON_TOP_STAFF = -1;
inline constexpr int16_t SHOW_ON_BOTTOM_STAFF = -2;
inline constexpr int16_t SHOW_ON_ALL_STAVES = -3;

// On which staves a repeat or an expression shows: a named choice for the score and one for the parts. Each
// has a second, forced list for staves that hide such things unless they are listed there.
class ShowStaffList {
public:
    ShowStaffList() = default;
    ShowStaffList(int16_t number, bool load_name) { LoadShowStaffList(number, load_name); }

    int16_t number = 0;
    std::string name;  // at most 127 bytes
    TMXLIST<int16_t> score, forced_score, parts, forced_parts;

    void LoadShowStaffList(int16_t number, bool load_name);
    void SaveShowStaffList(int16_t number = 0);
    static int16_t NewShowStaffList();
    static void DeleteShowStaffList(int16_t number);
    static bool SweepShowStaffList(int16_t& number);
    static bool ExistShowStaffList(int16_t number);
    // The number of an equal list, or of a new one; 0 for a new one that isn't to be saved.
    int16_t FindOrCreateStaffList(bool save);

    // The list that is stored under one of the four staff list tags; null for another tag.
    TMXLIST<int16_t>* list(int16_t tag);
    const TMXLIST<int16_t>* list(int16_t tag) const;

    void SetListName(const char* text);
    void AddListElement(int16_t tag, int16_t value);
    bool RemoveStaff(int16_t staff);  // whether it was in one of the four
    bool IsListEmpty() const;
    int16_t IsListSingleStaff() const;  // the staff, or 0
    static bool Equivalant(const ShowStaffList& a, const ShowStaffList& b);

    bool SimpleSearchStaffList(int16_t staff, int16_t tag) const;
    // Whether an item shows on a staff that stands in this slot of a list of staves.
    bool SearchStaffList(int16_t staff, int16_t tag, uint16_t staves, int16_t slot) const;
    // The same, in the score's list or that of the parts, as the current part asks.
    bool SearchScorePartsStaffLists(int16_t staff, int16_t score_tag, int16_t parts_tag, uint16_t staves,
                                    int16_t slot) const;

    void MergeList(const ShowStaffList& other);
    // Staves of one list become those that stand in the same slots of another, counted from `first_slot`.
    bool AdjustShowStaffList(uint16_t from, uint16_t to, int16_t first_slot);
    void SetToAllStaves();
    void SetToAllStaves(int16_t tag);
    // Takes out the staves inside the region, or all others.
    void PruneList(const TMXREGION& region, bool keep_inside);
    // Lists that name every staff become "all staves"; whether the item shows on all.
    bool HandleAllStaves();
};

// For a list that has no name.
std::string GetDefaultStaffListName(int16_t number);

// On stored lists.
bool SearchStaffList(int16_t staff, int16_t number, int16_t tag, uint16_t staves, int16_t slot);
bool SearchScorePartsStaffLists(int16_t number, int16_t staff, int16_t score_tag, int16_t parts_tag,
                                uint16_t staves, int16_t slot);
