#include <algorithm>
#include <bit>

#include "app/editing/clips/clip_writer.h"
#include "app/editing/clips/paste.h"
#include "app/editing/mass_edit.h"
#include "app/editing/measures/key_change.h"
#include "app/editing/notes/entry_items.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/notes/rests.h"
#include "app/editing/notes/ties.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/detail_packets.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"

namespace clips {
namespace {

constexpr uint32_t kVoiceFlags = kVoice2 | kLaunchesVoice2;

template <class Record>
Record record_of(const LIBPACKET& packet) {
    Record record;
    std::memcpy(static_cast<void*>(&record), packet.stored().data(), sizeof record);
    return record;
}

// Gives an entry of the document the details of one of the clip.
class DetailPaster {
public:
    DetailPaster(Paste& paste, const PastedStaff& staff) : paste_(paste), staff_(staff) {
        const FRETINSTLIB* source = staff.from.instrument;
        const STAFFSPEC definition(staff.staff, staff.time.to.first(), staff.time.to.at(0).odu);
        keeps_strings_ = source && source->Equals(uint16_t(definition.fretInstrument));
    }

    void paste(const ClipEntry& from, int16_t source_measure, TENTRY& entry, bool only_tuplets = false) {
        for (const ClipDetail& detail : from.details) {
            const int16_t tag = detail.packet->id;
            if (only_tuplets ? tag == kTupletTag
                             : tag == kNoteAlterationTag || paste_.switches.FilterByTag(tag))
                PasteEntryDetails(detail, entry);
        }
        for (const EMASKTAGS& kind : eEtags)
            entry.flags |= from.data->flags & kind.flags, entry.flags2 |= from.data->flags2 & kind.flags2;
        ClearEmptyDetailFlags(entry.entnum, entry.flags, entry.flags2);
        for (ENOTE& note : std::span(entry.notes, size_t(entry.numNotes)))
            if (note.has(kCrossStaffNote))
                note.set(kCrossStaffNote, CROSSSTAF().fetch_cross(entry.entnum, int16_t(note.id())) >= 0);

        // Its shapes come when all entries have their places.
        if (only_tuplets || !(from.data->flags2 & kHasSmartShapes) ||
            !paste_.switches.entryItems.has(kSmartShapeDetails))
            return;
        entry.flags2 |= kHasSmartShapes;
        paste_.copies[{staff_.from.number, source_measure, from.data->entnum}] = entry.entnum;
    }

private:
    template <class Record>
    static void store(int16_t tag, const TENTRY& entry, const Record& record) {
        for (const DETAILBLOCK& inci :
             std::bit_cast<std::array<DETAILBLOCK, sizeof record / kDetailSize>>(record))
            CreateEntryDetail(tag, entry.entnum, &inci);
    }

    void PasteEntryDetails(const ClipDetail& detail, TENTRY& entry) {
        const LIBPACKET& packet = *detail.packet;
        PastedDefinitions& definitions = paste_.definitions;
        switch (const int16_t tag = packet.id) {
            case kNoteAlterationTag:
                return note_alteration(record_of<NOTEALTER>(packet), entry.entnum);
            case kAccidentalAlterationTag: {
                auto alteration = record_of<ACCIALTER>(packet);
                alteration.fontID = definitions.font(alteration.fontID);
                alteration.SaveAcciAlter(entry.entnum);
                return;
            }
            case kArticulationAssignmentTag: {
                auto assignment = record_of<ArticAssign>(packet);
                if ((assignment.articNum = definitions.articulation(assignment.articNum)))
                    store(tag, entry, assignment);
                return;
            }
            case kChordTag: {
                auto chord = record_of<ChordAssign>(packet);
                definitions.chord(chord);
                return store(tag, entry, chord);
            }
            case kNoteExpressionTag: {
                auto expression = record_of<NoteExprAssign>(packet);
                expression.exprID = definitions.LoadExpressionDefinition(
                    expression.has(kNoteExpressionIsText), expression.exprID);
                if (expression.exprID) store(tag, entry, expression);
                return;
            }
            case kCustomDownStemTag:
            case kCustomUpStemTag: {
                auto stem = record_of<CustomStem>(packet);
                stem.shape = definitions.shape(stem.shape);
                return store(tag, entry, stem);
            }
            case kChorusTag:
            case kSectionTag:
            case kVerseTag: {
                if (!detail.syllable) return;
                auto lyric = record_of<LyricData>(packet);
                lyric.set_lyric_number(detail.syllable->cmper);
                if ((lyric.syllable = paste_.lyrics.append(tag, *detail.syllable, definitions)))
                    store(tag, entry, lyric);
                return;
            }
            case kCrossStaffTag: {
                auto cross = record_of<CROSSSTAF>(packet);
                const PastedStaff* other = paste_.find(cross.staff);
                const int16_t note = entry.FindNoteID(cross.noteID);
                if (!other || note < 0) return;
                cross.staff = other->staff;
                entry.notes[note].set(kCrossStaffNote, true);
                return store(tag, entry, cross);
            }
            case kSmartShapeEntryMarkTag:
            case kSmartShapeLyricMarkTag:
                return;
            default:
                if (tag == kTablatureStringTag && !keeps_strings_) return;
                for (size_t at = 0; at < packet.stored().size(); at += kDetailSize) {
                    DETAILBLOCK inci;
                    std::memcpy(inci.words, &packet.stored()[at], kDetailSize);
                    store(tag, entry, inci);
                }
        }
    }

