#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/records/text_style.h"

// Changing single syllables of a lyric's text. All others read as before, whatever fonts they are in; the
// notes' numbers of their syllables are the caller's business.
//
//     ReplaceOnPageSyll(GetLyricBlock(kVerseText, 1, 3), "lu", kEndInHyphen, true);

// What follows a syllable. An underscore counts only with UseSmartWordExtensions.
enum SyllableEnding : char { kEndAsItIs = 0, kEndInBlank = ' ', kEndInHyphen = '-', kEndInUnderscore = '_' };

// A lyric's whole text, and a place in it.
struct LyricBlock {
    int16_t kind = 0;
    uint16_t number = 0;
    std::string text;
    int32_t syllable = 0;  // that begins at the place, or would
    size_t offset = 0;
    TEXTSTYLE style;  // in force there

    // The syllable at the place; empty at the end.
    std::u16string read() const;
    SyllableEnding ending() const;  // the text's end counts as a blank
};
// At a syllable; where there is no such one, ready for a new one behind the last. Nothing is stored.
LyricBlock GetLyricBlock(int16_t kind, uint16_t number, int32_t syllable);

bool isunderscore(char32_t character);  // and ends a syllable

// Stores the text with a syllable (UTF-8, without separators) in the place of the one there, or before it. An
// empty one erases that, with its separator; without one only the separator changes. False, and nothing is
// stored, when no font has one of its characters.
bool ReplaceOnPageSyll(LyricBlock block, std::optional<std::string_view> syllable, SyllableEnding ending,
                       bool insert);
