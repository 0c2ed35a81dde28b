#include "app/editing/notes/entry_items.h"

#include <algorithm>
#include <optional>
#include <span>

#include "app/editing/shape_transfer.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/undo/open_edit.h"

namespace {

using NoteDetail = std::vector<DETAILBLOCK>;  // its incis; the first word is the note's id

NoteDetail load_note_detail(int16_t tag, int32_t entry, int16_t note) {
    NoteDetail detail(size_t(IncisOfNoteDetail(tag)));
    const auto incis = int16_t(detail.size());
    for (int16_t first = 0; LoadEntryDetail(tag, entry, first, &detail[0]); first += incis) {
        if (int16_t(detail[0].words[0]) != note) continue;
        for (int16_t i = 1; i < incis; ++i)
            LoadEntryDetail(tag, entry, int16_t(first + i), &detail[size_t(i)]);
        return detail;
    }
    return {};
}

// Over the one that the note has.
void save_note_detail(int16_t tag, int32_t entry, int16_t note, NoteDetail detail) {
    detail[0].words[0] = uint16_t(note);
    int16_t inci = 0;
    for (DETAILBLOCK other;
         LoadEntryDetail(tag, entry, inci, &other) && other.words[0] != detail[0].words[0];)
        inci += int16_t(detail.size());
    for (const DETAILBLOCK& piece : detail) SaveEntryDetail(tag, entry, inci++, &piece);
}

// Copies the details of one entry to another.
class DetailCopier {
public:
    DetailCopier(const TENTRY& source, const FramePlace& from, TENTRY& destination, LTGRAF& frame,
                 const FramePlace& to, const DetailCopy& how)
        : source_(source), from_(from), destination_(destination), frame_(frame), to_(to), how_(how) {}

    bool copy() {
        if (source_.entnum == destination_.entnum) return false;
        destination_.ID_tgfentry(true);
        for (int16_t index = 0; index < kDetailKinds; ++index) {
            const EMASKTAGS& kind = eEtags[index];
            const bool is_wanted = how_.items[size_t(index)] && (index != kTupletDetails || how_.tuplets);
            if (!is_wanted || !(source_.flags & kind.flags || source_.flags2 & kind.flags2)) continue;
            for (const int16_t tag : kind.tags)
                if (tag) copy_tag(tag);
            destination_.flags |= kind.flags;
            destination_.flags2 |= kind.flags2;
            changed_ = true;
        }
        if (how_.spelling && !how_.items.has(kNoteAlterationDetails) && source_.flags & kHasNoteAlterations)
            copy_spellings();
        if (changed_) ClearEmptyDetailFlags(destination_.entnum, destination_.flags, destination_.flags2);
        return changed_;
    }

private:
    struct Origin {
        int32_t entry;
        int16_t note;
    };
    // None for a note that came from another entry.
    std::optional<Origin> origin_of(int16_t index) const {
        Origin origin;
        if (!destination_.GetOldNoteInfo(index, origin.note, origin.entry) || !origin.entry)
            return Origin{source_.entnum, id_of(index)};
        if (origin.entry != source_.entnum) return {};
        if (!how_.moved_notes) return origin;
        const auto moved = how_.moved_notes->find({origin.entry, origin.note});
        return moved == how_.moved_notes->end() ? origin : Origin{moved->second.first, moved->second.second};
    }
    int16_t id_of(int16_t index) const { return int16_t(destination_.notes[index].id()); }

    void copy_tag(int16_t tag) {
        if (tag == kSmartShapeEntryMarkTag)
            LogSSEntryTransfer(source_, destination_, frame_, to_.staff, to_.measure, how_.append);
        else if (tag == kSmartShapeLyricMarkTag)
            return;  // hyphens follow from the syllables
        else if (tag == kTablatureStringTag)
            copy_strings();
        else if (tag == kNoteAlterationTag)
            copy_noteheads();
        else if (IncisOfNoteDetail(tag))
            copy_of_notes(tag);
        else if (how_.append)
            CopyEntryDetailsAppend(tag, source_.entnum, destination_.entnum);
        else
            CopyEntryDetailsReplace(tag, source_.entnum, destination_.entnum);
    }

