#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/records/text_style.h"

// Lyrics are stored as whole texts, and a note refers to a syllable by its number in one. Syllables end at
// blanks, hyphens and, with UseSmartWordExtensions, at underscores, which stand for a line to the next note.
// Texts are passed from the place on that is meant, to their end, with the style that is in effect there.

// The font that a kind of text begins in.
ORVENAFONT GetDefaultSyllFont(int16_t kind);

struct TEXTRACK {
    std::string_view text;      // the whole one; it goes with the next change to it
    std::string_view syllable;  // from the syllable on
    TEXTSTYLE style;
};
// A syllable of a stored text, counted from 1; 0 gives the whole text. Nothing has to be unlocked. Texts that
// were asked for stay divided until they change, so the order of calls doesn't matter.
std::optional<TEXTRACK> LockSyllable(int16_t kind, uint16_t number, int32_t index);
int32_t CountSyllables(int16_t kind, uint16_t number);

// How a syllable ends, and whether it begins with the byte 0xA0 or its font's no-break space.
struct SyllableEnd {
    bool hyphen = false, extension = false, hard_space = false;
};
std::string_view FirstSyllable(std::string_view text, TEXTSTYLE& style);
std::string_view NextSyllable(std::string_view text, TEXTSTYLE& style, SyllableEnd* end = nullptr);
// Whether a hyphen comes next, after blanks and commands.
bool is_hyphen(TEXTSTYLE& style, std::string_view text);

// Draws a syllable, or measures it, and answers the x after it. `text` is moved to what ended it, behind a
// hyphen that was drawn.
float PrintSyllable(std::string_view& text, float x, float y, TEXTSTYLE& style, bool with_hyphen,
                    bool measure = false);
float GetSyllableWidth(std::string_view text, const ORVENAFONT& font);

// Makes the first of these characters a blank, in a text that begins in this font. False when there is none.
bool RemoveDelimiterFromSyllable(std::string& text, std::string_view delimiters, int16_t font);
