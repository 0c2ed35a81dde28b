#include "engine/score/pages/part_voicing.h"

#include "engine/records/tags.h"
#include "engine/score/frames/layers.h"
#include "engine/store/tables/others.h"

bool KCPartVoicing::LoadPartVoicing(int16_t staff) {
    if (LoadOther(kPartVoicingTag, uint16_t(staff), 0, this)) return true;
    *this = {};
    return false;
}

void KCPartVoicing::SavePartVoicing(int16_t staff) const {
    if (staff) SaveOther(kPartVoicingTag, uint16_t(staff), 0, this);
}

void KCPartVoicing::Delete(int16_t staff) { DeleteOther(kPartVoicingTag, uint16_t(staff), 0); }

// Bits 3 to 5 hold it; damaged ones read as all notes.
KCPartVoicing::SingleVoice KCPartVoicing::GetSingleVoiceType() const {
    const int stored = get_field<3, 3>(voicingFlags);
    return stored <= kNumberedNotes ? SingleVoice(stored) : kAllNotes;
}
void KCPartVoicing::SetSingleVoiceType(SingleVoice type) { set_field<3, 3>(voicingFlags, type); }

int16_t KCPartVoicing::layer(int16_t stored) { return stored >= 0 && stored < kLayers ? stored : int16_t(0); }
