#include "app/midi/recording/played_notes.h"

#include <algorithm>

void PlayedNotes::strike(ODU time, const MIDIPACKET& key) {
    release(time, key);
    const auto channel = uint8_t(key.virtChan);
    notes_.push_back({time, SCRBRECORD::kStillHeld, channel, key.data1, key.data2, time});
    sounding_[{channel, key.data1}] = &notes_.back();
}

void PlayedNotes::release(ODU time, const MIDIPACKET& key) {
    const auto found = sounding_.find({uint8_t(key.virtChan), key.data1});
    if (found == sounding_.end()) return;
    found->second->released = std::max(time, found->second->struck);
    sounding_.erase(found);
}

void PlayedNotes::release_all(ODU time) {
    for (const auto& [key, note] : sounding_) note->released = std::max(time, note->struck);
    sounding_.clear();
}

bool PlayedNotes::sounds_across(ODU barline) const {
    return std::ranges::any_of(sounding_, [=](const auto& held) { return is_before(*held.second, barline); });
}

ScrbList PlayedNotes::of_measure(const PlayedMeasure& measure) const {
    const ODU length = measure.end - measure.start, music = measure.music - measure.start;
    // Who plays legato laps over what begins behind the barline.
    const bool next_begins = std::ranges::any_of(notes_, [&](const Note& played) {
        return !is_before(played, measure.end) && played.struck < measure.end + HasteBeforeBarline();
    });
    const ODU longest_lap = LongestLap(next_begins);
    ScrbList notes;
    TieStart.clear();
    for (const Note& played : notes_) {
        if (!is_before(played, measure.end)) continue;
        const ODU struck = played.continues ? ODU() : played.struck - measure.start;
        const bool is_held = played.released == SCRBRECORD::kStillHeld;
        const ODU released = is_held ? length : played.released - measure.start;
        SCRBRECORD note = asm_pronote(struck, released, played.key, 0, played.velocity, played.channel);
        if (struck < music) {
            // It keeps its length behind the downbeat that it was meant for.
            note.start = music;
            note.end = is_held ? length : music + released - struck;
        }
        set_bits(note.noteFlags, kTieEnd, played.continues);
        if (is_held || released > length + longest_lap) {
            note.noteFlags |= kTieStart;
            note.performedEnd = length;
            TieStart.push_back(note);
        }
        note.end = std::min(note.end, length);
        notes.push_back(note);
    }
    return notes;
}

void PlayedNotes::forget_measure(const PlayedMeasure& measure, const ScrbList& moved_on) {
    for (auto note = notes_.begin(); note != notes_.end();) {
        const auto is_this = [&](const SCRBRECORD& record) {
            return record.recordedKey == note->key && record.channel == note->channel &&
                   record.performedStart == (note->continues ? ODU() : note->struck - measure.start);
        };
        const bool moves_on = std::ranges::any_of(moved_on, is_this);
        if (is_before(*note, measure.end) && !moves_on && std::ranges::none_of(TieStart, is_this)) {
            if (note->released == SCRBRECORD::kStillHeld) sounding_.erase({note->channel, note->key});
            note = notes_.erase(note);
            continue;
        }
        if (is_before(*note, measure.end)) note->onset = measure.end, note->continues = !moves_on;
        ++note;
    }
    TieStart.clear();
}
