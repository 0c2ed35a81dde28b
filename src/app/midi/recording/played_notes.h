#pragma once

#include <list>
#include <map>
#include <utility>

#include "engine/playback/midi/packet.h"
#include "engine/transcription/performed_notes.h"

// A measure on the time line of the performance.
struct PlayedMeasure {
    int16_t measure = 0;
    ODU start, end;
    ODU music;  // where its notes may begin: a pickup has silence before them
};

// What a person has played and isn't written down yet.
class PlayedNotes {
public:
    // A key that is struck again ends its older note.
    void strike(ODU time, const MIDIPACKET& key);
    void release(ODU time, const MIDIPACKET& key);
    void release_all(ODU time);

    bool empty() const { return notes_.empty(); }
    size_t count() const { return notes_.size(); }
    // Whether a note from before this barline still sounds.
    bool sounds_across(ODU barline) const;

    // The notes of a measure, their times counted from its start. Those that sound on are tied, and stand in
    // TieStart.
    ScrbList of_measure(const PlayedMeasure& measure) const;
    // It is written. Notes that belong to the next one, after all, stay, and so does what TieStart still has.
    void forget_measure(const PlayedMeasure& measure, const ScrbList& moved_on);

private:
    struct Note {
        ODU struck, released;
        uint8_t channel, key, velocity;
        ODU onset;               // where it is written: behind `struck`, once it has moved to a downbeat
        bool continues = false;  // its first part is written
    };
    using Keys = std::map<std::pair<uint8_t, uint8_t>, Note*>;  // by channel and key

    static bool is_before(const Note& note, ODU barline) {
        return note.onset < barline - HasteBeforeBarline();
    }

    std::list<Note> notes_;
    Keys sounding_;
};
