#pragma once

#include <map>
#include <tuple>
#include <vector>

#include "app/editing/clips/clip.h"
#include "app/editing/clips/pasted_definitions.h"
#include "app/editing/clips/pouring.h"
#include "app/editing/clips/syllables.h"
#include "app/editing/item_switches.h"

class Progress;

// The steps of a paste; pasting.cpp says in which order they run. All work in the score, inside the paste's
// edit, and throw a PasteFailure.
namespace clips {

struct PastedStaff {
    const ClipStaff& from;
    int16_t staff;
    TimeMapping time;  // by the metres of the two staves
};

// One copy of a clip on its way to one place.
struct Paste {
    Clip& clip;
    PastedDefinitions& definitions;
    PastedLyrics& lyrics;
    Progress& progress;
    MMMem switches;
    bool is_insert = false;
    std::vector<int16_t> layers{};

    std::vector<PastedStaff> staves{};  // those of the clip from the top, as far as the score has any
    TimeMapping time{};                 // by the metres of the measures

    // The entries that shapes may hang on: by staff, measure and number in the clip their new numbers.
    std::map<std::tuple<int16_t, int16_t, int32_t>, int32_t> copies{};
    Pourer::Arrivals arrivals{};

    // Where a staff of the clip goes; null when nowhere.
    const PastedStaff* find(int source_staff) const {
        const std::optional<size_t> index = clip.find_staff(source_staff);
        return index && *index < staves.size() ? &staves[*index] : nullptr;
    }
    void step(int16_t staff) const;  // tells the user, who can cancel
};

// Calls `use` with each packet of a kind that hangs on a measure of the clip; the reader then stands at it.
template <class Packet, class Use>
void ForEachItem(Clip& clip, const ClipMeasure& measure, Use use) {
    for (const READLIB& place : measure.items) {
        if (place.current()->id != Packet::kId) continue;
        clip.file.reader = place;
        use(static_cast<const Packet&>(*place.current()));
    }
}

// ---- pasted_measures.cpp. Measure for measure from this one on, on all staves.
void PasteMeasureRecords(Paste& paste, int16_t first);  // keys, metres, widths, breaks, barlines
void PasteRepeats(Paste& paste, int16_t first);
void PasteFLOATS(Paste& paste, int16_t first);

// ---- pushing.cpp. Everything on the staves from the start of the paste on moves behind its end.
void PushMusicOn(Paste& paste);

// ---- pasted_entries.cpp
void PasteEntries(Paste& paste);       // in the place of those that are there
void MergeEntryDetails(Paste& paste);  // onto those that are there

// ---- pasted_items.cpp
void PasteStaffStyles(Paste& paste);
void PasteClefs(Paste& paste);
void PasteStaffItems(
    Paste& paste);  // texts, pictures, ossias, MIDI data, places of numbers; and tempo changes

// ---- pasted_marks.cpp
void PasteMeasureExpressions(Paste& paste);
void PasteSmartShapes(Paste& paste);
// A staff list of the clip with the staves that they became.
ShowStaffList PastedStaffList(Paste& paste, int16_t number);

// ---- What pasting and pushing share

// A place that is kept as a distance in its measure.
struct DistancePlace {
    int16_t measure, distance;
};
ODU TimeAtDistance(int16_t staff, int16_t measure, int16_t distance);
DistancePlace PlaceAtTime(int16_t staff, MEASPOINT point);

void SetMeasureFlag2(int16_t measure, uint16_t flag);

}  // namespace clips
