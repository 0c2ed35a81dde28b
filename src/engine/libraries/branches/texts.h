#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

class LIBFILE;
struct EFONTINFO;
struct NEWTEXTBLOCK;

// Fonts travel by their names, and texts with their fonts.

bool WriteFontName(LIBFILE& file, int16_t font);

// The font at the reader, as a name or as the records of an old file: its number in the document. Nothing
// when no font stands there, or another one than that with this number in the file, and when the user stops.
std::optional<int16_t> ReadFontLibraryBranch(LIBFILE& file, std::optional<uint16_t> number = {});
// Only those records; the name is UTF-8.
bool ReadFontLibraryRecords(LIBFILE& file, EFONTINFO& info, std::string& name);
// For a record that has only the low byte of a word for its font.
void ReadPackedFont(LIBFILE& file, uint16_t& word);

// The text with other numbers in those of its commands that name a font by one.
std::string RenumberFonts(std::string_view text, const std::function<int16_t(int16_t)>& renumber);

// What follows the packet of a text. The second answers the text in the terms of the current document.
void WriteFontsOfText(LIBFILE& file, std::string_view text);
std::string ReadFontsOfText(LIBFILE& file, std::string_view text);

// A text block with its text, fonts and frame.
bool WriteTextBlock(LIBFILE& file, uint16_t number, const NEWTEXTBLOCK& block);
bool WriteTextBlock(LIBFILE& file, uint16_t number);
// The one at the reader: its fonts and its frame enter the document, block and text not yet. Without a text
// the block's `rawText` is 0.
bool ReadTextBlock(LIBFILE& file, NEWTEXTBLOCK& block, std::string& text);
// As a new raw text, and as a new block with one. Both answer the number, or 0.
uint16_t StoreTextOfLibrary(LIBFILE& file, int16_t kind, std::string_view text);
uint16_t StoreTextBlock(LIBFILE& file, NEWTEXTBLOCK block, std::string_view text);
// Reads and stores it; 0 also when there is none at the reader.
uint16_t ReadTextBlock(LIBFILE& file);
