#include "engine/text/stored_texts.h"

#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/rounding.h"
#include "engine/records/text_kinds.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/formatted_text.h"
#include "engine/text/styled_text.h"
#include "engine/text/syllables.h"

std::string GetAsciiText(int16_t kind, uint16_t number) {
    STYLED_TEXT_STREAM text;
    text.m_DefaultStyle.font = GetDefaultSyllFont(kind);
    text.LoadRawTextBlock(kind, number);
    return text.GetUnicode(0, text.length());
}

int32_t append_text(int16_t kind, uint16_t number, std::string_view text) {
    std::string whole(get_text(kind, number));
    if (!whole.empty() && uint8_t(whole.back()) > ' ' && whole.back() != '-') whole += ' ';
    const int32_t syllable = CountSyllables(kind, number) + 1;
    STRIPPED_TEXT_STREAM added;
    added.LoadText(text);
    put_text(kind, number, whole + added.GetText());
    return syllable;
}

void AddFontsOfTexts() {
    for (int16_t kind = kVerseText; kind <= kFileInfoText; ++kind)
        for (uint16_t number = 0; (number = next_text(kind, number));)
            AddFontsNamedIn(get_text(kind, number));
}

size_t find_pound(std::string& text, int16_t font) {
    const CharacterSet& set = CharacterSetOf(font);
    for (size_t at = 0; at < text.size(); at += set.begins_two_bytes(text[at]) ? 2 : 1) {
        if (text[at] != '#') continue;
        if (at + 1 == text.size() || text[at + 1] != '#') return at;
        text.erase(at, 1);
    }
    return text.npos;
}

uint16_t CreateTextBlock(std::string_view text, const ORVENAFONT& font) {
    const std::string styled = CreateFontFormatString(font.id) + CreateSizeFormatString(font.size) +
                               CreateEfxFormatString(font.effects) + std::string(text);
    NEWTEXTBLOCK block;
    block.rawText = CreateRawTextBlock(styled, kBlockText);
    block.SetTextTag(kBlockText);
    return block.SaveNEWTEXTBLOCK(0);
}

OVPU BreakLinesToFit(uint16_t block, OVPU room) {
    const ESCALING scaling;
    GState::CurGState.ResetOrvenaScaling(100);
    FORMATTED_TEXT_BLOCK text;
    text.LoadFormattedTextBlock(block, kFontTextBlocks, ECOLOR_BLACK);
    if (text.GetExtentRect().right - text.GetExtentRect().left > room) {
        NEWTEXTBLOCK layout(block);
        layout.width = saturated<int16_t>(room.value);
        layout.SetWordWrap(true);
        layout.SaveNEWTEXTBLOCK(block);
        text.ReloadTextBlock(block);
    }
    return text.GetExtentRect().top - text.GetExtentRect().bottom;
}
