#pragma once

#include <istream>

namespace support {

// The suffixes whose grips the program knows, in the order of its presets.
inline constexpr const char* kPresetSuffixes[] = {"",  "m", "+",    "7",     "maj7", "m7",   "dim7", "7#5",
                                                  "6", "9", "sus4", "7sus4", "m6",   "add9", "m7b5", "7#9"};

// They read the rest of a line of score_frame.h.
void read_fretboards(std::istream& in);
void read_capo(std::istream& in);
void read_measure_ossia(std::istream& in);
void read_page_ossia(std::istream& in);

}  // namespace support