    // The spelling comes with the notes, all else with the alterations.
    void note_alteration(NOTEALTER pasted, int32_t entry) {
        const bool takes_looks = paste_.switches.FilterByTag(kNoteAlterationTag);
        const NOTEALTER own(entry, pasted.noteID);
        if (takes_looks) pasted.fontID = paste_.definitions.font(pasted.fontID);
        NOTEALTER result = takes_looks ? pasted : own;
        result.noteID = pasted.noteID;
        set_bits(result.flags, kNoteIsRespelled,
                 (paste_.switches.entryAction.active ? pasted : own).flags & kNoteIsRespelled);
        if (result.IsDefaultNoteAlter())
            NOTEALTER::Delete(entry, result.noteID);
        else
            result.SaveNoteAlter(entry);
    }

    Paste& paste_;
    const PastedStaff& staff_;
    bool keeps_strings_;
};

// When the entries of a frame of the clip start, from the first one on.
std::vector<ODU> times_of(const ClipFrame& frame) {
    std::vector<ODU> times;
    ODU voices[2];
    for (const ClipEntry& entry : frame) {
        const bool is_second = entry.data->flags & kVoice2;
        if (!is_second && entry.data->flags & kLaunchesVoice2) voices[1] = voices[0];
        times.push_back(voices[is_second]);
        voices[is_second] += ODU(entry.data->actdur);
    }
    return times;
}

const ClipCell& cell_of(const ClipStaff& staff, int16_t measure) {
    static const ClipCell kNone;
    const auto cell = staff.cells.find(measure);
    return cell == staff.cells.end() ? kNone : cell->second;
}

// Takes the notes of a cell into the key of where they land. They keep their steps, in the octave nearest to
// where they were. They keep their pitches from or to a staff that ignores keys, and between keys that look
// alike.
class IntoKey {
public:
    IntoKey(Paste& paste, const ClipMeasure& measure, const PastedStaff& staff)
        : paste_(paste),
          from_(measure),
          staff_(staff),
          ignores_keys_(cell_of(staff.from, int16_t(measure.packet->cmper)).ignores_keys) {}

    void operator()(TENTRY& entry, int16_t measure) {
        if (std::exchange(measure_, measure) != measure) enter();
        if (old_key_) return HoldPitches(entry, *old_key_, new_key_);
        for (ENOTE& note : std::span(entry.notes, size_t(entry.numNotes)))
            PackTCD(note, pitch_step(note.tcd) + steps_, pitch_alteration(note.tcd));
    }

private:
    void enter() {
        const STAFFSPEC definition(staff_.staff, measure_, 0);
        old_key_.reset(), steps_ = 0;
        new_key_ = EKeySig(staff_.staff, measure_, &definition);
        if (definition.ignores_keys() != ignores_keys_)
            old_key_ = EKeySig(ignores_keys_ ? 0 : paste_.definitions.key(stored_key()));
        else if (const uint16_t own = stored_key();
                 !ignores_keys_ && own != new_key_.key && KeysLookAlike(own, new_key_.key))
            old_key_ = EKeySig(own);
        else if (const uint16_t key = from_.packet->record.key;
                 !ignores_keys_ && !definition.has(kStaffHasOwnKey) && new_key_.key != key)
            steps_ = OctavesToNearest(EKeySig(key), new_key_) * new_key_.scaleTones;
    }

    uint16_t stored_key() const {
        uint16_t key = from_.packet->record.key;
        ForEachItem<FLOATSLib>(paste_.clip, from_, [&](const FLOATSLib& own) {
            if (own.cmper2 == staff_.from.number && own.record.flags & kHasOwnKey) key = own.record.key;
        });
        return key;
    }

