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
#include "engine/text/caret_text.h"

namespace {

enum class Sign { kEnd, kBlank, kHyphen, kExtension, kLetter, kCaret, kCommand };

// Steps through a text by what counts for syllables.
class Walk {
public:
    Walk(std::string_view text, TEXTSTYLE& style) : rest(text), style_(style) { look(); }

    Sign sign;              // what comes next
    std::string_view rest;  // from there on

    // As it is shown; none for commands.
    std::string_view characters() const {
        if (sign == Sign::kCommand) return {};
        return rest.substr(0, sign == Sign::kCaret ? 1 : length_);
    }

    // Commands change the style.
    void step() {
        if (sign == Sign::kCommand) {
            const int16_t font = style_.font.id;
            rest = proc_caret(style_, rest);
            if (font != style_.font.id) set_ = &CharacterSetOf(style_.font.id);
        } else {
            rest.remove_prefix(length_);
        }
        look();
    }

private:
    void look() {
        length_ = 1;
        if (rest.empty()) {
            sign = Sign::kEnd;
        } else if (set_->begins_two_bytes(rest[0]) && rest.size() > 1) {
            sign = Sign::kLetter;
            length_ = 2;
        } else if (rest.starts_with("^^")) {
            sign = Sign::kCaret;
            length_ = 2;
        } else if (rest[0] == '^') {
            sign = Sign::kCommand;
        } else if (uint8_t(rest[0]) <= ' ') {
            sign = Sign::kBlank;
        } else if (rest[0] == '-') {
            sign = Sign::kHyphen;
        } else {
            sign = rest[0] == '_' && UseSmartWordExtensions ? Sign::kExtension : Sign::kLetter;
        }
    }

    TEXTSTYLE& style_;
    const CharacterSet* set_ = &CharacterSetOf(style_.font.id);
    size_t length_;
};

bool ends_syllable(Sign sign) {
    return sign == Sign::kEnd || sign == Sign::kBlank || sign == Sign::kHyphen || sign == Sign::kExtension;
}

// To what can be seen.
void skip_to_syllable(Walk& walk) {
    while (walk.sign != Sign::kEnd && walk.sign != Sign::kLetter && walk.sign != Sign::kCaret) walk.step();
}

// A text with its syllables, for as long as nothing that it follows from changes.
struct DividedText {
    struct Syllable {
        size_t start;
        TEXTSTYLE style;
    };
    std::string text;
    ORVENAFONT font;
    bool extensions = false;
    std::vector<Syllable> syllables;

    bool is_of(std::string_view now, const ORVENAFONT& default_font) const {
        return text == now && font == default_font && extensions == UseSmartWordExtensions;
    }
    void divide(std::string_view now, const ORVENAFONT& default_font) {
        text = now;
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
    if (!kept.is_of(text, font)) kept.divide(text, font);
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
    Walk walk(text, style);
    skip_to_syllable(walk);
    return walk.rest;
}

std::string_view NextSyllable(std::string_view text, TEXTSTYLE& style, SyllableEnd* end) {
    Walk walk(text, style);
    while (walk.sign == Sign::kBlank || walk.sign == Sign::kCommand) walk.step();
    while (!ends_syllable(walk.sign)) walk.step();
    if (end) *end = {walk.sign == Sign::kHyphen, walk.sign == Sign::kExtension, text.starts_with('\xA0')};
    skip_to_syllable(walk);
    return walk.rest;
}

bool is_hyphen(TEXTSTYLE& style, std::string_view text) {
    Walk walk(text, style);
    while (walk.sign == Sign::kBlank || walk.sign == Sign::kCommand) walk.step();
    return walk.sign == Sign::kHyphen;
}

float PrintSyllable(std::string_view& text, float x, float y, TEXTSTYLE& style, bool with_hyphen,
                    bool measure) {
    EGraphicsContext& context = GetGraphicsContext();
    Walk walk(text, style);
    while (walk.sign == Sign::kBlank || walk.sign == Sign::kCommand) walk.step();
    std::string run;  // in one style
    const auto draw = [&] {
        setfont(style.font);
        if (!run.empty()) x = context.EGC_String(run, x, y, measure);
        run.clear();
    };
    for (; !ends_syllable(walk.sign); walk.step()) {
        if (walk.sign == Sign::kCommand) draw();
        run += walk.characters();
    }
    if (with_hyphen && walk.sign == Sign::kHyphen) {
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
    for (Walk walk(text, style); walk.sign != Sign::kEnd; walk.step()) {
        if (walk.sign == Sign::kCaret || walk.characters().size() != 1) continue;
        if (delimiters.find(walk.characters()[0]) == delimiters.npos) continue;
        text[text.size() - walk.rest.size()] = ' ';
        return true;
    }
    return false;
}
