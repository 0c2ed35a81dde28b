#include "engine/engraving/items/lines_around.h"

#include <algorithm>
#include <utility>

#include "engine/score/entries/entry_measures.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/cut_lyric_lines.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/store/tables/lyric_assignments.h"

namespace {

using Lyrics = std::set<std::pair<int16_t, int16_t>>;  // by tag and number

Lyrics lyrics_of(int32_t entry) {
    Lyrics lyrics;
    LYRICS lyric;
    for (int16_t i = 0; lyric.GetLyricAssignment(entry, i); ++i)
        lyrics.insert({lyric.tag, int16_t(lyric.data.lyric_number())});
    return lyrics;
}

class StartsAround {
public:
    StartsAround(int16_t first, int16_t last) : first_(first), last_(last) {
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(first)) add_start_of(mark.shape);
    }

    void look_at(int16_t staff) {
        for (const SSENDPT& start : TakeCutLyricLines(staff)) add(start);
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            look_at_measure_before(staff, layer);
            look_at_syllables_before(staff, layer, take_measures(staff, layer));
        }
    }

    std::map<int16_t, std::set<EntryPlace>> by_staff;

private:
    // One that has moved is among the changed measures.
    void add(const SSENDPT& start) {
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (IsEntryInFrame(start.staff, start.measure, layer, start.position))
                by_staff[start.staff].insert({start.measure, start.position});
    }
    void add_start_of(uint16_t number) {
        if (const SMARTSHAPE shape(number); shape.IsLyricBasedSmartShape()) add(shape.start.point);
    }

    // A word that is held as far as there may be held on now.
    void look_at_measure_before(int16_t staff, int16_t layer) {
        for (const HENTRY& entry : EntriesOfLayer(staff, int16_t(first_ - 1), layer)) {
            if (!(entry.flags2 & kHasSmartShapes)) continue;
            for (const uint16_t shape : LoadSmartShapeLyricMarks(entry.entnum)) add_start_of(shape);
            for (const uint16_t shape : LoadSmartShapeEntryMarks(entry.entnum)) add_start_of(shape);
        }
    }

    // Answers what is sung there.
    Lyrics take_measures(int16_t staff, int16_t layer) {
        Lyrics sung;
        for (int16_t measure = first_; measure <= last_; ++measure)
            for (const HENTRY& entry : EntriesOfLayer(staff, measure, layer)) {
                if (!(entry.flags & kHasLyrics) && !(entry.flags2 & kHasSmartShapes)) continue;
                by_staff[staff].insert({measure, entry.entnum});
                if (entry.flags & kHasLyrics) sung.merge(lyrics_of(entry.entnum));
            }
        return sung;
    }

    // A hyphen that led nowhere may lead to one of these now.
    void look_at_syllables_before(int16_t staff, int16_t layer, Lyrics sung) {
        for (LayerWalk walk(staff, layer, {int16_t(first_ - 1), 0}, -1); !sung.empty() && walk.next();) {
            if (!(walk.entry.flags & kHasLyrics)) continue;
            by_staff[staff].insert(walk.place());
            for (const auto& lyric : lyrics_of(walk.entry.entnum)) sung.erase(lyric);
        }
    }

    int16_t first_, last_;
};

}  // namespace

std::map<int16_t, std::set<EntryPlace>> StartsOfLinesAround(const std::vector<int16_t>& staves, int16_t first,
                                                            int16_t last) {
    StartsAround starts(first, last);
    for (const int16_t staff : staves) starts.look_at(staff);
    std::erase_if(starts.by_staff,
                  [&staves](const auto& one) { return !std::ranges::count(staves, one.first); });
    return std::move(starts.by_staff);
}
