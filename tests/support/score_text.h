#pragma once

#include <string>
#include <string_view>

#include "engine/store/current_document.h"

namespace support {

// A score in a few lines, and a stored score in the same lines:
//
//     const support::Score score(
//         "4/4 D | 3/4 Bm |\n"
//         "treble: 4d5 8e5+g5 8r 2f#5~ | 2~f#5 | bass 3:2/8(8b3 8c#4 8d4)\n"
//         "  layer 2: 1a4\n"
//         "bass: 1d3");
//     EXPECT_EQ(score.text(), ...);
//
// The first line has the measures: metre and key where they change. A line for each staff follows, with its
// first clef, below it one for each further layer. A clef change stands at the start of a measure.
//
//     4d5          a quarter; 0 is a double whole note, 8. a dotted eighth
//     4d5+f#5+a5   a chord        4r      a rest
//     4d5~ 4~d5    a tie          g8e5    a grace note, g/8e5 with a slash
//     3:2/8(...)   three eighths in the time of two
//     2e5 {4c5 4d5}  a second voice, starting with the note before it
//
// Notes are pitches as they sound, and beamed by the metre. Everything is stored as written: ties aren't
// completed, nor metres filled.
class Score {
public:
    // Document 1 is emptied, and current as long as this lives. Throws what it can't read.
    explicit Score(std::string_view text);
    std::string text() const;

private:
    StCurrentDocument document_{1};
};

}  // namespace support
