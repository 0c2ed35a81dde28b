#pragma once

#include <cstdint>
#include <set>
#include <utility>
#include <vector>

#include "engine/records/region.h"

struct MIDIACTION;

// What a person has picked out of a region: stretches of time for events and tempos, single notes by their
// entry and id.
struct MidiSelection {
    std::vector<TMXREGION> stretches;
    std::set<std::pair<int32_t, int16_t>> notes;
};

// Edits of how a selected region is played. They run inside the caller's Edit; one that answers false was
// cancelled, and the caller lets its Edit go without ending it.

// Without a selection all of the region is edited.
[[nodiscard]] bool EditMidi(const TMXREGION& region, const MIDIACTION& action,
                            const MidiSelection* selection = nullptr);
// Deletes the events of the action's kind; notes are played as they are written, with the document's
// velocity.
[[nodiscard]] bool ClearMidi(const TMXREGION& region, const MIDIACTION& action,
                             const MidiSelection* selection = nullptr);
// Puts the data of the action's kind also where the region's copy would stand. Notes take that of the notes
// at the same time. Tempos aren't copied.
void CopyMidi(const TMXREGION& region, const TMXMUSICPOINT& destination, const MIDIACTION& action);
