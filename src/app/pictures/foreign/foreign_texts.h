#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/records/alignment.h"

struct ExprPlay;
struct LyricName;
struct ORVENAFONT;
struct TENTRY;

// Texts of foreign files come as bytes in the character set of their font, and none of them is a command.

// As a document keeps it.
std::string StoredForeignText(std::string_view text);
// A new text block; 0 for an empty text.
uint16_t CreateForeignTextBlock(std::string_view text, const ORVENAFONT& font, JUSTIFY justify);

// A new text expression; its number.
int16_t CreateForeignExpression(std::string_view text, const ORVENAFONT& font, const ExprPlay& play);

// A further syllable of a lyric, under an entry that is stored. A hyphen at its end ties it to the next one.
// False when there is nothing to be sung.
bool ImportLyricSyllable(TENTRY& entry, std::string_view text, const ORVENAFONT& font, LyricName lyric);

// The first height from this one up, in OVPU, at which an entry has no chord symbol, or no fretboard.
int16_t ImportGetLineaddForNewChord(int32_t entry, int16_t height, bool fretboard);
