#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/marks/smart_shape_fields.h"

#include <algorithm>

#include "engine/records/tags.h"
#include "engine/score/asks.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/measures/measure.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/part_definition.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"
#include "engine/store/undo/open_edit.h"

namespace {

std::vector<uint16_t> marks_on(int16_t tag, int32_t entry) {
    std::vector<uint16_t> shapes;
    SMARTSHAPEENTMARK mark;
    for (int16_t inci = 0; LoadEntryDetail(tag, entry, inci, &mark); ++inci) shapes.push_back(mark.shape);
    return shapes;
}

void save_mark(int16_t tag, uint16_t shape, int32_t entry) {
    if (!HENTRY::ExistEntry(entry)) return;
    const SMARTSHAPEENTMARK mark{shape};
    if (!std::ranges::count(marks_on(tag, entry), shape)) CreateEntryDetail(tag, entry, &mark);
    CheckEntrySmartShapeBit(entry);
}

void delete_mark(int16_t tag, uint16_t shape, int32_t entry) {
    const std::vector<uint16_t> shapes = marks_on(tag, entry);
    for (size_t inci = shapes.size(); inci-- > 0;)
        if (shapes[inci] == shape) DeleteEntryDetail(tag, entry, int16_t(inci));
    CheckEntrySmartShapeBit(entry);
}

// Calls `measure` and `entry` (with the marks' tag) for each place that has a mark of the shape.
template <class Measure, class Entry>
void for_each_marked_place(const SMARTSHAPE& shape, Measure measure, Entry entry) {
    const auto [first, last] = std::minmax(shape.start.point.measure, shape.end.point.measure);
    for (int m = std::max<int>(first, 1); m <= std::min(last, CountMeasures()); ++m) measure(int16_t(m));
    if (shape.is_on_measures()) return;
    const bool lyric = shape.IsLyricBasedSmartShape();
    entry(lyric ? kSmartShapeLyricMarkTag : kSmartShapeEntryMarkTag, shape.start.point.position);
    entry(lyric && shape.endLyric ? kSmartShapeLyricMarkTag : kSmartShapeEntryMarkTag,
          shape.end.point.position);
}

// A later shape with this number mustn't find them, in any part.
void delete_centres(uint16_t shape) {
    int16_t part = 0;
    do {
        const StCurrentPart scope(part);
        SweepDeleteDetails(kSmartShapeCentreTag, shape);
    } while (KCPartDefinition::Sweep(part));
}

bool hangs_on_note(const SMARTSHAPE& shape, int32_t entry, int16_t note) {
    if (!shape.is_on_entries() && !shape.IsLyricAndEntryBased()) return false;
    return (shape.start.point.position == entry && shape.startNote == note) ||
           (shape.end.point.position == entry && shape.endNote == note);
}

SMARTSHAPE lyric_shape(PRESET_SMART_SHAPE kind, const SS_LYRIC_ENDPT& start, const SS_LYRIC_ENDPT& end) {
    SMARTSHAPE shape(kind, 0);
    shape.SetLyricStartPt(start);
    shape.SetLyricEndPt(end);
    return shape;
}

}  // namespace

// ---- whole shapes

uint16_t CreateSmartShape(const SMARTSHAPE& model, uint16_t number) {
    SMARTSHAPE shape = model;
    shape.number = number ? number : SMARTSHAPE::NewSmartShapeNum();
    shape.Save();
    CreateSmartShapeMarks(shape);
    return shape.number;
}

void CreateSmartShapeMarks(const SMARTSHAPE& shape) {
    if (!shape.number) return;
    for_each_marked_place(
        shape, [&](int16_t measure) { SMARTSHAPEMEASMARK{shape.number}.SaveSmartShapeMeasMark(measure); },
        [&](int16_t tag, int32_t entry) { save_mark(tag, shape.number, entry); });
}

void DeleteSmartShapeMarks(const SMARTSHAPE& shape) {
    if (!shape.number) return;
    delete_centres(shape.number);
    for_each_marked_place(
        shape, [&](int16_t measure) { DeleteSmartShapeMeasMark(shape.number, measure); },
        [&](int16_t tag, int32_t entry) { delete_mark(tag, shape.number, entry); });
}

bool SMARTSHAPE::DeleteSmartShape(uint16_t number) {
    SMARTSHAPE shape;
    if (!shape.Load(number)) return false;
    DeleteSmartShapeMarks(shape);
    DeleteOthersMultiple(kSmartShapeTag, number);
    DeleteSmartShapeReports(number);
    return true;
}

uint16_t CreateSmartShapeHyphen(const SS_LYRIC_ENDPT& start, const SS_LYRIC_ENDPT& end) {
    return CreateSmartShape(lyric_shape(kLyricHyphenShape, start, end));
}

uint16_t CreateSmartShapeWordExtension(const SS_LYRIC_ENDPT& start, const SS_LYRIC_ENDPT& end,
                                       uint16_t number) {
    return CreateSmartShape(lyric_shape(kWordExtensionShape, start, end), number);
}

uint16_t CreateSmartShapeWordExtension(const SS_LYRIC_ENDPT& start, const SS_ENTRY_ENDPT& end,
                                       uint16_t number) {
    SMARTSHAPE shape = lyric_shape(kWordExtensionShape, start, {});
    shape.SetEntryEndPt(end);
    return CreateSmartShape(shape, number);
}

