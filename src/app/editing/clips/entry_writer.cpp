#include <algorithm>
#include <bit>

#include "app/editing/clips/clip_writer.h"
#include "app/editing/clips/syllables.h"
#include "app/editing/mass_edit.h"
#include "app/editing/notes/rests.h"
#include "engine/libraries/branches/definitions.h"
#include "engine/libraries/branches/record_trees.h"
#include "engine/libraries/branches/shapes.h"
#include "engine/libraries/branches/texts.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/detail_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/pitch/key.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/details.h"

namespace clips {
namespace {

// Cuts a frame, for this copy only, so that the edges of a span fall between entries. Each entry keeps the
// number that it has in the score in `temp`: a cut can give it another one.
void cut_at_edges(TGRAF& frame, MeasureSpan span, ODU measure_length) {
    const ODU start = frame.entry(0)->elldur;
    if (IsWholeMeasureRest(frame))
        frame.entry(0)->duration = std::min(measure_length - start, ODU(INT16_MAX));
    if (span.from > start) frame.SplitTGF(span.from, false, true, start, true);
    if (span.to != kMeasureEnd && span.to >= start) frame.SplitTGF(span.to + 1, false, true, start, true);
    frame.relDur(start, true);
}

// Times in tuplets are rounded: what starts one unit before an edge starts there.
bool starts_in(MeasureSpan span, const TENTRY& entry) { return span.holds(entry.elldur + 1); }

void make_margin(TENTRY& entry) {
    entry.flags = kValidEntry | kFloatingRest | (entry.flags & (kHasTuplets | kVoice2 | kLaunchesVoice2));
    entry.flags2 = kPasteRest;
    entry.numNotes = 0;
}

ENTRYDATA packet_of(const TENTRY& entry) {
    ENTRYDATA packet;
    packet.entnum = entry.temp ? entry.temp : entry.entnum;
    packet.duration = saturated<int16_t>(entry.duration.value);
    packet.actdur = uint16_t(entry.actdur.value);
    packet.posOffset = saturated<int16_t>(entry.posOffset.value);
    packet.flags = entry.flags, packet.flags2 = entry.flags2;
    packet.numNotes = entry.numNotes;
    std::copy_n(entry.notes, entry.numNotes, packet.notes);
    return packet;
}

}  // namespace

void EntryWriter::ClipEntries(int16_t staff, int16_t measure, uint16_t number, MeasureSpan copied,
                              MeasureSpan selected) {
    TGRAF frame;
    if (!frame.frame_tgf(staff, measure, number, false, nullptr, false) || !frame.CountEntries()) return;
    if (IsMirror(staff, measure))
        frame.ApplyFrameAttributes(number, staff, measure, TIMESIG(staff, measure), EKeySig(staff, measure),
                                   true);
    for (TENTRY& entry : frame.entries) entry.temp = entry.entnum;
    if (!copied.is_whole() && frame.CountEntries())
        cut_at_edges(frame, copied, TIMESIG(staff, measure).CalcTotalDuration());

    for (TENTRY& entry : frame.entries) {
        if (!entry.is_valid() || !starts_in(copied, entry)) continue;
        set_bits(entry.flags2, kPasteRest, false);
        if (!starts_in(selected, entry)) {
            if (entry.IsGraceNote()) continue;
            make_margin(entry);
        } else if (!selected.holds(entry.end() + 1)) {
            SetTies(&entry, nullptr, false);
        }
        const ENTRYDATA packet = packet_of(entry);
        file_.write(packet);
        for (const EMASKTAGS& kind : eEtags) {
            if (!(entry.flags & kind.flags) && !(entry.flags2 & kind.flags2)) continue;
            for (const int16_t* tag = kind.tags; *tag; ++tag)
                if (*tag == kSmartShapeEntryMarkTag)
                    shapes(packet.entnum, staff, measure);
                else if (*tag != kSmartShapeLyricMarkTag)  // the paste makes hyphens and extensions anew
                    details(*tag, entry.entnum, packet.entnum);
        }
    }
}

void EntryWriter::details(int16_t tag, int32_t stored, int32_t named) {
    const eDetailKey key = eDetailKey::of_entry(tag, stored);
    const int count = CountDetailIncis(tag, key.cmper1, key.cmper2);
    if (!count) return;
    const std::shared_ptr<LIBPACKET> packet = MakeLibPacket(tag);
    packet->SetEntryNumber(named);
    const int incis = int(packet->stored().size()) / kDetailSize;
    for (int inci = 0; inci + incis <= count; inci += incis) {
        LoadDetailsBlock(tag, key.cmper1, key.cmper2, int16_t(inci), int16_t(incis), packet->stored().data());
        companions(*packet);
    }
}

// Writes the detail, and behind it what it names.
void EntryWriter::companions(LIBPACKET& detail) {
    const auto is_new = [&](int16_t tag, int number) {
        return number && !file_.used.LibraryHasBeenWritten(tag, uint16_t(number));
    };
    if (detail.id == kChordTag) {
        ChordAssign& chord = static_cast<ChordAssignLib&>(detail).record;
        const uint16_t suffix = chord.suffix, groups = chord.GetFretGroupNumber();
        if (!suffix)
            chord.suffix = chord.rootWord & kChordRootLowercase ? kNoSuffixLowerCase : kNoSuffixCapital;
        file_.write(detail);
        if (is_new(kChordSuffixTag, suffix)) WriteChordSuffixLibraryBranch(file_, suffix);
        if (!suffix && is_new(kFretGroupTag, groups)) WriteLibOthers(file_, kFretGroupTag, groups);
        if (is_new(kFretStyleTag, chord.fretStyle)) WriteLibOthers(file_, kFretStyleTag, chord.fretStyle);
        return;
    }
    file_.write(detail);
    switch (detail.id) {
        case kAccidentalAlterationTag:
            WriteFontName(file_, static_cast<AcciAlterLib&>(detail).record.fontID);
            break;
        case kNoteAlterationTag:
            WriteFontName(file_, static_cast<NoteAlterLib&>(detail).record.fontID);
            break;
        case kArticulationAssignmentTag:
            if (const uint16_t number = static_cast<ArticAssignLib&>(detail).record.articNum;
                is_new(kArticulationTag, number))
                WriteArticulationLibraryBranch(file_, int16_t(number));
            break;
        case kNoteExpressionTag: {
            const NoteExprAssign& expression = static_cast<NoteExprAssignLib&>(detail).record;
            const int16_t tag =
                expression.has(kNoteExpressionIsText) ? kTextExpressionTag : kShapeExpressionTag;
            if (is_new(tag, expression.exprID)) WriteExpressionLibraryBranch(file_, tag, expression.exprID);
            break;
        }
        case kCustomDownStemTag:
        case kCustomUpStemTag:
            if (const uint16_t shape = std::bit_cast<CustomStem>(static_cast<DTLIB&>(detail).record).shape;
                is_new(kShapeTag, shape))
                WriteShapeDefLibraryBranch(file_, shape);
            break;
        case kChorusTag:
        case kSectionTag:
        case kVerseTag:
            WriteSyllable(file_, detail.id, std::bit_cast<LyricData>(static_cast<DTLIB&>(detail).record));
            break;
    }
}

// A shape is written behind the later of its two entries; one with an end outside never is.
void EntryWriter::shapes(int32_t entry, int16_t staff, int16_t measure) {
    for (const uint16_t number : LoadSmartShapeEntryMarks(entry)) {
        const SMARTSHAPE shape(number);
        const SSENDPT here{staff, measure, entry};
        const bool starts = shape.start.point == here, ends = shape.end.point == here;
        if (!shape.is_on_entries() || shape.IsLyricBasedSmartShape() || (!starts && !ends)) continue;
        if ((starts && ends) || half_shapes_.erase(number))
            ClipSmartShape(file_, shape);
        else
            half_shapes_.insert(number);
    }
}

}  // namespace clips
