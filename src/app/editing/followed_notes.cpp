#include "app/editing/followed_notes.h"

#include <algorithm>
#include <optional>

#include "app/editing/shape_places.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"

FollowedNotes::FollowedNotes(const LTGRAF& before) {
    for (int16_t i = 0; const TENTRY* entry = before.entry(i); ++i)
        if (!entry->IsVoice2() && !entry->IsGraceNote())
            notes_.push_back({entry->entnum, entry->elldur, entry->end()});
}

// The last moment of the note that a measure begins with.
ODU FollowedNotes::EndOfFirstNote(int16_t staff, int16_t measure) {
    for (int16_t layer = 0; layer < kLayers; ++layer)
        if (TGRAF music; music.fetch_GHFRAME(staff, measure, layer))
            if (const FollowedNotes there(music); !there.notes_.empty()) return there.notes_[0].end - 1;
    return 0;
}

// Of times that were under the notes.
class FollowedNotes::Destination {
public:
    Destination(const std::vector<Note>& before, const FollowedNotes& now)
        : before_(before), now_(now.notes_) {}

    // None when the notes from there to the other end are gone.
    std::optional<ODU> operator()(ODU time, bool at_start) const {
        const auto under = at(before_, time);
        if (under == before_.end()) return time;
        if (const Note* note = moved(*under))
            return std::min(note->start + time - under->start, note->end - 1);
        if (is_replaced(time)) return time;
        // Behind the last note nothing came to its place: another one may yet be written there.
        if (!at_start && under->start >= now_.back().end) return time;
        if (at_start) {
            for (auto next = under; next != before_.end(); ++next)
                if (const Note* note = moved(*next)) return note->start;
        } else {
            for (auto next = under; next != before_.begin();)
                if (const Note* note = moved(*--next)) return note->start;
        }
        return {};
    }
    ODU end_of_note_at(ODU time) const {
        const auto note = at(now_, time);
        return note == now_.end() ? time : note->end - 1;
    }

private:
    using Notes = std::vector<Note>;
    static Notes::const_iterator at(const Notes& notes, ODU time) {
        return std::ranges::find_if(notes, [=](const Note& n) { return n.start <= time && time < n.end; });
    }
    const Note* moved(const Note& note) const {
        const auto now = std::ranges::find(now_, note.entry, &Note::entry);
        return now == now_.end() ? nullptr : &*now;
    }
    bool is_replaced(ODU time) const {
        const auto now = at(now_, time);
        return now != now_.end() && !std::ranges::count(before_, now->entry, &Note::entry);
    }

    const Notes &before_, &now_;
};

void FollowedNotes::MoveShapes(int16_t staff, int16_t measure, const LTGRAF& now) const {
    const FollowedNotes standing(now);
    if (notes_.empty() || standing.notes_.empty()) return;
    if (std::ranges::count(GFHOLD(staff, measure).frames, 0) < kLayers - 1) return;
    const Destination destination(notes_, standing);
    for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(measure)) {
        const SMARTSHAPE before(mark.shape);
        SMARTSHAPE shape = before;
        SSENDPT &start = shape.start.point, &end = shape.end.point;
        if (!shape.is_on_measures() || start.staff != staff || end.staff != staff) continue;
        const bool starts = start.measure == measure, ends = end.measure == measure;
        const auto from = starts ? destination(ODU(start.position), true) : std::nullopt;
        const auto to = ends ? destination(ODU(end.position), false) : std::nullopt;
        if (starts && ends && (!from || !to || *from > *to)) {
            SMARTSHAPE::DeleteSmartShape(mark.shape);
            continue;
        }
        if (from) start.position = from->value;
        if (to) end.position = to->value;
        if (starts && !from) {
            start = {staff, int16_t(measure + 1), 0};
            if (end == start) end.position = EndOfFirstNote(staff, end.measure).value;
        }
        if (ends && !to)
            end = {staff, int16_t(measure - 1), (MSPEC(measure - 1).GetMeasureDuration() - 1).value};
        if (start == end && before.start.point != before.end.point)
            end.position = destination.end_of_note_at(ODU(end.position)).value;
        if (shape != before) SaveShapeWithMarks(shape);
    }
}
