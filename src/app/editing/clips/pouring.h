#pragma once

#include <map>
#include <vector>

#include "engine/score/frames/frame.h"
#include "engine/score/pitch/key.h"
#include "engine/score/time/time_range.h"

namespace clips {

struct LayerOfStaff {
    int16_t staff, layer;
};

// Frames here count their time from 0, whatever a pickup leaves out.

// Takes a frame out of the score; its entries stay stored, until they are put back or deleted.
TGRAF TakeFrame(LayerOfStaff where, int16_t measure);
// Leaves what comes before a time in the frame, and answers the rest. `length` is that of its measure's
// music.
TGRAF SplitOff(TGRAF& frame, ODU time, ODU length);

// The music of one measure, or of a part of it.
struct Piece {
    TGRAF music{};
    ODU length;  // of the time that it has; rests fill it up, and what is too much waits for a barline
    bool is_whole = false;
    bool has_other_beats = false;  // than the measure that it fills, should it do so
    const EKeySig* key = nullptr;  // in which its pitches are to be held; without one it keeps its steps
};

// Puts pieces of music one behind the other into the emptied measures of a layer. A whole measure that fits
// stays as it is; all else is cut at the barlines, and tied there.
class Pourer {
public:
    enum class Rhythm { kKept, kRewritten };      // as the metre asks for it, with the beams
    using Arrivals = std::map<int32_t, int16_t>;  // the measure of each entry that has smart shapes

    // `head` is what the measure keeps before the start.
    Pourer(LayerOfStaff where, MEASPOINT start, TGRAF head, Rhythm rhythm, Arrivals& arrivals);
    void add(Piece piece, bool is_last);
    // With what the last measure keeps behind the music.
    void finish(const TGRAF& tail = {});

private:
    // A note that starts a tie, and when it ends.
    struct OpenTie {
        int16_t code;
        int16_t code_behind;  // that the note has at the tie's end, until it takes over the pitch
        ODU end;
    };

    void enter(int16_t measure);
    void fit(Piece& piece);
    void put();
    void lay_out(TGRAF& music, ODU poured_end);
    void follow_ties(TGRAF& music, ODU from, ODU end);
    void save(TGRAF& music);

    const LayerOfStaff where_;
    const Rhythm rhythm_;
    Arrivals& arrivals_;
    int16_t measure_ = 0;  // that is being filled
    ODU room_;
    EKeySig key_;
    TGRAF waiting_, excess_;
    ODU kept_, filled_;  // of the waiting music: the head's time, and all of it
    bool holds_pitches_ = false;
    std::vector<OpenTie> ties_;
};

}  // namespace clips