    Paste& paste_;
    const ClipMeasure& from_;
    const PastedStaff& staff_;
    const bool ignores_keys_;
    int16_t measure_ = 0;
    std::optional<EKeySig> old_key_;  // when the pitches are kept
    EKeySig new_key_;
    int steps_ = 0;
};

// One layer of a staff, emptied for the time of the paste.
class OpenLayer {
public:
    OpenLayer(Paste& paste, const PastedStaff& staff, int16_t layer)
        : paste_(paste), staff_(staff), where_{staff.staff, layer} {
        const auto [start, end] = staff.time.covered();
        const bool keeps_head = !staff.time.to.span(start.measure).opens, keeps_tail = end.odu != kMeasureEnd;
        for (int16_t measure = start.measure; measure <= end.measure; ++measure) {
            const bool is_first = keeps_head && measure == start.measure,
                       is_last = keeps_tail && measure == end.measure;
            if (!is_first && !is_last &&
                !(paste.clip.has_margins && (measure == start.measure || measure == end.measure))) {
                del_GHFR(staff.staff, measure, layer);
                continue;
            }
            const Timeline::Span& span = staff.time.to.span(measure);
            const ODU opening = GetMeasureStart(measure), room = span.end - opening;
            TGRAF frame = TakeFrame(where_, measure);
            if (is_last) tail_ = SplitOff(frame, end.odu + 1 - opening, room);
            const TGRAF replaced = SplitOff(frame, span.from - opening, is_last ? ODU(0) : room);
            if (is_first) head_ = std::move(frame);
            for (int16_t i = 0; i < replaced.CountEntries(); ++i) {
                replaced_.push_back(*replaced.entry(i));
                replaced_.back().elldur += span.time;
            }
        }
        if (!paste.clip.has_margins) delete_replaced();
    }

    void fill() {
        const auto has_music = [&](const auto& cell) { return !cell.second.layers[where_.layer].empty(); };
        const TimeMapping& time = staff_.time;
        if (head_.CountEntries() || tail_.CountEntries() ||
            std::ranges::any_of(staff_.from.cells, has_music)) {
            const auto rhythm = time.keeps_measures() ? Pourer::Rhythm::kKept : Pourer::Rhythm::kRewritten;
            Pourer pourer(where_, time.to.at(0), std::move(head_), rhythm, paste_.arrivals);
            if (time.lead > 0) pourer.add({.length = time.lead}, false);
            DetailPaster details(paste_, staff_);
            for (const ClipMeasure& measure : paste_.clip.measures)
                pourer.add(piece(measure, details), &measure == &paste_.clip.measures.back());
            pourer.finish(tail_);
        }
        delete_replaced();
    }

private:
    void delete_replaced() {
        for (const TENTRY& entry : std::exchange(replaced_, {}))
            if (entry.entnum) DeleteStoredEntry(entry.entnum);
    }

    Piece piece(const ClipMeasure& measure, DetailPaster& details) {
        const auto number = int16_t(measure.packet->cmper);
        const Timeline::Span& span = staff_.time.from.span(number);
        const ClipFrame& frame = cell_of(staff_.from, number).layers[where_.layer];
        Piece piece{.length = span.length(), .is_whole = span.is_whole()};
        if (frame.empty()) return piece;

        const ODU start = staff_.time.lead + span.time;
        const MSPEC target(staff_.time.to.at(start).measure);
        const MeasSpecData& source = measure.packet->record;
        const bool are_composite = source.flags1 & target.flags1 & (kCompositeBeats | kCompositeDurations);
        piece.has_other_beats =
            !are_composite && (source.beats != target.beats || source.beatDur != target.beatDur);

        IntoKey into_key(paste_, measure, staff_);
        const std::vector<ODU> times = times_of(frame);
        piece.music.SetTGFSize(int16_t(frame.size()));
        for (size_t i = 0; i < frame.size(); ++i) {
            TENTRY& entry = *piece.music.entry(int16_t(i));
            const bool is_rest = frame[i].data->flags2 & kPasteRest || !paste_.switches.entryAction.active;
            const bool stays =
                frame[i].data->flags2 & kPasteRest && take_replaced(*frame[i].data, start + times[i], entry);
            if (!stays) entry = new_entry(*frame[i].data, is_rest);
            details.paste(frame[i], number, entry, is_rest);
            if (stays || is_rest) continue;
            constexpr ODU kRounding = 2;  // of times in tuplets
            into_key(entry,
                     staff_.time.to.at(start + std::min(times[i] + kRounding, piece.length - 1)).measure);
        }
        // No second voice is without the entry that it starts with.
        for (int16_t i = 0; TENTRY* entry = piece.music.entry(i); ++i) {
            const TENTRY *before = piece.music.entry(int16_t(i - 1)),
                         *behind = piece.music.entry(int16_t(i + 1));
            if (!before || !(before->flags & kVoiceFlags)) set_bits(entry->flags, kVoice2, false);
            if (entry->IsVoice2() || !behind || !behind->IsVoice2())
                set_bits(entry->flags, kLaunchesVoice2, false);
        }
        piece.music.relDur(0, true);
        return piece;
    }

