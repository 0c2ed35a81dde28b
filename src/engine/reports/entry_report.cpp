#include "engine/reports/entry_report.h"

#include <algorithm>

#include "engine/graphics/contexts/bounds.h"
#include "engine/records/entry_flags.h"
#include "engine/score/entries/entry.h"
#include "engine/score/staves/staff_record.h"

constexpr OVPU kSecondAtMost = 23;

ENTREPORT::ENTREPORT(const TENTRY& entry, int16_t layer, STEMTYPE stem_type, const ENTRYBOUNDRECTS& drawn,
                     const EBOUNDRECT& stem, bool stem_up)
    : entnum(entry.entnum),
      layer(layer),
      elapsed(entry.elldur),
      duration(entry.duration),
      entryFlags(stem_up ? entry.flags | kStemUp : entry.flags & ~uint32_t(kStemUp)),
      stemType(stem_type),
      notation(entry.noteheadMode),
      stem(stem),
      notesLeft(entry.notesLeft),
      notesRight(entry.notesRight),
      baseY(entry.staffBase),
      staffY(GetTopStaffLinePos()) {
    bounds = drawn.notes;
    const auto flag = [this](uint16_t bit, bool on) {
        reportFlags = uint16_t(on ? reportFlags | bit : reportFlags);
    };
    flag(kReportHasStem, !IsEmpty(stem));
    flag(kReportHasAccidentals, !IsEmpty(drawn.accidentals));
    flag(kReportHasDots, !IsEmpty(drawn.dots));
    flag(kReportWithoutNotes, !(entry.visibility & (kShowsEntry | kShownShaded)));
    flag(kReportTabStems, entry.noteheadMode == kTablature && (entry.drawFlags & kDrawsStems));
    flag(kReportStemForcedUp, entry.drawFlags & kForceStemUp);
    flag(kReportStemForcedDown, entry.drawFlags & kForceStemDown);

    accidentalsX = to_ovpu(has(kReportHasAccidentals) ? drawn.accidentals.left : bounds.left);
    dotsX = to_ovpu(has(kReportHasDots) ? drawn.dots.right : bounds.right);

    bool both_sides = false;
    const int count = entry.is_note() ? std::min<int>(entry.numNotes, kMostNotes) : 0;
    for (int i = 0; i < count; ++i) {
        const ENOTE& note = entry.notes[i];
        NOTEREPORT report;
        report.bounds = drawn.noteheads[i];
        report.item = int16_t(note.id());
        report.note = note;
        report.offset = entry.noteOffsets[i];
        report.staffLocation = entry.GetStaffLocation(int16_t(i));
        report.accidental = drawn.accidental[i];
        report.dots = drawn.dot[i];
        if (note.has(kTieStart)) report.flags |= kReportedTieStart;
        if (note.has(kTieEnd)) report.flags |= kReportedTieEnd;
        if (baseY + report.offset < entry.stemReversalLine) report.flags |= kReportedBelowMiddle;
        both_sides |= note.has(stem_up ? kRightOfUpStem : kLeftOfDownStem);
        notes.AddItem(std::move(report));
    }
    if (both_sides && has(kReportHasStem)) stemOffset = to_ovpu(stem.left - bounds.left);
}

bool ENTREPORT::is_rest() const { return !(entryFlags & kNoteEntry) || has(kReportWithoutNotes); }

bool ENTREPORT::is_in(int16_t wanted_layer, int16_t voice) const {
    return (wanted_layer < 0 || layer == wanted_layer) &&
           (voice < 0 || bool(entryFlags & kVoice2) == bool(voice));
}

int16_t ENTREPORT::GetNoteOffset(int16_t note_id) const {
    for (int i = 0; i < notes.count(); ++i)
        if (notes[i].item == note_id) return int16_t(i);
    return -1;
}

OVPU ENTREPORT::GetHVal(int16_t note) const { return baseY + notes[note].offset; }

bool ENTREPORT::IsNoteAbove(int16_t note) const {
    return note >= 0 && note + 1 < notes.count() &&
           notes[note + 1].offset - notes[note].offset <= kSecondAtMost;
}
bool ENTREPORT::IsNoteBelow(int16_t note) const { return note > 0 && IsNoteAbove(int16_t(note - 1)); }

bool ENTREPORT::IsHigherThanHighNote(OVPU y) const {
    return notes.count() && y >= GetHVal(int16_t(notes.count() - 1));
}
bool ENTREPORT::IsLowerThanLowNote(OVPU y) const { return notes.count() && y <= GetHVal(0); }

int16_t ENTREPORT::CountTies(TieSide side) const { return WhichTie(int16_t(notes.count()), side); }
int16_t ENTREPORT::WhichTie(int16_t note, TieSide side) const {
    int16_t below = 0;
    for (int16_t i = 0; i < note; ++i) below += IsNoteTieLaunch(i, side);
    return below;
}
bool ENTREPORT::IsNoteTieLaunch(int16_t note, TieSide side) const {
    return notes[note].flags & (side == kTieStarts ? kReportedTieStart : kReportedTieEnd);
}

EBOUNDRECT ENTREPORT::area() const {
    EBOUNDRECT r = bounds;
    if (has(kReportHasStem)) Union(r, stem);
    return r;
}
