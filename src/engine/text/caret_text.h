#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/text/style_list.h"

struct TypedRun;

// What the commands in texts do; which there are is told in engine/store/caret_commands.h.

// Carries out the command that the text begins with, and answers the text behind it. An argument that makes
// no sense leaves the style as it is. An insert doesn't change the style: `insert` tells of it.
std::string_view proc_caret(TEXTSTYLE& style, std::string_view text, EMBEDINFO* insert = nullptr);
// The same for the next command in the text. At its end the answer is empty.
std::string_view AdvancePastNextCaretCommand(std::string_view text, TEXTSTYLE& style);

// Walks over a text in pieces, each a command or characters in one style:
//
//     for (CaretTextReader piece(text, style); piece.next();) draw(piece.characters, piece.style);
class CaretTextReader {
public:
    CaretTextReader(std::string_view text, const TEXTSTYLE& style) : style(style), rest_(text) {}
    bool next();

    TEXTSTYLE style;              // of these characters, or behind this command
    std::string_view characters;  // as they are shown; none for a command
    std::string_view source;      // as they stand in the text
    EMBEDINFO insert;             // its tag is 0 unless this is an insert
    bool is_plain() const { return characters.data() == source.data(); }
    std::string_view rest() const { return rest_; }

private:
    std::string_view rest_;
};

// Passes all characters of a text through convert(font, characters); the commands stay as they are.
template <class Convert>
std::string ConvertCaretText(std::string_view text, const TEXTSTYLE& style, Convert convert) {
    std::string result;
    for (CaretTextReader piece(text, style); piece.next();) {
        if (piece.is_plain()) {
            result += convert(piece.style.font.id, piece.characters);
        } else {
            result += piece.source;
        }
    }
    return result;
}

// Adds the fonts that a text names to the document. Loading a text doesn't, so that drawing never changes the
// document: whoever takes in a text from elsewhere calls this.
void AddFontsNamedIn(std::string_view text);

// A command as it stands in a text: for styles with what this style has, for inserts with what its insert
// has. In the short form unless `as_word`. Empty for a font that the document doesn't have.
std::string GetCaret(int16_t code, const TEXTSTYLE_LISTELEM& style, bool as_word);

// Typed text (typed_text.h) as it is stored behind text in this font: with commands where the font changes.
std::string MakeCaretText(std::span<const TypedRun> runs, int16_t font);
// The same for the middle of a text, in the place of a piece of it or of nothing: it ends in `font_behind`,
// which the rest was written in. Without runs that is all it does.
std::string MakeCaretText(std::span<const TypedRun> runs, int16_t font, int16_t font_behind);

// The words for single values. The music font has this name there, whatever it is.
inline constexpr std::string_view kMusicFontName = "Font0";
std::string CreateFontFormatString(int16_t font);
std::string CreateSizeFormatString(int16_t size);
std::string CreateEfxFormatString(uint16_t effects);
std::string CreateBaselineShiftFormatString(int32_t shift);
// As programs before release 9 read them: one command for each effect, after one that clears all.
std::string CreatePreR9EfxFormatString(uint16_t effects);
