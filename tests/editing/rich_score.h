#pragma once

// A score with one of everything that a clip can carry. The text has what it can say; EnrichScore adds the
// rest to the current document, most of it in measure 3 of the top staff.
inline constexpr char kRichScore[] =
    "4/4 C | |: \"Allegro\" | | 1. :| 2. | 6/8 Eb | | | | 4/4 C |\n"
    "treble: 1c5 | \"p\" 3:2/8(8c5. 8d5. 8e5) 4f5[F7] 2g5~ | 2~g5 g8a5 2b4\"dolce\" {4g4 4f4} | 1c5[C] | "
    "1e5U "
    "| 4.eb5 4.g5 | 2.ab4 | 4.bb4 4.d5 | 2.eb5 | 1c5 | 1c5\n"
    "  shapes: crescendo 2.1-3.2, slur 2.1-3.1\n"
    "  verse 1: Hal- le- lu- jah _ a- men\n"
    "  layer 2: | | | 2e4 2g4\n"
    "bass: 1c3 | 1c3 | 2g2 treble 2g4 | bass 1c3 | 1c3 | 2.eb3 | 2.ab2 | tenor 2.bb3 | 2.eb3 | 1c3 | bass "
    "1c3\n"
    "  shapes: decrescendo 6.1-7.1";

void EnrichScore();
