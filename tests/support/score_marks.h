#pragma once

#include <iosfwd>
#include <string>
#include <vector>

#include "engine/records/units.h"

class EKeySig;
struct TENTRY;

namespace support {

// What hangs on notes in a score text (see score_text.h), written behind them: 4c5.>[Am7/G]"mf"
struct EntryMarks {
    std::string articulations, chord;
    std::vector<std::string> expressions;

    void read(std::istream& in);
    void announce(TENTRY& entry) const;  // sets the flags, before the entry is stored
    void save(int32_t entry, const EKeySig& key) const;
};
std::string marks_text(const TENTRY& entry, const EKeySig& key);

// "mf", with the quotes. Throws when there is no end.
std::string read_quoted(std::istream& in);

// An expression of a measure: on one staff at a time, or above the top staff at the start (staff 0).
void add_expression(int16_t measure, int16_t staff, ODU position, const std::string& text);
std::string expressions_text(int16_t measure, int16_t staff, ODU from, ODU to);

// A line of syllables for the first layer of a staff: "verse 1" and "Hal- le- lu- jah _ a- men". There is one
// for each note; those that are tied to the one before have none, and _ stands for a held one.
bool is_lyric(const std::string& name);
void add_lyric(int16_t staff, const std::string& name, int number, const std::string& syllables);
std::vector<std::string> lyrics_text(int16_t staff);

}  // namespace support
