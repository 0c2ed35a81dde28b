#include "engine/engraving/items/lines_around.h"

#include "engine/score/entries/entry_measures.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/repeats.h"
#include "engine/store/tables/lyric_assignments.h"

namespace {

SungLyrics lyrics_of(int32_t entry) {
    SungLyrics lyrics;
    LYRICS lyric;
    for (int16_t i = 0; lyric.GetLyricAssignment(entry, i); ++i)
        lyrics.insert({lyric.tag, int16_t(lyric.data.lyric_number())});
    return lyrics;
}

// Of the repeat's ending that holds the measure; else the measure itself. A word is held into an ending or
// not by what is sung in all of it.
int16_t first_of_ending(int16_t measure) {
    int16_t ending = 0;
    for (int16_t next = 0; RepeatEndingStart::Sweep(next) && next <= measure;) ending = next;
    return ending && RepeatEndingStart::GetEndingLastMeasure(ending) >= measure ? ending : measure;
}

class StartsAround {
public:
    StartsAround(int16_t staff, int16_t first, int16_t last, const SungLyrics& lost)
        : staff_(staff), first_(first_of_ending(first)), last_(last) {
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(first_)) add_start_of(mark.shape);
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            look_at_measure_before(layer);
            SungLyrics sung = take_measures(layer);
            sung.insert(lost.begin(), lost.end());
            look_at_syllables_before(layer, std::move(sung));
        }
    }

    std::set<EntryPlace> places;

private:
    // One that has moved is among the changed measures.
    void add_start_of(uint16_t number) {
        const SMARTSHAPE shape(number);
        const SSENDPT& start = shape.start.point;
        if (!shape.IsLyricBasedSmartShape() || start.staff != staff_) return;
        for (int16_t layer = 0; layer < kLayers; ++layer)
            if (IsEntryInFrame(staff_, start.measure, layer, start.position))
                places.insert({start.measure, start.position});
    }

    // A word that is held as far as there may be held on now.
    void look_at_measure_before(int16_t layer) {
        for (const HENTRY& entry : EntriesOfLayer(staff_, int16_t(first_ - 1), layer)) {
            if (!(entry.flags2 & kHasSmartShapes)) continue;
            for (const uint16_t shape : LoadSmartShapeLyricMarks(entry.entnum)) add_start_of(shape);
            for (const uint16_t shape : LoadSmartShapeEntryMarks(entry.entnum)) add_start_of(shape);
        }
    }

    // Answers what is sung there.
    SungLyrics take_measures(int16_t layer) {
        SungLyrics sung;
        for (int16_t measure = first_; measure <= last_; ++measure)
            for (const HENTRY& entry : EntriesOfLayer(staff_, measure, layer)) {
                if (!(entry.flags & kHasLyrics) && !(entry.flags2 & kHasSmartShapes)) continue;
                places.insert({measure, entry.entnum});
                if (entry.flags & kHasLyrics) sung.merge(lyrics_of(entry.entnum));
            }
        return sung;
    }

    // A hyphen that led nowhere may lead to one of these now, and a word may be its verse's last one.
    void look_at_syllables_before(int16_t layer, SungLyrics sung) {
        for (LayerWalk walk(staff_, layer, {int16_t(first_ - 1), 0}, -1); !sung.empty() && walk.next();) {
            if (!(walk.entry.flags & kHasLyrics)) continue;
            places.insert(walk.place());
            for (const auto& lyric : lyrics_of(walk.entry.entnum)) sung.erase(lyric);
        }
    }

    int16_t staff_, first_, last_;
};

}  // namespace

std::set<EntryPlace> StartsOfLinesAround(int16_t staff, int16_t first, int16_t last, const SungLyrics& lost) {
    return std::move(StartsAround(staff, first, last, lost).places);
}
