#include <vector>

#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/frames/mirror_choices.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/time/time_signature.h"

// Mirrors show other entries in their own way.

namespace {

// An entry whose notes all went becomes a rest.
void make_empty_entry_rest(TENTRY& entry, const FRAMEATTS& attributes) {
    const bool plain = attributes.flags & kMirrorEmptyIsRest ||
                       (attributes.flags & kMirrorEmptyVoice2IsRest && entry.IsVoice2());
    entry.MakeRest();
    if (plain) {
        set_bits(entry.visibility, kHidesEntry, false);
    } else if (attributes.flags & kMirrorEmptyIsFixed) {
        set_bits(entry.flags, kFloatingRest, false);
        entry.SetNumNotes(1);
        AssembleTCD(entry.notes[0], attributes.substitutePitch, 0);
        entry.notes[0].set_id(kRestNoteID);
    } else {
        entry.flags |= kFloatingRest;
    }
}

}  // namespace

void LTGRAF::hocketting(int16_t staff, int16_t measure, uint16_t frame, const FRAMEATTS& attributes,
                        const TIMESIG& metre) {
    const bool by_records = attributes.flags & kMirrorBeamChart && attributes.flags & kMirrorRebeams;
    std::vector<ODU> beam_starts;
    if (by_records) beam_starts = LoadBeamStarts(staff, measure, frame);
    std::vector<MirroredNote> kept;
    if (attributes.noteList) kept = LoadMirroredNotes(frame, attributes.noteList);
    const auto is_kept = [&](const TENTRY& entry, int16_t note) {
        for (const MirroredNote& other : kept)
            if (other.entry == entry.entnum && other.noteID == entry.notes[note].id()) return true;
        return false;
    };

    size_t next_start = 0;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) {
        TENTRY& entry = *this->entry(i);
        if (attributes.noteList && entry.is_note()) {
            for (int16_t note = 0; note < entry.numNotes;)
                is_kept(entry, note) ? void(++note) : entry.DeleteTGFNote(note, false, true);
            if (!entry.numNotes) make_empty_entry_rest(entry, attributes);
        }
        if (!by_records || entry.IsGraceNote()) continue;
        set_bits(entry.flags2, kBeamStartProtected, false);
        const bool starts = next_start < beam_starts.size() && entry.elldur >= beam_starts[next_start];
        set_bits(entry.flags, kBeamStart, starts);
        next_start += starts;
    }
    if (attributes.flags & kMirrorRebeams && !by_records) rebeam(metre, 0, kWholeFrame, false, false);
}

void LTGRAF::ApplyFrameAttributes(uint16_t frame, int16_t staff, int16_t measure, const TIMESIG& metre,
                                  const EKeySig& key, bool quiet) {
    FRAMEATTS attributes;
    if (!attributes.Load(frame)) return;
    if (attributes.noteList || attributes.flags & kMirrorRebeams)
        hocketting(staff, measure, frame, attributes, metre);
    if (attributes.flags & (quiet ? kMirrorTransposes : kMirrorChangesNotes))
        tranmask(staff, measure, attributes.entryMask, attributes.transposition, attributes.flags, key, key,
                 quiet);
    if (quiet) return;
    harm_const(staff, measure, true, &key, true);
    tgf_resec(key);
}
