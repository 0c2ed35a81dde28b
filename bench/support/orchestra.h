#pragma once

#include <cstdint>
#include <string>

namespace bench {

// A score of 30 staves, as support::Score reads it.
std::string orchestral_score(int measures);
// One with words, a slur, a hairpin and a chord symbol in each measure of each staff. No document has room
// for the shapes of more than 16,000 such measures.
std::string oratorio(int staves, int measures);
// One of its notes gets another length each time, and its measure is spaced: as one step that can be undone.
void change_a_note(int16_t measure);

}  // namespace bench
