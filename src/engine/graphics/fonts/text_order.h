#pragma once

#include <string>
#include <string_view>
#include <vector>

// Whether it is a letter or sign of Hebrew, Arabic or another script that runs from right to left.
constexpr bool RunsToTheLeft(char16_t c) {
    return (c >= 0x0590 && c < 0x0900) || (c >= 0xFB1D && c < 0xFE00) || (c >= 0xFE70 && c < 0xFEFF);
}

// The characters of a line in the order in which they stand on paper, from left to right. Arabic letters have
// the forms that join them to their neighbours.
std::u16string OrderOnPaper(std::u16string_view text);

// Where carets stand in such a line: in front of each character, and behind the last one. `edges` are their
// places if the line stood as it was typed.
std::vector<double> CaretsOnPaper(std::u16string_view text, const std::vector<double>& edges);
