#include "engine/text/caret_text.h"

#include <strings.h>

#include <array>
#include <charconv>
#include <optional>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/store/caret_commands.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/font_descriptions.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"

namespace {

constexpr int kMostPoints = 255;
constexpr int32_t kTimeForms = 6, kUsualTimeForm = 4;

bool is_blank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

std::string_view without_blanks(std::string_view text) {
    while (!text.empty() && is_blank(text.front())) text.remove_prefix(1);
    while (!text.empty() && is_blank(text.back())) text.remove_suffix(1);
    return text;
}

bool same_word(std::string_view a, std::string_view b) {
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

// What a command says besides its name, in either form.
struct Argument {
    bool given = false;  // even if it's empty
    int count = 0;       // of numbers
    std::array<int32_t, 3> numbers = {};
    std::string_view text;  // as a word has it in parentheses

    int32_t number_or(int32_t otherwise) const { return count ? numbers[0] : otherwise; }
    void add(int32_t number) { numbers[size_t(count++)] = number; }
};

// Blanks may stand between the word and the parentheses, and between numbers.
Argument read_word(std::string_view command) {
    Argument argument;
    const size_t open = command.find('(');
    if (open == command.npos) return argument;
    const std::string_view word = without_blanks(command.substr(0, open));
    if (word.find_first_of(" \t\n\v\f\r") != word.npos) return argument;
    argument.given = true;
    argument.text = without_blanks(command.substr(open + 1, command.find(')', open) - open - 1));
    for (std::string_view rest = argument.text; argument.count < 3; rest = without_blanks(rest)) {
        int64_t number = 0;
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
        if (error != std::errc()) break;
        argument.add(int32_t(number));
        rest.remove_prefix(size_t(end - rest.data()));
    }
    return argument;
}

// `encoded` is what follows the tag. One that isn't whole or holds what is no number counts as not given.
Argument read_short_form(std::string_view encoded, CaretArgument kind) {
    constexpr size_t kShort = 4;
    Argument argument;
    if (kind == CaretArgument::kByte) {
        if (!encoded.empty()) argument.add(encoded[0] - 1);
    } else if (kind == CaretArgument::kLong) {
        if (ValidateEncodedLong(encoded)) argument.add(DecodeLong(encoded));
    } else if (kind != CaretArgument::kNone) {
        for (; argument.count < 3 && ValidateEncodedShort(encoded); encoded.remove_prefix(kShort))
            argument.add(uint16_t(DecodeShort(encoded)));
    }
    argument.given = argument.count > 0;
    return argument;
}

// ---- fonts by name

struct NamedFont {
    std::string name;  // empty: none
    EFONTINFO info;
};

// "Family", or "Family, 4096" with its character set.
NamedFont named_font(std::string_view text) {
    const size_t comma = text.find(',');
    const std::string_view name = without_blanks(text.substr(0, comma));
    NamedFont font;
    uint16_t set = 0;
    if (comma != text.npos) {
        const std::string_view number = without_blanks(text.substr(comma + 1));
        std::from_chars(number.data(), number.data() + number.size(), set);
        font.info.character_set = set;
    }
    font.name = to_utf8(font.info.name_letters().to_unicode(name));
    if (set == 0) font.info = EFONTINFO::GetOSFontInfo(font.name);
    return font;
}

int16_t font_number(std::string_view text, int16_t current) {
    const NamedFont font = named_font(text);
    if (font.name.empty()) return current;
    if (same_word(font.name, kMusicFontName)) return kMusicFontID;
    const int16_t id = MatchOrvenaFontName(font.name, 0, &font.info);
    return id < 0 ? current : id;
}

// ---- styles and inserts

uint16_t add_effect(std::string_view name, uint16_t effects) {
    if (same_word(name, GetEFXToken(kPlainToken))) return 0;
    for (int token = kFirstEffectToken; token <= kEffectTokens; ++token)
        if (!name.empty() && same_word(name, GetEFXToken(token)))
            return uint16_t(effects | 1 << (token - kFirstEffectToken));
    return effects;
}

void apply(TEXTSTYLE& style, int16_t code, const Argument& argument, bool is_word) {
    const int32_t number = argument.numbers[0];
    switch (code) {
        case kCaretFont:
            if (is_word) {
                style.font.id = font_number(argument.text, style.font.id);
            } else if (argument.given) {
                style.font.id = int16_t(number);
            }
            break;
        case kCaretSize:
            if (argument.given && (!is_word || (number > 0 && number <= kMostPoints)))
                style.font.size = int16_t(number);
            break;
        case kCaretEffect:
            style.font.effects = add_effect(argument.text, style.font.effects);
            break;
        case kCaretEffects:
            if (argument.given || is_word) style.font.effects = uint16_t(number);
            break;
        case kCaretColor:
            if (argument.count < 3) break;
            style.color = {uint16_t(number), uint16_t(argument.numbers[1]), uint16_t(argument.numbers[2])};
            // Black is how a text says that its colour ends.
            if (style.color == ECOLOR_BLACK) style.color = kColorOfBlock;
            break;
        case kCaretTracking:
            if (argument.given) style.tracking = number;
            break;
        case kCaretBaselineShift:
            if (argument.given) style.baselineShift = OVPU(number);
            break;
        case kCaretSuperscript:
            if (argument.given) style.superscript = OVPU(number);
            break;
        default:
            break;
    }
}

bool is_style(int16_t code) {
    switch (code) {
        case kCaretFont:
        case kCaretSize:
        case kCaretEffect:
        case kCaretEffects:
        case kCaretColor:
        case kCaretTracking:
        case kCaretBaselineShift:
        case kCaretSuperscript:
            return true;
        default:
            return false;
    }
}

EMBEDINFO insert_of(int16_t code, const Argument& argument) {
    EMBEDINFO insert{.tag = code};
    switch (code) {
        case kCaretDate:
        case kCaretFileDate: {
            const int32_t form = argument.number_or(uDATEFORM);
            insert.dateFormat = form < kShortDate || form > kAbbreviatedDate ? uDATEFORM : form;
            break;
        }
        case kCaretTime:
            insert.withSeconds = argument.number_or(NEEDSECS) != 0;
            break;
        case kCaretPageNumber:
            insert.pageOffset = int16_t(argument.numbers[0]);
            break;
        case kCaretPerformanceTime: {
            const int32_t form = argument.number_or(kUsualTimeForm);
            insert.timeFormat = uint32_t(form < 0 || form >= kTimeForms ? kUsualTimeForm : form);
            break;
        }
        case kCaretAs:
        case kCaretSt:
            insert.value = int16_t(argument.numbers[0]);
            break;
        default:
            break;
    }
    return insert;
}

}  // namespace

std::string_view proc_caret(TEXTSTYLE& style, std::string_view text, EMBEDINFO* insert) {
    if (insert) *insert = {};
    const std::string_view rest = proc_caret(text);
    const int16_t tag = DecodeCaret(text);
    const CaretCommand* command = tag == kCaretGp ? nullptr : FindCaretCommand(tag);
    if (!command) return rest;
    const bool is_word = tag != command->tag;
    text.remove_suffix(rest.size());
    const Argument argument = is_word ? read_word(text) : read_short_form(text.substr(2), command->argument);
    if (is_style(command->code)) {
        apply(style, command->code, argument, is_word);
    } else if (insert) {
        *insert = insert_of(command->code, argument);
    }
    return rest;
}

std::string_view AdvancePastNextCaretCommand(std::string_view text, TEXTSTYLE& style) {
    CaretTextReader piece(text, style);
    while (piece.next() && !piece.characters.empty()) continue;
    style = piece.style;
    return piece.rest();
}

bool CaretTextReader::next() {
    insert = {};
    if (rest_.empty()) return false;
    const std::string_view text = rest_;
    if (text.starts_with("^^")) {
        characters = text.substr(1, 1);
        rest_ = text.substr(2);
    } else if (text[0] == '^') {
        characters = {};
        rest_ = proc_caret(style, text, &insert);
    } else {
        const CharacterSet& set = CharacterSetOf(style.font.id);
        size_t end = 0;
        // The second byte of a character can look like a caret.
        while (end < text.size() && text[end] != '^')
            end += set.begins_two_bytes(text[end]) && end + 1 < text.size() ? 2 : 1;
        characters = text.substr(0, end);
        rest_ = text.substr(end);
    }
    source = text.substr(0, text.size() - rest_.size());
    return true;
}

void AddFontsNamedIn(std::string_view text) {
    for (CaretTextReader piece(text, {}); !piece.rest().empty(); piece.next()) {
        if (DecodeCaret(piece.rest()) != kCaretFont || piece.rest()[0] != '^') continue;
        const NamedFont font = named_font(read_word(piece.rest()).text);
        if (!same_word(font.name, kMusicFontName)) AddOrvenaFont(font.name, 0, font.info);
    }
}
