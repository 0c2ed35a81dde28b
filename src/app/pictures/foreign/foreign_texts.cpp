#include "app/pictures/foreign/foreign_texts.h"

#include <algorithm>

#include "app/tools/lyrics/assignments.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/rounding.h"
#include "engine/score/entries/entry.h"
#include "engine/score/marks/chords.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/stored_texts.h"
#include "engine/text/syllable_edits.h"

namespace {

std::string font_commands(const ORVENAFONT& font) {
    return CreateFontFormatString(font.id) + CreateSizeFormatString(font.size) +
           CreateEfxFormatString(font.effects);
}

}  // namespace

std::string StoredForeignText(std::string_view text) {
    std::string stored;
    for (const char character : text) stored.append(character == '^' ? 2 : 1, character);
    return stored;
}

uint16_t CreateForeignTextBlock(std::string_view text, const ORVENAFONT& font, JUSTIFY justify) {
    if (text.empty()) return 0;
    const uint16_t number = CreateTextBlock(StoredForeignText(text), font);
    NEWTEXTBLOCK block(number);
    block.SetJustify(justify);
    return block.SaveNEWTEXTBLOCK(number);
}

int16_t CreateForeignExpression(std::string_view text, const ORVENAFONT& font, const ExprPlay& play) {
    NEWTEXTBLOCK block;
    block.SetTextTag(kExpressionText);
    block.rawText = CreateRawTextBlock(font_commands(font) + StoredForeignText(text), kExpressionText);
    TextExprDef definition;
    definition.content = block.SaveNEWTEXTBLOCK(0);
    definition.SetExprPlaySettings(play);
    const int16_t number = TextExprDef::GetNewTextExpressionCmper();
    definition.SaveTextExpression(number);
    return number;
}

namespace {

// Its text then begins in this font; all behind it keeps its own.
void change_font(LyricBlock& place, const ORVENAFONT& font) {
    if (place.style.font == font) return;
    const std::string commands = font_commands(font);
    place.text.insert(place.offset, commands);
    place.offset += commands.size();
    place.style.font = font;
}

// A blank within it would end it.
std::string one_syllable(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n", kNoBreakSpace = "\u00A0";
    std::string syllable;
    for (size_t from = 0, to; (from = text.find_first_not_of(kBlanks, from)) != text.npos; from = to) {
        to = std::min(text.find_first_of(kBlanks, from), text.size());
        if (!syllable.empty()) syllable += kNoBreakSpace;
        syllable += text.substr(from, to - from);
    }
    return syllable;
}

}  // namespace

bool ImportLyricSyllable(TENTRY& entry, std::string_view text, const ORVENAFONT& font, LyricName lyric) {
    constexpr int16_t kHeight = 12;
    const bool hyphen = text.ends_with('-');
    if (hyphen) text.remove_suffix(1);
    const std::string syllable = one_syllable(FromDocumentText(text, font.id));
    if (syllable.empty()) return false;

    LyricBlock place = GetLyricBlock(lyric_text_kind(lyric.tag), uint16_t(lyric.number), 0);
    if (place.syllable > INT16_MAX) return false;
    change_font(place, font);
    const LYRDATA assignment({.syllable = int16_t(place.syllable), .vertOffset = kHeight});
    if (!ReplaceOnPageSyll(std::move(place), syllable, hyphen ? kEndInHyphen : kEndInBlank, true) ||
        !AssignSyllable(entry.entnum, lyric, assignment))
        return false;
    entry.flags |= kHasLyrics;
    return true;
}

int16_t ImportGetLineaddForNewChord(int32_t entry, int16_t height, bool fretboard) {
    constexpr int kSymbolStep = 48, kFretboardStep = 120;
    const auto is_taken = [&] {
        ChordAssign chord;
        for (int16_t i = 0; chord.LoadChordAssign(entry, i); ++i)
            if ((fretboard ? chord.fretVert : chord.chordVert) == height) return true;
        return false;
    };
    while (is_taken()) height = int16_t(height + (fretboard ? kFretboardStep : kSymbolStep));
    return height;
}
