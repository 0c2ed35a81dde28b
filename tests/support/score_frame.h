#pragma once

#include <string>

namespace support {

// Lines of a score text (see score_text.h) for what stands around the music. They follow the staves, which
// count from 1, and aren't printed back.
//
//     name 1 "Flute" "Fl."                 full and short
//     brace 2-3 "Piano" "Pno."             also bracket, subbracket, square, line; barlines go through them,
//     bracket 1-4 apart                    or only through the staves, or with `between` only the gaps
//     distances 300 420                    from each staff to the next, OVPU
//     title "Sonata"                       also subtitle, composer; footer stands on all pages
//     top 330                              room above the first system; it stays among the options
//     apart 200                            the same between systems
//     numbers 5                            of measures: at each system, and every fifth; `boxed` may follow
//     barline 4 double                     behind a measure: none, dashed, thick, final
//     break 5                              the measure begins a system
//     metre 6 2+2+3/8                      of that measure alone; or 3/8+2/4
//     sign 8 right "D.C. al Fine"          a text repeat: left, right or centre
//     rest 9-15                            one rest for these measures; `symbols` may follow
//     notation 1 3-4 slashes               on a staff: rhythm, bar, two-bars, blank, rests
//     hidden 2 3-4                         a staff that doesn't show in these measures
//     tempo 1 1536 80                      a metronome mark in a measure: its beat in ODU, and how many
//     tablature 2                          the staff shows the frets of a guitar; `stems` may follow
//     drums 3                              its pitches stand for the drums of General MIDI
//     lines 3 1                            it has one line, or with 0 none
//     cross 2 5 1 3 4                      in measure 5 of staff 2, staff 1 shows the entries 3 and 4
//     fretboards                           chords show the preset grips; with `font` behind it as characters
//     capo 13 3                            the chords of a measure are played with a capo at this fret
//     ossia 1 2 200 60 1 5                 200 over staff 1 in measure 2, at 60 %, measure 5 of staff 1
//     page-ossia 700 -900 70 1 5 2 5       from the first page's margins; two fragments
//
// False for any other line.
bool read_frame_line(const std::string& line);

}  // namespace support
