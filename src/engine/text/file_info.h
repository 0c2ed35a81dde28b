#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// What the document says of itself: kCaretTitle, kCaretComposer, kCaretCopyright, kCaretDescription,
// kCaretLyricist, kCaretArranger and kCaretSubtitle (caret_commands.h). Texts are UTF-8 and can have any
// characters that a font of the document can store.

bool IsFileInfo(int16_t insert);
std::string GetFileInfoString(int16_t insert);
// In Roman letters, one byte each, as file headers have it.
std::string GetFileInfoStringStripped(int16_t insert, int32_t max_bytes);

// Answers the first character that can't be stored; the text then stays as it was.
std::string SaveFileInfoString(std::string_view text, int16_t insert);
// All but the description. An empty text leaves what is there, and so does a copyright that is only the sign.
void SaveFileInfoStrings(std::string_view title, std::string_view composer, std::string_view copyright,
                         std::string_view subtitle, std::string_view lyricist, std::string_view arranger);