    void copy_of_notes(int16_t tag) {
        if (!how_.append) DeleteEntryDetailsMultiple(tag, destination_.entnum);
        for (int16_t n = 0; n < destination_.numNotes; ++n) {
            const std::optional<Origin> origin = origin_of(n);
            if (const NoteDetail detail =
                    origin ? load_note_detail(tag, origin->entry, origin->note) : NoteDetail();
                !detail.empty())
                save_note_detail(tag, destination_.entnum, id_of(n), detail);
            if (tag == kCrossStaffTag)
                destination_.notes[n].set(kCrossStaffNote,
                                          !load_note_detail(tag, destination_.entnum, id_of(n)).empty());
        }
    }

    void copy_noteheads() {
        if (!how_.append) NOTEALTER::Delete(destination_.entnum);
        for (int16_t n = 0; n < destination_.numNotes; ++n) {
            const std::optional<Origin> origin = origin_of(n);
            NOTEALTER notehead;
            if (!origin || notehead.LoadNoteAlter(origin->entry, origin->note) < 0) continue;
            if (!how_.spelling) set_bits(notehead.flags, kNoteIsRespelled, false);
            if (!notehead.IsDefaultNoteAlter()) notehead.SaveNoteAlter(destination_.entnum, id_of(n), false);
        }
    }

    // The noteheads that the destination has stay.
    void copy_spellings() {
        for (int16_t n = 0; n < destination_.numNotes; ++n) {
            const std::optional<Origin> origin = origin_of(n);
            if (!origin || !(NOTEALTER(origin->entry, origin->note).flags & kNoteIsRespelled)) continue;
            NOTEALTER notehead(destination_.entnum, id_of(n));
            notehead.flags |= kNoteIsRespelled;
            notehead.SaveNoteAlter(destination_.entnum, id_of(n), false);
            destination_.flags |= kHasNoteAlterations;
            changed_ = true;
        }
    }

    // On another instrument the notes find strings of their own.
    void copy_strings() {
        const STAFFSPEC here(from_.staff, from_.measure, source_.elldur);
        const STAFFSPEC there(to_.staff, to_.measure, destination_.elldur);
        if (!there.is_tablature()) return;
        if (here.is_tablature() && here.fretInstrument == there.fretInstrument)
            return copy_of_notes(kTablatureStringTag);
        KCFretInst(uint16_t(there.fretInstrument))
            .PlaceEntry(destination_, EKeySig(to_.staff, to_.measure), int16_t(there.tab_default_fret()),
                        true, int16_t(there.tab_capo()));
    }

    const TENTRY& source_;
    const FramePlace& from_;
    TENTRY& destination_;
    LTGRAF& frame_;
    const FramePlace& to_;
    const DetailCopy& how_;
    bool changed_ = false;
};

void delete_noteheads(const HENTRY& entry) {
    for (const ENOTE& note : std::span(entry.notes, size_t(entry.numNotes))) {
        const auto id = int16_t(note.id());
        NOTEALTER notehead(entry.entnum, id);
        if (!(notehead.flags & kNoteIsRespelled)) {
            NOTEALTER::Delete(entry.entnum, id);
            continue;
        }
        notehead.SetDefaultNoteAlter(id);
        notehead.flags |= kNoteIsRespelled;
        notehead.SaveNoteAlter(entry.entnum, false);
    }
}

void delete_details(int32_t number, const EntryItems& items) {
    for (size_t kind = 0; kind < kDetailKinds; ++kind)
        for (const int16_t tag : eEtags[kind].tags) {
            if (!items[kind] || !tag || tag == kSmartShapeLyricMarkTag) continue;
            if (tag == kSmartShapeEntryMarkTag)
                DeleteShapesOnEntry(number);
            else if (tag == kNoteAlterationTag)
                delete_noteheads(HENTRY(number));
            else
                DeleteEntryDetailsMultiple(tag, number);
        }
    if (items.has(kLyricDetails))
        for (const uint16_t hyphen : LoadSmartShapeLyricMarks(number)) SMARTSHAPE::DeleteSmartShape(hyphen);

    HENTRY entry(number);
    ClearEmptyDetailFlags(number, entry.flags, entry.flags2);
    const bool frees_stem = items.has(kBeamAlterationDetails);
    if (frees_stem) set_bits(entry.flags, kStemFrozen | kStemFlags, false);
    for (ENOTE& note : entry.notes) {
        if (frees_stem) note.set(kOnUpStem, false);
        if (items.has(kCrossStaffDetails)) note.set(kCrossStaffNote, false);
    }
    entry.SaveEntry();
}

}  // namespace

