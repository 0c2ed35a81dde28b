#pragma once

#include <cstdint>
#include <string_view>

#include "engine/records/text_kinds.h"

// The texts of the current document, named by their kind and a number from 1 on. They are kept as they stand:
// with their caret commands, in the character sets of their fonts, up to the first zero.
// Changes are logged for undo and mark the document changed; storing an equal text does neither.

// The text, which can be empty; without data() there is none. It goes with the next change to this text.
std::string_view get_text(int16_t kind, uint16_t number);
bool DoesRawTextBlockExist(int16_t kind, uint16_t number);
// Whether both are equal, or both numbers stand for no text.
bool CompareRawText(int16_t kind, uint16_t number1, uint16_t number2);

// Makes the text when there is none. False for what is no kind and for number 0.
bool put_text(int16_t kind, uint16_t number, std::string_view text);
// Both answer the number of a new text, 0 when there can't be one.
uint16_t CreateRawTextBlock(std::string_view text, int16_t kind);
uint16_t CopyRawTextBlock(int16_t kind, uint16_t number);
bool DeleteRawText(int16_t kind, uint16_t number);

// The number that the next new text gets: above all others of its kind.
uint16_t GetNewTextBlockNumber(int16_t kind);
// The number after or before this one that has a text; 0 at the end. Forward, 0 stands before the first.
//
//     for (uint16_t number = 0; (number = next_text(kVerseText, number));) ...
uint16_t next_text(int16_t kind, uint16_t number, bool forward = true);
