#include "support/records.h"

#include <algorithm>
#include <set>
#include <span>
#include <sstream>
#include <vector>

#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/graphics.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/tags.h"
#include "engine/utility/files/file_object.h"

namespace support {
namespace {

template <class Record>
void print_bytes(std::ostream& out, const Record& record) {
    for (const uint16_t word : record.words) out << ' ' << std::hex << word << std::dec;
    out << '\n';
}

void check_details(std::ostream& out) {
    for (const EMASKTAGS& kind : eEtags)
        for (const int16_t tag : kind.tags)
            for (eDetailKey key; tag && key.SweepEntryDetails(tag);) {
                const int32_t number = key.GetEntryNumber();
                HENTRY entry;
                DETAILBLOCK record;
                LoadDetail(key, &record);
                const auto lost = [&](const char* what) {
                    out << "detail " << tag << " of entry " << number << ": " << what << '\n';
                };
                if (!entry.LoadEntry(number)) {
                    lost("no such entry");
                    continue;
                }
                if (!(entry.flags & kind.flags) && !(entry.flags2 & kind.flags2))
                    lost("no flag announces it");
                const int incis = IncisOfNoteDetail(tag), id = record.words[0];
                if (!incis || key.inci % incis) continue;
                const bool of_rest = id == kRestNoteID && !(entry.flags & kNoteEntry);
                if (!of_rest && std::ranges::none_of(entry.notes, [&](const ENOTE& note) {
                        return note.has(kNoteInUse) && note.id() == id;
                    }))
                    lost("no such note");
            }
}

void check_entry(std::ostream& out, const HENTRY& entry) {
    const auto wrong = [&](const char* what) { out << "entry " << entry.entnum << ": " << what << '\n'; };
    HENTRY other;
    if (entry.prev && (!other.LoadEntry(entry.prev) || other.next != entry.entnum)) wrong("prev");
    if (entry.next && (!other.LoadEntry(entry.next) || other.prev != entry.entnum)) wrong("next");
    uint32_t flags = entry.flags;
    uint16_t flags2 = entry.flags2;
    ClearEmptyDetailFlags(entry.entnum, flags, flags2);
    if (flags != entry.flags || flags2 != entry.flags2) wrong("flags announce nothing");
    for (const ENOTE& note : std::span(entry.notes, size_t(entry.numNotes)))
        if (note.has(kCrossStaffNote) && CROSSSTAF().fetch_cross(entry.entnum, int16_t(note.id())) < 0)
            wrong("a note stands on no other staff");
}

void check_staves(std::ostream& out) {
    const auto check = [&](int16_t tag, uint16_t staff) {
        if (staff && !STAFFSPEC_BASE::Exists(int16_t(staff)))
            out << "record " << tag << " of staff " << staff << ": no such staff\n";
    };
    for (const RecordKind& kind : RecordKinds())
        if (kind.lies == Lies::kUnderStaff && kind.tag < kFirstDetailTag)
            for (eOtherKey key; key.SweepOthers(kind.tag);) check(kind.tag, key.cmper);
        else if (kind.lies == Lies::kUnderStaff || kind.lies == Lies::kUnderStaffAndMeasure)
            for (eDetailKey key; key.SweepDetails(kind.tag);) check(kind.tag, key.cmper1);
        else if (kind.lies == Lies::kUnderSystemAndStaff)
            for (eDetailKey key; key.SweepDetails(kind.tag);) check(kind.tag, key.cmper2);
    for (const int16_t tag : {kStaffSlotTag, kScoreStaffListTag, kPartsStaffListTag})
        for (eOtherKey key; key.SweepOthers(tag);) {
            OTHERBLOCK record;
            LoadOther(key, &record);
            if (tag == kStaffSlotTag) {
                if (key.inci % 2 == 0 && record.words[0] != kTapTempoStaff) check(tag, record.words[0]);
            } else {
                for (const uint16_t staff : record.words)
                    if (int16_t(staff) > 0) check(tag, staff);
            }
        }
    for (eDetailKey key; key.SweepDetails(kStaffGroupTag);)
        for (const int16_t staff : {NEWGROUP(key.cmper1, int16_t(key.cmper2)).firstStaff,
                                    NEWGROUP(key.cmper1, int16_t(key.cmper2)).lastStaff})
            check(kStaffGroupTag, uint16_t(staff));
}

// Items of measures, and where they stand on single staves.
void check_measures(std::ostream& out) {
    struct Item {
        int16_t tag;
        uint16_t flag;   // MeasureFlag2
        int incis, key;  // of one item; the word of it that places name, -1 for its index
        std::vector<int16_t> places;
    };
    constexpr int kOnlyOne = -2;
    const Item kItems[] = {
        {kMeasureExpressionTag, kHasMeasureExpressions, 1, 3, {kExpressionPlacesTag}},
        {kTextRepeatTag, kHasTextRepeats, 2, -1, {kTextRepeatPlacesTag}},
        {kBackwardRepeatTag, kBackwardRepeat, 2, kOnlyOne, {kBackwardRepeatPlacesTag}},
        {kEndingTag, kHasEnding, 2, kOnlyOne, {kEndingLinePlacesTag, kEndingTextPlacesTag}},
    };
    for (const Item& item : kItems) {
        for (eOtherKey key; key.SweepOthers(item.tag); key.inci = kAfterLastInci)
            if (!(MSPEC(int16_t(key.cmper)).flags2 & item.flag))
                out << "item " << item.tag << " of measure " << key.cmper << ": no flag announces it\n";
        for (const int16_t tag : item.places)
            for (eOtherKey key; key.SweepOthers(tag);) {
                OTHERBLOCK place;
                LoadOther(key, &place);
                bool found = false;
                OTHERBLOCK of;
                for (int16_t i = 0; LoadOther(item.tag, key.cmper, int16_t(i * item.incis), &of); ++i)
                    found |=
                        item.key == kOnlyOne || place.words[1] == (item.key < 0 ? i : of.words[item.key]);
                if (!found) out << "place " << tag << " in measure " << key.cmper << ": no such item\n";
                if (!STAFFSPEC_BASE::Exists(int16_t(place.words[0])))
                    out << "place " << tag << " in measure " << key.cmper << ": no such staff\n";
            }
    }
    for (eOtherKey key; key.SweepOthers(kMeasureExpressionTag);) {
        const MeasExprAssign expression(int16_t(key.cmper), key.inci);
        if (expression.has(kExpressionOnOneStaff) && !STAFFSPEC_BASE::Exists(expression.staffOrList))
            out << "expression in measure " << key.cmper << ": no such staff\n";
    }
}

void check_smart_shapes(std::ostream& out) {
    const auto wrong = [&](uint16_t shape, const char* what) {
        out << "shape " << shape << ": " << what << '\n';
    };
    for (uint16_t number = 0; SMARTSHAPE::Sweep(number);) {
        const SMARTSHAPE shape(number);
        for (int16_t measure = shape.start.point.measure; measure <= shape.end.point.measure; ++measure)
            if (SMARTSHAPEMEASMARK().LoadSmartShapeMeasMark(number, measure) < 0 ||
                !(MSPEC(measure).flags1 & kHasSmartShapeMarks))
                wrong(number, "a measure doesn't know of it");
        if (!shape.VerifySmartShapeEntry(true) || !shape.VerifySmartShapeEntry(false))
            wrong(number, "no such entry in that measure");
        if (!STAFFSPEC_BASE::Exists(shape.start.point.staff) ||
            !STAFFSPEC_BASE::Exists(shape.end.point.staff))
            wrong(number, "no such staff");
    }
    for (eOtherKey key; key.SweepOthers(kSmartShapeMeasureMarkTag);) {
        SMARTSHAPEMEASMARK mark;
        LoadOther(key, &mark);
        const SMARTSHAPE shape(mark.shape);
        if (key.cmper < shape.start.point.measure || key.cmper > shape.end.point.measure)
            wrong(mark.shape, "a mark in a measure that it doesn't touch");
    }
    for (const int16_t tag : {kSmartShapeEntryMarkTag, kSmartShapeLyricMarkTag})
        for (eDetailKey key; key.SweepEntryDetails(tag);) {
            DETAILBLOCK mark;
            LoadDetail(key, &mark);
            const SMARTSHAPE shape(mark.words[0]);
            const int32_t entry = key.GetEntryNumber();
            if (entry != shape.start.point.position && entry != shape.end.point.position)
                wrong(mark.words[0], "a mark on an entry that it doesn't hang on");
        }
}

}  // namespace

std::string all_records() {
    std::ostringstream out;
    for (int16_t tag = 1; tag < kFirstDetailTag; ++tag)
        for (eOtherKey key; tag != kMeasureTag && key.SweepOthers(tag);) {
            OTHERBLOCK record;
            LoadOther(key, &record);
            out << tag << ' ' << key.cmper << '.' << key.inci << ':';
            print_bytes(out, record);
        }
    for (int16_t tag = kFirstDetailTag; tag < kFirstDetailTag + 999; ++tag)
        for (eDetailKey key; key.SweepDetails(tag);) {
            DETAILBLOCK record;
            LoadDetail(key, &record);
            out << tag << ' ' << key.cmper1 << ',' << key.cmper2 << '.' << key.inci << ':';
            print_bytes(out, record);
        }
    for (int16_t m = 1; m <= CountMeasures(); ++m) {
        const MSPEC record(m);
        out << "measure " << m << ": " << record.width << ' ' << record.key << ' ' << record.beats << ' '
            << record.beatDur << ' ' << record.flags1 << ' ' << record.flags2 << ' ' << record.flags3 << '\n';
    }
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        const HENTRY entry(number);
        out << "entry " << number << ": " << entry.prev << ' ' << entry.next << ' ' << entry.duration << ' '
            << entry.posOffset << ' ' << std::hex << entry.flags << ' ' << entry.flags2 << std::dec;
        for (int i = 0; i < entry.numNotes; ++i)
            out << ' ' << entry.notes[i].tcd << ',' << std::hex << entry.notes[i].noteFlags << std::dec;
        out << '\n';
    }
    for (int16_t kind = kVerseText; kind <= kFileInfoText; ++kind)
        for (uint16_t number = 0; (number = next_text(kind, number));)
            out << "text " << kind << ' ' << number << ": " << get_text(kind, number) << '\n';
    ORVENAFILE file;
    for (uint16_t number = 0; NextGraphic(file, number);)
        out << "graphic " << number << ": " << file.CopyFileName() << '\n';
    return out.str();
}

