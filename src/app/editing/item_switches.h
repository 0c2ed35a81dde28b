#pragma once

#include <bitset>
#include <cstdint>
#include <initializer_list>
#include <optional>

#include "app/editing/notes/entry_actions.h"
#include "engine/records/layout_options.h"
#include "engine/score/entries/entry_details.h"

// Which kinds of items take part when music is copied, pasted or cleared.

template <class Kind, int kCount>
struct ItemSet : std::bitset<kCount> {
    ItemSet() = default;
    ItemSet(std::initializer_list<Kind> kinds) {
        for (const Kind kind : kinds) this->set(size_t(kind));
    }
    static ItemSet every() {
        ItemSet items;
        items.set();
        return items;
    }
    bool has(Kind kind) const { return this->test(size_t(kind)); }
};
using EntryItems = ItemSet<EETAGS_INDEX, kDetailKinds>;
using MeasureItems = ItemSet<MeasureItem, kMeasureItems>;
using StaffMeasureItems = ItemSet<StaffMeasureItem, kStaffMeasureItems>;

enum MM_IMPLODE_TYPE : int32_t { kNoImplode = 0, kImplodeOntoNewStaff = 1, kImplodeOntoFirstStaff = 2 };
enum MM_EXPLODE_MODE : int32_t { kNoExplode = 0, kExplodeOntoNewStaves = 1, kExplodeOntoStaff = 2 };

// A new one has everything off.
struct MMMem {
    EntryItems entryItems;
    MeasureItems measureItems;
    StaffMeasureItems staffItems;
    ENTACTION entryAction;
    bool clearStaffStyles = false;
    // What else a pass over a region does (region_pass.h).
    bool checkTies = false, convertMirrors = false, retranscribe = false;
    MM_IMPLODE_TYPE implode = kNoImplode;
    MM_EXPLODE_MODE explode = kNoExplode;
    int16_t explodeStaves = 0, explodeTarget = 0;  // how many new ones, or from which staff on
    std::optional<LYRBEAM_OPTIONS> lyricBeaming;
    std::optional<LAYOUT_OPTIONS> spacing;

    void DoAllEntryActions();
    // Whether entry details with this tag take part; those of no kind always do.
    bool FilterByTag(int16_t tag) const;
};
// What is copied while the filter is off.
MMMem MMMemDefaultOn();

// The user's switches while the filter is on, else the default ones.
const MMMem& GetMMMem();
void SetMMMem(const MMMem& switches);
bool GetUseFilterForPaste();
void SetUseFilterForPaste(bool on);