    static TENTRY new_entry(const ENTRYDATA& data, bool as_rest) {
        HENTRY stored;
        stored.entnum = CreateEntry();
        stored.duration = data.duration;
        stored.flags =
            as_rest ? kValidEntry | kFloatingRest | (data.flags & (kVoiceFlags | kGraceNote)) : data.flags;
        if (as_rest) return TENTRY(stored);
        stored.posOffset = data.posOffset, stored.flags2 = data.flags2, stored.numNotes = data.numNotes;
        std::ranges::copy(data.notes, stored.notes);
        return TENTRY(stored);
    }

    // Where the clip only fills up a tuplet, an entry of the document that has the same place in it stays.
    bool take_replaced(const ENTRYDATA& margin, ODU time, TENTRY& entry) {
        const auto found = std::ranges::find_if(replaced_, [&](const TENTRY& old) {
            return old.entnum && old.is_note() && !old.IsGraceNote() && old.duration == margin.duration &&
                   std::abs((old.elldur - time).value) <= 1 &&
                   std::abs(old.actdur.value - margin.actdur) <= 1;
        });
        if (found == replaced_.end()) return false;
        entry = *found;
        replaced_.erase(found);
        TUPLETDEF::DeleteTupletDefs(entry.entnum);
        entry.flags = (entry.flags & ~kVoiceFlags) | (margin.flags & kVoiceFlags);
        SetTies(&entry, &entry, false);
        return true;
    }

    Paste& paste_;
    const PastedStaff& staff_;
    const LayerOfStaff where_;
    TGRAF head_, tail_;
    std::vector<TENTRY> replaced_;  // with their times in the paste
};

// The entry of a frame that stands at a position, and has the same place among those there.
TENTRY* matching_entry(TGRAF& frame, const ClipFrame& source, const std::vector<ODU>& times, size_t index,
                       ODU position) {
    const auto kind = [&](size_t i) {
        return std::pair(times[i], source[i].data->flags & (kVoice2 | kGraceNote));
    };
    int16_t rank = 0;
    while (size_t(rank) < index && kind(index - size_t(rank) - 1) == kind(index)) ++rank;
    const uint32_t flags = source[index].data->flags;
    return frame.FindEntryAtElDur(position, flags & kVoice2, flags & kGraceNote, rank);
}

void merge_frame(Paste& paste, const PastedStaff& staff, int16_t source_measure, int16_t layer,
                 const ClipFrame& source) {
    const std::vector<ODU> times = times_of(source);
    DetailPaster details(paste, staff);
    TGRAF frame;
    int16_t loaded = 0;
    const auto load = [&](int16_t measure) {
        if (frame.CountEntries())
            frame.SaveTGRAF(staff.staff, loaded, layer, nullptr, kLeaveTies, false, false, false);
        frame.fetch_GHFRAME(staff.staff, loaded = measure, layer);
    };
    for (size_t i = 0; i < source.size(); ++i) {
        const MEASPOINT point =
            staff.time.to.at(staff.time.lead + staff.time.from.span(source_measure).time + times[i]);
        if (point.measure != loaded) load(point.measure);
        TENTRY* const entry = matching_entry(frame, source, times, i, point.odu);
        if (!entry || source[i].data->flags2 & kPasteRest) continue;
        details.paste(source[i], source_measure, *entry);
        paste.arrivals[entry->entnum] = point.measure;
    }
    load(0);
}

}  // namespace

void PasteEntries(Paste& paste) {
    std::vector<OpenLayer> layers;
    for (const PastedStaff& staff : paste.staves) {
        const TMXREGION region = RegionOfStaff(staff.staff, staff.time.covered());
        conv_mirror(region);
        UnTieRegion(region);
        for (const int16_t layer : paste.layers) layers.emplace_back(paste, staff, layer);
    }
    // Before new entries get the numbers of the deleted ones.
    DeleteMirrorsOfLostEntries();
    for (size_t i = 0; i < layers.size(); ++i) {
        if (i % paste.layers.size() == 0) paste.step(paste.staves[i / paste.layers.size()].staff);
        layers[i].fill();
    }
    if (paste.clip.has_margins) DeleteMirrorsOfLostEntries();
}

void MergeEntryDetails(Paste& paste) {
    for (const PastedStaff& staff : paste.staves) {
        paste.step(staff.staff);
        del_eEdetail(RegionOfStaff(staff.staff, staff.time.covered()), paste.switches.entryItems);
        for (const auto& [measure, cell] : staff.from.cells)
            for (const int16_t layer : paste.layers)
                if (!cell.layers[layer].empty())
                    merge_frame(paste, staff, measure, layer, cell.layers[layer]);
    }
}

}  // namespace clips
