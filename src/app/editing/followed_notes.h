#pragma once

#include <cstdint>
#include <vector>

#include "engine/records/units.h"

class LTGRAF;

// Where the notes of a measure stood, so that hairpins, octave lines and the like stay with them when they
// move within it.
class FollowedNotes {
public:
    FollowedNotes() = default;
    explicit FollowedNotes(const LTGRAF& before);
    // An end whose note is gone goes to the next one inwards. With the last of its notes a shape goes too.
    // Where several layers have music, all stays at its time.
    void MoveShapes(int16_t staff, int16_t measure, const LTGRAF& now) const;

private:
    struct Note {
        int32_t entry;
        ODU start, end;
    };
    class Destination;
    static ODU EndOfFirstNote(int16_t staff, int16_t measure);
    std::vector<Note> notes_;
};
