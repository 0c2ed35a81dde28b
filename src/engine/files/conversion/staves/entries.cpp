#include <vector>

#include "engine/engraving/beams/beam_alterations.h"
#include "engine/engraving/notes/dots.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/staves/entry_steps.h"
#include "engine/records/entry_flags.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/entries/note_alterations.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/measures/own_key_and_metre.h"
#include "engine/store/options/option_places.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"

namespace {

// ---- records of one inci that became longer

struct OldDetail {
    int32_t entry;
    DETAILBLOCK words;
};

// Takes all details of a tag out of the document.
std::vector<OldDetail> take_details(int16_t tag) {
    std::vector<OldDetail> details;
    for (eDetailKey key; key.SweepDetails(tag);) {
        OldDetail& detail = details.emplace_back(key.GetEntryNumber());
        LoadDetail(key, &detail.words);
    }
    SweepDeleteDetails(tag);
    return details;
}

constexpr int16_t kBeamTags[] = {kUpBeamTag, kDownBeamTag, kUpSecondaryBeamTag, kDownSecondaryBeamTag};

}  // namespace

// They count in the document's beaming style alone, which they didn't name.
void ConvertBeamAlterations_TmxR4x(Conversion&) {
    const int32_t style = option_places::word(55, 0).load().value_or(gBeamingStyle);
    for (const int16_t tag : kBeamTags)
        for (const auto& [entry, old] : take_details(tag)) {
            BEAMALT beam;
            beam.leftHorz = int16_t(old.words[0]);
            beam.leftVert = int16_t(old.words[1]);
            beam.run = int16_t(old.words[2]);
            beam.rise = int16_t(old.words[3]);
            beam.level = int16_t(old.words[4]);
            beam.style = int16_t(style);
            SaveBeamAlt(beam, tag, entry, -1);
        }
}

void ConvertArticAssign_TmxR12a32(Conversion&) {
    for (const auto& [entry, old] : take_details(kArticulationAssignmentTag)) {
        ArticAssign articulation;
        articulation.articNum = old.words[0];
        articulation.horzOffset = int16_t(old.words[1]);
        articulation.stretch = int16_t(old.words[2]);
        articulation.vertOffset = int16_t(old.words[3]);
        articulation.lowerEnd = int16_t(old.words[4]);
        articulation.CreateArticAssign(entry);
    }
}

void ConvertFLOATS_TmxR4x(Conversion&) {
    for (eDetailKey key; key.SweepDetails(kOwnKeyAndMetreTag); key.inci = kAfterLastInci) {
        DETAILBLOCK old;
        LoadDetail(kOwnKeyAndMetreTag, key.cmper1, key.cmper2, 0, &old);
        FLOATS floats;
        floats.key = old.words[0];
        floats.beats = old.words[1];
        floats.beatDur = old.words[2];
        floats.flags = old.words[4];
        floats.Save(int16_t(key.cmper1), int16_t(key.cmper2));
    }
}

// ---- alterations of notes and beams

// A notehead and its accidental shared a record.
void ConvertNoteAlterations_TmxR6(Conversion&) {
    constexpr int16_t kOldTag = 1074;
    for (const auto& [entry, old] : take_details(kOldTag)) {
        const auto& [note, percent, head_offset, accidental_offset, character] = old.words;
        NOTEALTER head;
        head.SetDefaultNoteAlter(int16_t(note));
        if (percent) head.size = percent;
        head.horzOffset = int16_t(head_offset);
        head.character = character;
        if (!head.IsDefaultNoteAlter()) head.SaveNoteAlter(entry);
        ACCIALTER accidental;
        accidental.SetDefaultAcciAlter(int16_t(note));
        accidental.horzOffset = int16_t(accidental_offset);
        if (!accidental.IsDefaultAcciAlter()) accidental.SaveAcciAlter(entry);
    }
}

void ConvertBeamWidths_TmxR7a8(Conversion&) {
    constexpr int kOvpu = 64;  // OFIX
    for (const int16_t tag : kBeamTags) {
        int32_t entry = 0;
        for (int16_t index = 0; SweepAllBeamAlts(tag, entry, index);) {
            BEAMALT beam;
            if (!LoadBeamAlt(beam, tag, entry, index) || beam.thickness <= 0) continue;
            beam.thickness = saturated<int16_t>(beam.thickness * kOvpu);
            SaveBeamAlt(beam, tag, entry, index);
        }
    }
}

// Cross-staff notes had their dots moved by the distance of the staves.
void ConvertCrossStaffAugDotOffsets_TmxR12b40(Conversion&) {
    constexpr uint32_t kFlags = kHasCrossStaffNotes | kHasDotOrTieAlterations;
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        const HENTRY entry(number);
        if ((entry.flags & kFlags) != kFlags) continue;
        for (int16_t i = 0; i < entry.numNotes; ++i) {
            const auto note = int16_t(entry.notes[i].id());
            DOTOFFSET dots;
            if (!entry.notes[i].has(kCrossStaffNote) || dots.LoadDotOffset(number, note) < 0) continue;
            dots.vertOffset = 0;
            SaveNoteDetail(kDotOffsetTag, number, note, &dots);
        }
    }
}

// ---- entries and tuplets

void ConvertEntries_TmxR7a8(Conversion&) {
    constexpr uint16_t kDropped = 0x0800;
    constexpr uint32_t kDroppedOfNotes = kNoteNotPlayed | kNoteNotPlayed >> 1;
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        HENTRY entry(number);
        set_bits(entry.flags2, kNotPlayedEntry, (entry.flags & kIgnoredEntry) != 0);
        set_bits(entry.flags2, kDropped, false);
        for (int16_t i = 0; i < entry.numNotes; ++i) entry.notes[i].set(kDroppedOfNotes, false);
        entry.SaveEntry();
    }
}

// Accidentals in parentheses that nobody asked for.
void ConvertTENTRY_TmxR12a_b27(Conversion&) {
    for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
        HENTRY entry(number);
        for (int16_t i = 0; i < entry.numNotes; ++i)
            if (!entry.notes[i].has(kAccidentalFrozen | kAccidentalShown))
                entry.notes[i].set(kAccidentalForced, false);
        entry.SaveEntry();
    }
}

void ConvertTuplets_R10a10(Conversion&) {
    int32_t entry = 0;
    for (int16_t index = 0; TUPLETDEF::SweepAll(entry, index);) {
        TUPLETDEF tuplet;
        tuplet.LoadTupletDef(entry, index);
        tuplet.tupFlags = 0;
        set_bits(tuplet.tupStyle, kTupletFollowsNotes, false);
        tuplet.SaveTupletDef(entry, index);
    }
}
