#pragma once

#include <string>
#include <string_view>
#include <vector>

// Before a text, it says so of all that follows: digits and signs alone run from the left.
inline constexpr char16_t kRunsToTheLeftMark = 0x200F;

// Whether it is a letter or sign of Hebrew, Arabic or another script that runs from right to left.
constexpr bool RunsToTheLeft(char16_t c) {
    return c == kRunsToTheLeftMark || (c >= 0x0590 && c < 0x0900) || (c >= 0xFB1D && c < 0xFE00) ||
           (c >= 0xFE70 && c < 0xFEFF);
}

// The characters of a line in the order in which they stand on paper, from left to right. Arabic letters have
// the forms that join them to their neighbours.
std::u16string OrderOnPaper(std::u16string_view text);

// Where the letters of a typed line stand on paper, whose edges are as if all ran from the left. Neighbours
// of one level stand side by side.
struct LetterOnPaper {
    double left;
    int level;  // odd: within a word that runs to the left
};
std::vector<LetterOnPaper> LettersOnPaper(std::u16string_view text, const std::vector<double>& edges);

// Where carets stand in such a line: in front of each character, and behind the last one. `edges` are their
// places if the line stood as it was typed.
std::vector<double> CaretsOnPaper(std::u16string_view text, const std::vector<double>& edges);
