#pragma once

#include <cstdint>
#include <map>
#include <vector>

class LIBFILE;
class ShowStaffList;
struct ChordAssign;
struct TIMESIG;

namespace clips {

// Turns the numbers of a clip's definitions into those of the document. A definition enters the document when
// it is first asked for, unless an equal one is there. The answer for one that the clip lacks is 0.
class PastedDefinitions {
public:
    explicit PastedDefinitions(LIBFILE& clip) : file_(clip) {}

    int16_t font(int16_t number);  // one that the clip lacks keeps its number
    uint16_t shape(uint16_t number);
    uint16_t articulation(uint16_t number);
    int16_t LoadExpressionDefinition(bool is_text, int16_t number);
    int16_t text_repeat(int16_t number);
    uint16_t line_style(uint16_t number);
    int16_t staff_style(int16_t number);
    uint16_t key(uint16_t key);
    // Its suffix, its group of fretboards and their style.
    void chord(ChordAssign& chord);

    // With lists of its own.
    TIMESIG metre(TIMESIG metre);
    // With the staves of the clip.
    ShowStaffList ReadStaffList(int16_t number);
    // What lies under a measure's number takes the place of what another one has.
    void others(int16_t tag, uint16_t from, uint16_t to);

private:
    template <class Read>
    uint16_t read_at(int16_t id, int number, Read read);
    template <class Read>
    uint16_t once(int16_t id, int number, Read read);
    void merge_fret_groups(uint16_t in_clip, uint16_t read_under, uint16_t target);

    LIBFILE& file_;
    std::map<uint16_t, std::vector<int16_t>> fret_groups_;  // where each has come, by the number in the clip
};

}  // namespace clips
