#pragma once

#include <cstdint>

#include "engine/records/links.h"
#include "engine/records/tuplet_data.h"

// A tuplet that starts on an entry. It ends when its written length is filled; what its notes last is
// computed with the frame's positions and nowhere else. An entry can start several, the longest encloses the
// others.
struct TUPLETDEF : TupletData {
    static constexpr int kMostOnEntry = 8;

    TUPLETDEF() = default;
    TUPLETDEF(const TupletData& data) : TupletData(data) {}

    bool LoadTupletDef(int32_t entry, int16_t index);
    void SaveTupletDef(int32_t entry, int16_t index, bool force = false,
                       LINK_ITEMS_TYPE items = kLinkAll) const;
    int16_t CreateTupletDef(int32_t entry) const;  // its index, -1 on failure
    static bool ExistTupletDef(int32_t entry, int16_t index = 0);
    static bool DeleteTupletDef(int32_t entry, int16_t index);
    static bool DeleteTupletDefs(int32_t entry);
    static bool SweepAll(int32_t& entry, int16_t& index, bool forward = true);
    static LINK_STATE GetLinkState(int32_t entry, int16_t index);
    static void SetLinkState(LINK_STATE state, int32_t entry, int16_t index, LINK_ITEMS_TYPE items);

    void ResetTuplet() { *this = TUPLETDEF(); }
    void SetSymbolicNumber(int16_t n) { symbolicNum = uint16_t(n < 1 ? 1 : n); }
    // The ratio that plays one length in another: 1536 in 1024 is 3 eighths in the time of 2.
    void MakeTuplet(ODU nominal, ODU real);
    void ReverseBytes();
};

// The tuplets that start on an entry, the longest first; how many.
int16_t LoadTupletList(int32_t entry, int16_t* indexes, int16_t most);
