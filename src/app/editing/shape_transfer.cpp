#include "app/editing/shape_transfer.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "app/editing/shape_places.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/staves/staff.h"

namespace {

// A shape on its way. It is kept whole, since the copy may replace it.
struct SSENTLOGELEM {
    SMARTSHAPE shape;
    std::optional<SS_ENTRY_ENDPT> ends[2];
};

struct SSENTLOG {
    int level = 0;
    std::vector<SSENTLOGELEM> shapes;
} SSEntLog;

// The id that a note has in the copy of its entry; none when it isn't there.
std::optional<int16_t> note_in_copy(const TENTRY& copy, const SS_ENTRY_ENDPT& end) {
    if (!end.note) return end.note;
    int16_t index = FindOldNoteInfo(copy, end.note, end.entry);
    if (index < 0) index = copy.GetNoteOffset(end.note);
    if (index < 0) return {};
    return int16_t(copy.notes[index].id());
}

// A shape can be copied to several places in one transfer.
void log_end(const SMARTSHAPE& shape, size_t side, const SS_ENTRY_ENDPT& end) {
    auto& shapes = SSEntLog.shapes;
    const auto waiting = std::ranges::find_if(shapes, [&](const SSENTLOGELEM& other) {
        return other.shape.number == shape.number && !other.ends[side];
    });
    (waiting != shapes.end() ? *waiting : shapes.emplace_back(SSENTLOGELEM{shape, {}})).ends[side] = end;
}

void CopyEntrySmartShape(const SSENTLOGELEM& logged) {
    for (const auto& end : logged.ends)
        if (!end || !HENTRY::ExistEntry(end->entry)) return;
    SMARTSHAPE copy = logged.shape;
    copy.SetEntryStartPt(*logged.ends[0]);
    copy.SetEntryEndPt(*logged.ends[1]);
    copy.BendHatToBendCurve(!STAFFSPEC(copy.start.point.staff, copy.start.point.measure, 0).is_tablature());
    CreateCopyOfShape(logged.shape, copy);
}

}  // namespace

void BeginSSEntryTransfer() { ++SSEntLog.level; }

void EndSSEntryTransfer() {
    if (SSEntLog.level == 0 || --SSEntLog.level > 0) return;
    for (const SSENTLOGELEM& logged : std::exchange(SSEntLog.shapes, {})) CopyEntrySmartShape(logged);
}

void LogSSEntryTransfer(const TENTRY& source, const TENTRY& destination, LTGRAF& frame, int16_t staff,
                        int16_t measure, bool append) {
    if (SSEntLog.level == 0) return;
    for (const uint16_t number : LoadSmartShapeEntryMarks(source.entnum)) {
        const SMARTSHAPE shape(number);
        if (!shape.is_on_entries() || shape.IsLyricBasedSmartShape()) continue;
        const SS_ENTRY_ENDPT ends[] = {shape.GetEntryStartPt(), shape.GetEntryEndPt()};
        for (size_t side = 0; side < std::size(ends); ++side)
            if (const auto note = note_in_copy(destination, ends[side]);
                note && ends[side].entry == source.entnum)
                log_end(shape, side, {staff, measure, destination.entnum, *note});
    }
    if (append) return;
    DeleteShapesOnEntry(destination.entnum);
    for (TENTRY& entry : frame.entries)
        ClearEmptyDetailFlags(entry.entnum, entry.flags, entry.flags2, 0, kHasSmartShapes);
}

int16_t FindOldNoteInfo(const TENTRY& entry, int16_t note, int32_t old_entry) {
    for (int16_t index = 0; index < entry.numNotes; ++index) {
        int16_t id;
        int32_t from;
        if (entry.GetOldNoteInfo(index, id, from) && id == note && from == old_entry) return index;
    }
    return -1;
}

void DeleteShapesOnEntry(int32_t entry) {
    for (const uint16_t number : LoadSmartShapeEntryMarks(entry))
        if (!SMARTSHAPE(number).IsLyricBasedSmartShape()) SMARTSHAPE::DeleteSmartShape(number);
}
