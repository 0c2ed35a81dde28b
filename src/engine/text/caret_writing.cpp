#include <array>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/store/caret_commands.h"
#include "engine/text/caret_text.h"
#include "engine/text/font_descriptions.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "texts/137-caret-commands.h"

namespace {

using Numbers = std::array<int32_t, 3>;

// The numbers that a command is written with.
Numbers numbers_for(int16_t code, const TEXTSTYLE_LISTELEM& from) {
    const TEXTSTYLE& style = from.style;
    const EMBEDINFO& insert = from.insert;
    switch (code) {
        case kCaretFont:
            return {style.font.id};
        case kCaretSize:
            return {style.font.size};
        case kCaretEffects:
            return {style.font.effects};
        case kCaretColor:
            return {style.color.red, style.color.green, style.color.blue};
        case kCaretTracking:
            return {style.tracking};
        case kCaretBaselineShift:
            return {style.baselineShift.value};
        case kCaretSuperscript:
            return {style.superscript.value};
        case kCaretDate:
        case kCaretFileDate:
            return {insert.dateFormat};
        case kCaretTime:
            return {insert.withSeconds};
        case kCaretPageNumber:
            return {insert.pageOffset};
        case kCaretPerformanceTime:
            return {int32_t(insert.timeFormat)};
        case kCaretAs:
        case kCaretSt:
            return {insert.value};
        default:
            return {};
    }
}

std::string write_short_form(int16_t code, const Numbers& numbers) {
    const CaretCommand& command = *FindCaretCommand(code);
    char bytes[16] = {'^', char(command.tag)};
    char* end = bytes + 2;
    switch (command.argument) {
        case CaretArgument::kNone:
            break;
        case CaretArgument::kByte:
            *end++ = char(numbers[0] + 1);
            break;
        case CaretArgument::kShort:
            end = EncodeShort(int16_t(numbers[0]), end);
            break;
        case CaretArgument::kLong:
            end = EncodeLong(numbers[0], end);
            break;
        case CaretArgument::kThreeShorts:
            for (const int32_t number : numbers) end = EncodeShort(int16_t(number), end);
            break;
    }
    return {bytes, end};
}

// ---- words

struct Word {
    int16_t code;
    int32_t text;
};
constexpr Word kWords[] = {
    {kCaretSize, kSizeWord},
    {kCaretDate, kDateWord},
    {kCaretTime, kTimeWord},
    {kCaretPageNumber, kPageNumberWord},
    {kCaretBaselineShift, kBaselineShiftWord},
    {kCaretColor, kColorWord},
    {kCaretTracking, kTrackingWord},
    {kCaretSuperscript, kSuperscriptWord},
    {kCaretFileName, kFileWord},
    {kCaretComposer, kComposerWord},
    {kCaretCopyright, kCopyrightWord},
    {kCaretTitle, kTitleWord},
    {kCaretSt, kStWord},
    {kCaretAs, kAsWord},
    {kCaretSharp, kSharpWord},
    {kCaretFlat, kFlatWord},
    {kCaretDoubleSharp, kDoubleSharpWord},
    {kCaretDoubleFlat, kDoubleFlatWord},
    {kCaretNatural, kNaturalWord},
    {kCaretDescription, kDescriptionWord},
    {kCaretFileDate, kFileDateWord},
    {kCaretTotalPages, kTotalPagesWord},
    {kCaretPerformanceTime, kPerformanceTimeWord},
    {kCaretCopyrightSign, kCopyrightSignWord},
    {kCaretEffects, kEffectsWord},
    {kCaretValue, kValueWord},
    {kCaretControl, kControlWord},
    {kCaretPass, kPassWord},
    {kCaretPartName, kPartNameWord},
    {kCaretLyricist, kLyricistWord},
    {kCaretArranger, kArrangerWord},
    {kCaretSubtitle, kSubtitleWord},
};

std::string write_word(int16_t code, const Numbers& numbers) {
    const auto& [first, second, third] = numbers;
    for (const Word& word : kWords)
        if (word.code == code) return platform::fill_text(HardGetString(word.text), {first, second, third});
    return {};
}

std::string write_effect(int token) {
    return platform::fill_text(HardGetString(kEffectWord), {GetEFXToken(token)});
}

}  // namespace

std::string GetCaret(int16_t code, const TEXTSTYLE_LISTELEM& style, bool as_word) {
    const CaretCommand* command = FindCaretCommand(code);
    if (!command) return {};
    // These have no room for their value in the short form.
    if ((command->code == kCaretAs || command->code == kCaretSt) && style.insert.value) as_word = true;
    if (as_word && command->code == kCaretFont) return CreateFontFormatString(style.style.font.id);
    const Numbers numbers = numbers_for(command->code, style);
    return as_word ? write_word(command->code, numbers) : write_short_form(command->code, numbers);
}

std::string MakeCaretText(std::span<const TypedRun> runs, int16_t font) {
    std::string text;
    for (const TypedRun& run : runs) {
        if (run.font != font) text += write_short_form(kCaretFont, {font = run.font});
        // The second byte of a character can look like a caret.
        const CharacterSet& set = CharacterSetOf(font);
        for (size_t at = 0, size; at < run.bytes.size(); at += size) {
            size = set.begins_two_bytes(run.bytes[at]) ? 2 : 1;
            if (run.bytes[at] == '^') text += '^';
            text.append(run.bytes, at, size);
        }
    }
    return text;
}

std::string MakeCaretText(std::span<const TypedRun> runs, int16_t font, int16_t font_behind) {
    const std::string text = MakeCaretText(runs, font);
    const int16_t last = runs.empty() ? font : runs.back().font;
    return last == font_behind ? text : text + write_short_form(kCaretFont, {font_behind});
}

std::string CreateFontFormatString(int16_t font) {
    if (font == kMusicFontID) return platform::fill_text(HardGetString(kFontWord), {kMusicFontName, 0});
    EFONTINFO info;
    if (!GetOrvenaFontInfo(font, info)) return {};
    const std::string name = GetOrvenaFontName(font);
    return platform::fill_text(
        HardGetString(kFontWord),
        {info.name_letters().from_unicode(to_utf16(name)).value_or(name), info.character_set});
}

std::string CreateSizeFormatString(int16_t size) { return write_word(kCaretSize, {size}); }
std::string CreateEfxFormatString(uint16_t effects) { return write_word(kCaretEffects, {effects}); }
std::string CreateBaselineShiftFormatString(int32_t shift) {
    return write_word(kCaretBaselineShift, {shift});
}

std::string CreatePreR9EfxFormatString(uint16_t effects) {
    std::string result = write_effect(kPlainToken);
    for (int token = kFirstEffectToken; token <= kEffectTokens; ++token)
        if (effects >> (token - kFirstEffectToken) & 1 && !GetEFXToken(token).empty())
            result += write_effect(token);
    return result;
}