std::string lost_records() {
    std::ostringstream out;
    std::set<uint16_t> frames;
    std::set<int32_t> in_frames;
    for (eDetailKey key; key.SweepDetails(kCellTag);) {
        if (key.inci) continue;
        const GFHOLD cell(int16_t(key.cmper1), int16_t(key.cmper2));
        for (const uint16_t frame : cell.frames)
            if (frame && !frames.insert(frame).second) out << "frame " << frame << " is in two cells\n";
    }
    for (const uint16_t frame : frames) {
        FRAMESPEC record;
        if (!record.LoadFrameSpec(frame, 0)) out << "frame " << frame << " has no record\n";
        for (int16_t inci = 0; record.LoadFrameSpec(frame, inci); ++inci) {
            if (record.is_start_offset()) continue;
            int32_t last = 0;
            for (EntryWalk walk(record.firstEntry, record.lastEntry); walk.next();)
                in_frames.insert(last = walk.entry.entnum);
            if (last != record.lastEntry) out << "frame " << frame << " has no end\n";
        }
    }
    for (eOtherKey key; key.SweepOthers(kFrameTag);)
        if (!frames.contains(key.cmper)) out << "frame " << key.cmper << " is in no cell\n";
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        check_entry(out, HENTRY(number));
        if (!in_frames.contains(number)) out << "entry " << number << " is in no frame\n";
    }
    check_details(out);
    check_staves(out);
    check_measures(out);
    check_smart_shapes(out);
    return out.str();
}

}  // namespace support
