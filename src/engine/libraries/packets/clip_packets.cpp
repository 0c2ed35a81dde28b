#include "engine/libraries/packets/clip_packets.h"

#include "engine/records/far_limits.h"

void CCPIHEADER::fields(PacketFields& f) {
    for (TMXMUSICPOINT* point : {&region.start, &region.end})
        f(point->list, point->slot, point->measure, point->odu.value);
    if (!f.is_old_body) {
        f.bytes(&region.horizontalAnchor, sizeof region.horizontalAnchor);
        f.bytes(&region.verticalAnchor, sizeof region.verticalAnchor);
    }
    f(duration.value);
}

void MSPECLIB::fields(PacketFields& f) {
    f(cmper);
    uint16_t once_more = cmper;
    f.bytes(&once_more, sizeof once_more);
    f.words(record);
}

void FRAMEDURA::fields(PacketFields& f) {
    f(measure, staff, duration.value);
    if (f.reading) duration = within_limits(duration);
}

void ENTRYDATA::fields(PacketFields& f) {
    if (f.is_old_body) return;
    f(entnum, duration, actdur, posOffset, flags, flags2, numNotes);
    if (numNotes < 0 || numNotes > kMostNotes) return f.refuse();
    for (ENOTE& note : std::span(notes, size_t(numNotes))) {
        uint32_t note_flags = note.noteFlags;  // it lies at an odd word
        f(note.tcd, note_flags);
        if (f.reading) note.noteFlags = note_flags;
    }
}

void LYRCLIP::fields(PacketFields& f) {
    f(cmper);
    if (!f.is_old_body) f.counted_text(text);
}
