#include <vector>

#include "engine/records/tags.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/frame_records.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/tables/details.h"

// Mirrors show other entries in their own way.

namespace {

#pragma pack(push, 2)
struct MirroredNote {
    int32_t entry = 0;
    int16_t noteID = 0;
    int16_t reserved[2] = {};
};
// Beams of a frame start at these places, rising.
struct Hocket {
    uint16_t frame = 0;
    int32_t position = 0;  // ODU
    int16_t reserved[2] = {};
};
#pragma pack(pop)
static_assert(sizeof(MirroredNote) == 10 && sizeof(Hocket) == 10);

template <class Record>
std::vector<Record> load_all(int16_t tag, uint16_t cmper1, uint16_t cmper2) {
    std::vector<Record> records(size_t(CountDetailIncis(tag, cmper1, cmper2)));
    for (size_t i = 0; i < records.size(); ++i) LoadDetail(tag, cmper1, cmper2, int16_t(i), &records[i]);
    return records;
}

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
    std::vector<Hocket> hockets;
    if (by_records) {
        hockets = load_all<Hocket>(kHocketTag, uint16_t(staff), uint16_t(measure));
        std::erase_if(hockets, [&](const Hocket& hocket) { return hocket.frame != frame; });
    }
    std::vector<MirroredNote> kept;
    if (attributes.noteList)
        kept = load_all<MirroredNote>(kMirrorNotesTag, frame, uint16_t(attributes.noteList));
    const auto is_kept = [&](const TENTRY& entry, int16_t note) {
        for (const MirroredNote& other : kept)
            if (other.entry == entry.entnum && other.noteID == entry.notes[note].id()) return true;
        return false;
    };

    size_t next_hocket = 0;
    for (int16_t i = 0; i < CountEntries() && entry(i)->is_valid(); ++i) {
        TENTRY& entry = *this->entry(i);
        if (attributes.noteList && entry.is_note()) {
            for (int16_t note = 0; note < entry.numNotes;)
                is_kept(entry, note) ? void(++note) : entry.DeleteTGFNote(note, false, true);
            if (!entry.numNotes) make_empty_entry_rest(entry, attributes);
        }
        if (!by_records || entry.IsGraceNote()) continue;
        set_bits(entry.flags2, kBeamStartProtected, false);
        const bool starts =
            next_hocket < hockets.size() && entry.elldur.value >= hockets[next_hocket].position;
        set_bits(entry.flags, kBeamStart, starts);
        next_hocket += starts;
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
