#pragma once

#include <string>
#include <string_view>

#include "engine/store/current_document.h"

namespace support {

// A score in a few lines, and a stored score in the same lines:
//
//     const support::Score score(
//         "4/4 D \"Allegro\" |: 3/4 Bm | 1. :| 2.\n"
//         "treble: 4d5.> 8e5+g5 8r 2f#5~ | 2~f#5 | bass 3:2/8(8b3 8c#4 8d4) treble 4e5[Em7/G]\n"
//         "  layer 2: 1a4\n"
//         "  verse 1: Hal- le- lu- jah _ a- men\n"
//         "bass: \"mf\" 1d3");
//     EXPECT_EQ(score.text(), ...);
//
// The first line has the measures: metre and key where they change, repeat bars, endings with their passes,
// texts above the top staff. A line for each staff follows, with its first clef, below it one for each
// further layer and for its lyrics.
//
//     4d5          a quarter; 0 is a double whole note, 8. a dotted eighth
//     4d5+f#5+a5   a chord        4r      a rest, 4s a hidden one
//     4d5~ 4~d5    a tie          g8e5    a grace note, g/8e5 with a slash
//     3:2/8(...)   three eighths in the time of two
//     2e5 {4c5 4d5}  a second voice, starting with the note before it
//     4d5.         staccato; - tenuto, > accent, ^ marcato, U fermata
//     4d5[F#m7/A]  a chord symbol
//     4d5"dolce"   an expression on the note; with a blank before it, one of the staff at the time of
//                  the next note. The names of dynamics become their signs, "^mf" above the staff; "[A]" and
//                  "(A)" are enclosed, at the barline.
//     bass         a clef change
//     la- _ la     syllables: one for each note that isn't tied to the one before; _ for a held one
//
// Lines behind the staves give them names, brackets, barlines and titles: see score_frame.h. Two more hold
// before any note is read, and aren't printed back:
//
//     pickup 1024  the length of the first measure's music, in ODU; it stays among the options
//     shown 17 3/4 the metre that a measure shows instead of its own
//
// A line of smart shapes follows that of its layer. Their ends are a measure and an entry in it, from 1; for
// those on measures that means its time, and one behind the last the measure's end; glissandi, slides and
// bend curves take its highest note. score_shapes.cpp names the kinds.
//
//     shapes: slur 1.1-2.3, 8va 2.1-2.5@90, line 1.1-1.3@40/80, custom 2 1.1-3.1
//                  @ is the height over the top line, / another one for the end; custom lines name a style
//
// Notes are pitches as they sound, and beamed by the metre. Everything is stored as written: ties aren't
// completed, nor metres filled.
class Score {
public:
    // The document is emptied, and current as long as this lives. Throws what it can't read.
    explicit Score(std::string_view text, int16_t document = 1);
    // Of the current document, however it was made.
    static std::string text();

private:
    StCurrentDocument document_;
};

}  // namespace support
