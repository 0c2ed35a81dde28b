#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/utility/texts/texts.h"

// A piece of a document text: bytes in the character set of one of the document's fonts.
struct TypedRun {
    int16_t font;
    std::string bytes;
    bool operator==(const TypedRun&) const = default;
};

struct TypedText {
    std::vector<TypedRun> runs;
    // The first character that no font can store, as UTF-8. There are no runs then, and kCharacterNotStored
    // tells the user.
    std::string missing;
};

// Typed and pasted text, UTF-8, for a document font. Characters that the font's set lacks go to another font
// of the same family that has them; the document gets one when there is none. Lines end in a carriage return.
// MakeCaretText (engine/text/caret_text.h) makes a stored text of it.
TypedText StoreTypedText(std::string_view text, int16_t font);
// How that would read, or else its `missing`; the document stays as it is.
std::u16string PreviewTypedText(std::string_view text, int16_t font, std::string& missing);

// The same for what is only shown, a date or a title: it leaves the document's fonts as they are, so another
// family may lend one. What no font has becomes a question mark.
std::vector<TypedRun> FitText(std::string_view text, int16_t font);

// Names and other short texts of records go through these on their way to dialogs, menus and titles, and
// back. They are in one font, or in Roman letters. What it doesn't have becomes a question mark; `missing`
// gets the first such character.
inline constexpr int16_t kRomanLetters = -1;
std::string FromDocumentText(std::string_view bytes, int16_t font = kRomanLetters);
std::string ToDocumentText(std::string_view text, int16_t font = kRomanLetters,
                           std::string* missing = nullptr);