bool CopyTGFDetails(const LTGRAF& source, const FramePlace& from, LTGRAF& destination, const FramePlace& to,
                    const DetailCopy& how) {
    bool changed = false;
    ODU position = -1;
    bool grace = false, voice2 = false;
    int16_t ordinal = 0;
    for (int16_t i = 0; i < source.CountEntries(); ++i) {
        const TENTRY& entry = *source.entry(i);
        LTGRAF::PrepareForFindEntry(&entry, position, grace, voice2, ordinal);
        if (!from.span.holds(entry.elldur)) continue;
        TENTRY* const found = destination.FindEntryAtElDur(position + how.offset, voice2, grace, ordinal);
        if (found && found->entnum) changed |= DetailCopier(entry, from, *found, destination, to, how).copy();
    }
    return changed;
}

// Entries are paired by their order: without their tuplets the new ones have other times yet.
void SaveCopyOfFrame(const TGRAF& source, const FramePlace& from, const FramePlace& to) {
    TGRAF copy = source;
    copy.ClearEntryNumbers();
    copy.SaveTGRAF(to.staff, to.measure, to.layer, nullptr, kLeaveTies, false, false, false);
    const DetailCopy everything{.tuplets = true};
    for (int16_t i = 0; i < copy.CountEntries(); ++i)
        DetailCopier(*source.entry(i), from, *copy.entry(i), copy, to, everything).copy();
    SaveFrame(copy, to.staff, to.measure, to.layer);
}

void copy_eEdetail(const TMXREGION& region, const TMXMUSICPOINT& destination, const EntryItems& items,
                   int16_t layer, bool spelling) {
    const std::vector<CopyPair> staves = PairStaves(region, destination);
    TGRAF source, target;
    for (const CopyPair measure : PairMeasures(region, destination)) {
        const MeasureSpan span = RegionSpan(region, measure.from);
        const ODU offset = measure.to == destination.measure ? destination.odu - region.start.odu : ODU(0);
        for (const CopyPair staff : staves) {
            if (staff.to == kTapTempoStaff || !source.fetch_GHFRAME(staff.from, measure.from, layer, true) ||
                !target.fetch_GHFRAME(staff.to, measure.to, layer))
                continue;
            if (CopyTGFDetails(source, {staff.from, measure.from, layer, span}, target,
                               {staff.to, measure.to, layer},
                               {.items = items, .spelling = spelling, .offset = offset}))
                SaveFrame(target, staff.to, measure.to, layer);
        }
    }
}

void del_eEdetail(const TMXREGION& region, const EntryItems& items) {
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        if (!GetShowLayer(layer)) continue;
        ChangeFrames(region, layer, [&](const TGRAF& frame, const FramePlace& place) {
            for (int16_t i = 0; i < frame.CountEntries(); ++i)
                if (place.span.holds(frame.entry(i)->elldur)) delete_details(frame.entry(i)->entnum, items);
            NoteChangedMusic(place.staff, place.measure);
            return false;  // the stored entries were changed
        });
    }
}
