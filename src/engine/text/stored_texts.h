#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/units.h"

struct ORVENAFONT;

// What is done to the stored texts of a document (engine/store/tables/raw_texts.h) by those who know their
// commands.

// The text as it is read: UTF-8, without commands; empty when there is none.
std::string GetAsciiText(int16_t kind, uint16_t number);

// A text block of the standard layout whose text, commands and all, begins in this font. Answers its number.
uint16_t CreateTextBlock(std::string_view text, const ORVENAFONT& font);

// Breaks the lines of a text block that is wider than its room. Answers its height.
OVPU BreakLinesToFit(uint16_t block, OVPU room);

// Adds a text without its commands to a lyric, behind a blank unless a hyphen or a blank is there. Answers
// the number of its first syllable.
int32_t append_text(int16_t kind, uint16_t number, std::string_view text);

// Adds the fonts that the texts of a document name; needed when it was read.
void AddFontsOfTexts();

// ---- a number in a text, where a "#" stands for it; "##" is the sign itself

// Where the number comes, npos when nowhere. A "##" before it becomes one.
size_t find_pound(std::string& text, int16_t font);
