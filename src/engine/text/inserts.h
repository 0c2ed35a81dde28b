#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct EMBEDINFO;
struct NewInsertSymInfo;
struct TEXT_BLOCK_ENVIRON;

// What an insert shows, UTF-8. Without `calc_time` it doesn't compute how long the piece takes.
std::string GetEmbedChars(const EMBEDINFO& insert, const TEXT_BLOCK_ENVIRON& environ, bool calc_time);

// How the document shows an accidental in texts; null for inserts that are none. Its character is a code of
// the music font; other programs and dialogs get the sign.
const NewInsertSymInfo* FindInsertSymbol(int16_t insert);
std::u16string_view GetInsertSign(int16_t insert);

// The name of a linked part, UTF-8. One without a name is called by its number, if asked for.
std::string GetPartName(int16_t part, bool with_default);
