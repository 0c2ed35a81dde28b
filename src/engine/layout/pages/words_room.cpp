#include "engine/layout/pages/words_room.h"

#include <algorithm>

#include "engine/layout/pages/even_systems.h"
#include "engine/layout/update.h"
#include "engine/records/entry_flags.h"
#include "engine/records/page_format.h"
#include "engine/records/rounding.h"
#include "engine/score/entries/layer_walk.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/lyrics.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"

namespace {

constexpr OVPU kToleratedLack = 28;  // else a second verse would move most pages

// From the top line of the last staff to that of the next system.
OVPU distance_of_systems(const SSPEC& system) {
    const OVPU unscaled(system.topMargin + system.distanceBetweenSystems);
    return OVPU(system.bottomMargin) + scaled(unscaled, 10000, std::max(system.ComputeReduction(), 1));
}

// What stands below the staff in a list. False when it is far enough away.
bool move_staves_apart(uint16_t list, int16_t staff, OVPU closest) {
    INSTUSED words, next;
    const int16_t slot = GetIUSlotFromInst(list, staff, kStaffTrack, &words);
    if (!slot || !GetInstFromIUSlot(list, int16_t(slot + 1), kAnyTrack, &next)) return false;
    const OVPU room = next.separation - words.separation - closest;
    if (room <= kToleratedLack) return false;
    MoveSlotsBelow(list, slot, room);
    return true;
}

void move_systems_apart(OVPU room) {
    uPageFormat.systemBottom = saturated<int16_t>(uPageFormat.systemBottom - room.value);
    PackGlobals();
    for (int16_t number = 0; SSPEC::Sweep(number);) {
        SSPEC system(number);
        system.bottomMargin = saturated<int16_t>(system.bottomMargin - room.value);
        system.Save();
    }
}

}  // namespace

OVPU ClosestBelowLyric(int16_t staff, int16_t lyric_tag, int16_t number) {
    constexpr OVPU kBelowWords = 100;
    return GetLyricBaseline(-2 * kStaffSpace, lyric_tag, number, 0, staff, 0) - kBelowWords;
}

OVPU ClosestBelowWords(int16_t staff) {
    OVPU closest;
    for (int16_t layer = 0; layer < kLayers; ++layer)
        for (LayerWalk walk(staff, layer, {1, 0}, 1); walk.next();) {
            if (!(walk.entry.flags & kHasLyrics)) continue;
            LYRDATA syllable;
            for (const int16_t tag : {kVerseTag, kChorusTag, kSectionTag})
                for (int16_t i = 0; syllable.LoadLyricData(tag, walk.entry.entnum, i); ++i)
                    closest =
                        std::min(closest, ClosestBelowLyric(staff, tag, int16_t(syllable.lyric_number())));
        }
    return closest;
}

void MakeRoomForWords(int16_t staff) {
    const OVPU closest = ClosestBelowWords(staff);
    const ChangedPages pages;
    bool moved = false;
    if (GetIUSlotFromInst(kScoreStaves, staff) == CountInstruments(kScoreStaves)) {
        SSPEC usual;
        usual.InitToDefault(2, 2, 3, uPageFormat);
        const OVPU room = distance_of_systems(usual) - closest;
        if ((moved = room > kToleratedLack)) move_systems_apart(room);
    } else {
        moved = move_staves_apart(kScoreStaves, staff, closest);
    }
    for (int16_t system = 0; SSPEC::Sweep(system);)
        if (const uint16_t own = GetIUListOfSystem(system, kScoreStaves); own != kScoreStaves)
            moved |= move_staves_apart(own, staff, closest);
    if (!moved || !RecalcGlobals.autoUpdate) return;
    Force_UpdateLayout(false);
    pages.space_evenly();
}