bool DeleteEntrySmartShapes(int32_t entry, int16_t note) {
    bool any = false;
    for (const int16_t tag : {kSmartShapeEntryMarkTag, kSmartShapeLyricMarkTag})
        for (const uint16_t number : marks_on(tag, entry)) {
            const SMARTSHAPE shape(number);
            if (note != kNoNoteID && !hangs_on_note(shape, entry, note)) continue;
            if (const SSENDPT& start = shape.start.point; shape.IsLyricBasedSmartShape())
                NoteChangedMusic(start.staff, start.measure);
            delete_mark(tag, number, entry);  // also of a shape that is gone
            SMARTSHAPE::DeleteSmartShape(number);
            any = true;
        }
    return any;
}

void MoveNoteSmartShapes(int32_t entry, const MOVE_NOTE_DETAILS_TABLE& moves) {
    const auto follow = [&](const SSTERMSEG& end, int16_t& note) {
        if (end.point.position == entry && moves.GetNewNoteID(note)) note = moves.GetNewNoteID(note);
    };
    for (const uint16_t number : LoadSmartShapeEntryMarks(entry)) {
        SMARTSHAPE shape(number);
        if (!shape.is_on_entries()) continue;
        follow(shape.start, shape.startNote);
        follow(shape.end, shape.endNote);
        shape.Save();
    }
}

GuitarBend FindGuitarBendTo(int32_t entry) {
    for (const uint16_t number : LoadSmartShapeEntryMarks(entry)) {
        const SMARTSHAPE shape(number);
        if (!shape.has(kKindBendsNote) || shape.end.point.position != entry) continue;
        const int rise = shape.GetEntryEndPt().GetPitch() - shape.GetEntryStartPt().GetPitch();
        if (rise) return rise > 0 ? kBendUp : kBendDown;
    }
    return kNoBend;
}

// ---- in measures

bool SMARTSHAPEMEASMARK::LoadSmartShapeMeasMarkIncident(int16_t measure, int16_t inci) {
    return LoadOther(kSmartShapeMeasureMarkTag, uint16_t(measure), inci, this);
}

int16_t SMARTSHAPEMEASMARK::LoadSmartShapeMeasMark(uint16_t of_shape, int16_t measure) {
    for (int16_t inci = 0; LoadSmartShapeMeasMarkIncident(measure, inci); ++inci)
        if (shape == of_shape) return inci;
    *this = {of_shape};
    return -1;
}

void SMARTSHAPEMEASMARK::SaveSmartShapeMeasMark(int16_t measure) const {
    if (!MSPEC::Exist(measure)) return;
    const int16_t inci = SMARTSHAPEMEASMARK().LoadSmartShapeMeasMark(shape, measure);
    if (inci < 0)
        CreateOther(kSmartShapeMeasureMarkTag, uint16_t(measure), this);
    else
        SaveOther(kSmartShapeMeasureMarkTag, uint16_t(measure), inci, this);
    CheckMeasSmartShapeBit(measure);
}

std::vector<SMARTSHAPEMEASMARK> LoadSmartShapeMeasMarks(int16_t measure) {
    const int16_t count = CountOtherIncis(kSmartShapeMeasureMarkTag, uint16_t(measure));
    std::vector<SMARTSHAPEMEASMARK> marks(count);
    if (count) LoadOthersBlock(kSmartShapeMeasureMarkTag, uint16_t(measure), 0, count, marks.data());
    return marks;
}

void DeleteSmartShapeMeasMark(uint16_t shape, int16_t measure) {
    for (int16_t inci; (inci = SMARTSHAPEMEASMARK().LoadSmartShapeMeasMark(shape, measure)) >= 0;)
        if (!DeleteOther(kSmartShapeMeasureMarkTag, uint16_t(measure), inci)) break;
    CheckMeasSmartShapeBit(measure);
}

bool CheckMeasSmartShapeBit(int16_t measure) {
    MSPEC record;
    if (!record.LoadMSPEC(measure)) return false;
    const bool any = ExistOther(kSmartShapeMeasureMarkTag, uint16_t(measure));
    if (any == bool(record.flags1 & kHasSmartShapeMarks)) return any;
    set_bits(record.flags1, kHasSmartShapeMarks, any);
    record.SaveMSPEC();
    return any;
}

// ---- on entries

std::vector<uint16_t> LoadSmartShapeEntryMarks(int32_t entry) {
    return marks_on(kSmartShapeEntryMarkTag, entry);
}
std::vector<uint16_t> LoadSmartShapeLyricMarks(int32_t entry) {
    return marks_on(kSmartShapeLyricMarkTag, entry);
}
void SaveSmartShapeEntryMark(uint16_t shape, int32_t entry) {
    save_mark(kSmartShapeEntryMarkTag, shape, entry);
}
void DeleteSmartShapeEntryMark(uint16_t shape, int32_t entry) {
    delete_mark(kSmartShapeEntryMarkTag, shape, entry);
}
void DeleteSmartShapeLyricMark(uint16_t shape, int32_t entry) {
    delete_mark(kSmartShapeLyricMarkTag, shape, entry);
}

bool CheckEntrySmartShapeBit(int32_t entry) {
    const bool any =
        ExistEntryDetail(kSmartShapeEntryMarkTag, entry) || ExistEntryDetail(kSmartShapeLyricMarkTag, entry);
    if (HENTRY stored; stored.LoadEntry(entry)) {
        set_bits(stored.flags2, kHasSmartShapes, any);
        stored.SaveEntry();
    }
    return any;
}
