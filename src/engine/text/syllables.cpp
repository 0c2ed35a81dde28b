#include "engine/text/syllables.h"

#include <map>
#include <tuple>
#include <vector>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/records/text_kinds.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/store/tables/text_changes.h"
#include "engine/text/lyric_walk.h"

namespace {

// To what can be seen.
void skip_to_syllable(LyricWalk& walk) {
    while (walk.sign != LyricSign::kEnd && walk.sign != LyricSign::kLetter && walk.sign != LyricSign::kCaret)
        walk.step();
}

// The syllables of a text, for as long as nothing that they follow from changes.
struct DividedText {
    struct Syllable {
        size_t start;
        TEXTSTYLE style;
    };
    uint64_t change = 0;  // of the text
    ORVENAFONT font;
    bool extensions = false;
    std::vector<Syllable> syllables;

    bool is_of(uint64_t last_change, const ORVENAFONT& default_font) const {
        return change == last_change && font == default_font && extensions == UseSmartWordExtensions;
    }
    void divide(std::string_view text, uint64_t last_change, const ORVENAFONT& default_font) {
        change = last_change;
        font = default_font;
        extensions = UseSmartWordExtensions;
        syllables.clear();
        TEXTSTYLE style{.font = font};
        for (std::string_view rest = FirstSyllable(text, style); !rest.empty();
             rest = NextSyllable(rest, style))
            syllables.push_back({text.size() - rest.size(), style});
    }
};

const DividedText* divided(int16_t kind, uint16_t number, std::string_view text) {
    constexpr size_t kMostTexts = 64;
    static std::map<std::tuple<int16_t, int16_t, uint16_t>, DividedText> texts;
    if (texts.size() > kMostTexts) texts.clear();
    DividedText& kept = texts[{CurrOrvenaDocClass::CurrentOrvenaDocument, kind, number}];
    const ORVENAFONT font = GetDefaultSyllFont(kind);
    const uint64_t change = GetTextChange(kind, number);
    if (!kept.is_of(change, font)) kept.divide(text, change, font);
    return &kept;
}

}  // namespace

ORVENAFONT GetDefaultSyllFont(int16_t kind) {
    switch (kind) {
        case kVerseText:
            return OrvenaFonts[kFontVerses];
        case kChorusText:
            return OrvenaFonts[kFontChoruses];
        case kSectionText:
            return OrvenaFonts[kFontSections];
        case kExpressionText:
            return OrvenaFonts[kFontExpressions];
        case kSmartShapeText:
            return {DefaultFont_Serif(), 12, kFontItalic};
        default:
            return OrvenaFonts[kFontTextBlocks];
    }
}

std::optional<TEXTRACK> LockSyllable(int16_t kind, uint16_t number, int32_t index) {
    const std::string_view text = get_text(kind, number);
    if (text.empty()) return {};
    if (index < 1) return TEXTRACK{text, text, {.font = GetDefaultSyllFont(kind)}};
    const DividedText* kept = divided(kind, number, text);
    if (size_t(index) > kept->syllables.size()) return {};
    const DividedText::Syllable& syllable = kept->syllables[size_t(index) - 1];
    return TEXTRACK{text, text.substr(syllable.start), syllable.style};
}

int32_t CountSyllables(int16_t kind, uint16_t number) {
    const std::string_view text = get_text(kind, number);
    return text.empty() ? 0 : int32_t(divided(kind, number, text)->syllables.size());
}

std::string_view FirstSyllable(std::string_view text, TEXTSTYLE& style) {
    LyricWalk walk(text, style);
    skip_to_syllable(walk);
    return walk.rest;
}

std::string_view NextSyllable(std::string_view text, TEXTSTYLE& style, SyllableEnd* end) {
    LyricWalk walk(text, style);
    while (walk.sign == LyricSign::kBlank || walk.sign == LyricSign::kCommand) walk.step();
    const bool hard_space = end && (text.starts_with('\xA0') || walk.is_no_break_space());
    while (!IsSyllBreak(walk.sign)) walk.step();
    if (end) *end = {walk.sign == LyricSign::kHyphen, walk.sign == LyricSign::kExtension, hard_space};
    skip_to_syllable(walk);
    return walk.rest;
}

bool is_hyphen(TEXTSTYLE& style, std::string_view text) {
    LyricWalk walk(text, style);
    while (walk.sign == LyricSign::kBlank || walk.sign == LyricSign::kCommand) walk.step();
    return walk.sign == LyricSign::kHyphen;
}

float PrintSyllable(std::string_view& text, float x, float y, TEXTSTYLE& style, bool with_hyphen,
                    bool measure) {
    EGraphicsContext& context = GetGraphicsContext();
    LyricWalk walk(text, style);
    while (walk.sign == LyricSign::kBlank || walk.sign == LyricSign::kCommand) walk.step();
    std::string run;  // in one style
    const auto draw = [&] {
        setfont(style.font);
        if (!run.empty()) x = context.EGC_String(run, x, y, measure);
        run.clear();
    };
    for (; !IsSyllBreak(walk.sign); walk.step()) {
        if (walk.sign == LyricSign::kCommand) draw();
        run += walk.characters();
    }
    if (with_hyphen && walk.sign == LyricSign::kHyphen) {
        run += '-';
        walk.step();
    }
    draw();
    text = walk.rest;
    return x;
}

float GetSyllableWidth(std::string_view text, const ORVENAFONT& font) {
    const SAVEFONT saved;
    TEXTSTYLE style{.font = font};
    text = FirstSyllable(text, style);
    return PrintSyllable(text, 0, 0, style, false, true);
}

bool RemoveDelimiterFromSyllable(std::string& text, std::string_view delimiters, int16_t font) {
    TEXTSTYLE style{.font = {font}};
    for (LyricWalk walk(text, style); walk.sign != LyricSign::kEnd; walk.step()) {
        if (walk.sign == LyricSign::kCaret || walk.characters().size() != 1) continue;
        if (delimiters.find(walk.characters()[0]) == delimiters.npos) continue;
        text[text.size() - walk.rest.size()] = ' ';
        return true;
    }
    return false;
}
