#include "engine/store/caret_commands.h"

#include <algorithm>

#include "engine/records/text_kinds.h"
#include "engine/store/options/option_variables.h"

namespace {

using enum CaretArgument;

constexpr CaretCommand commands[] = {
    {kCaretBaselineShift, 129, kLong},
    {kCaretColor, 130, kThreeShorts},
    {kCaretEffect, 0},
    {kCaretEffects, 132, kShort},
    {kCaretFont, 133, kShort},
    {kCaretSize, 134, kShort},
    {kCaretSuperscript, 135, kLong},
    {kCaretTracking, 136, kLong},
    {kCaretAs, 137, kNone, true},
    {kCaretComposer, 138, kNone, true},
    {kCaretCopyright, 139, kNone, true},
    {kCaretDate, 140, kShort},
    {kCaretFileDate, 141, kShort},
    {kCaretDoubleFlat, 142},
    {kCaretDoubleSharp, 143},
    {kCaretDescription, 144, kNone, true},
    {kCaretFileName, 145},
    {kCaretFlat, 146},
    {kCaretGp, 147},
    {kCaretNatural, 148},
    {kCaretPageNumber, 149, kLong},
    {kCaretSharp, 150},
    {kCaretSt, 151, kNone, true},
    {kCaretTime, 152, kByte},
    {kCaretTitle, 153, kNone, true},
    {kCaretTotalPages, 154},
    {kCaretPerformanceTime, 155, kShort},
    {kCaretCopyrightSign, 156},
    {kCaretValue, 157},
    {kCaretControl, 158},
    {kCaretPass, 159},
    {kCaretPartName, 160, kNone, true},
    {kCaretLyricist, 161, kNone, true},
    {kCaretArranger, 162, kNone, true},
    {kCaretSubtitle, 163, kNone, true},
};

// How words begin; a dot stands for any letter. The first that fits counts.
constexpr struct {
    std::string_view begin;
    int16_t code;
} words[] = {
    {"ar", kCaretArranger},
    {"a", kCaretAs},
    {"ba", kCaretBaselineShift},
    {"bl", kBlockText},
    {"ch", kChorusText},
    {"col", kCaretColor},
    {"com", kCaretComposer},
    {"con", kCaretControl},
    {"cop", kCaretCopyright},
    {"cp", kCaretCopyrightSign},
    {"da", kCaretDate},
    {"dbf", kCaretDoubleFlat},
    {"dbs", kCaretDoubleSharp},
    {"de", kCaretDescription},
    {"ef", kCaretEffect},
    {"en", kCaretEnd},
    {"exp", kExpressionText},
    {"ext", kCaretExtension},
    {"fd", kCaretFileDate},
    {"fi..I", kFileInfoText},
    {"fi..n", kCaretFileName},
    {"fl", kCaretFlat},
    {"fo", kCaretFont},
    {"g", kCaretGr},
    {"ig", kCaretGp},
    {"is", kCaretSp},
    {"ls", kCaretLyricist},
    {"ly", kCaretLyrics},
    {"na", kCaretNatural},
    {"nf", kCaretEffects},
    {"pag", kCaretPageNumber},
    {"par", kCaretPartName},
    {"pas", kCaretPass},
    {"pe", kCaretPerformanceTime},
    {"sb", kCaretSubtitle},
    {"se", kSectionText},
    {"sh", kCaretSharp},
    {"si", kCaretSize},
    {"sm", kSmartShapeText},
    {"st", kCaretSt},
    {"su", kCaretSuperscript},
    {"te", kCaretText},
    {"tim", kCaretTime},
    {"tit", kCaretTitle},
    {"to", kCaretTotalPages},
    {"tr", kCaretTracking},
    {"va", kCaretValue},
    {"ve", kVerseText},
};

bool begins_like(std::string_view text, std::string_view begin) {
    return text.size() >= begin.size() && std::equal(begin.begin(), begin.end(), text.begin(),
                                                     [](char a, char b) { return a == '.' || a == b; });
}

template <class Number>
constexpr size_t kEncoded = 2 * sizeof(Number);

template <class Number>
char* encode(Number value, char* out) {
    for (int shift = 8 * int(sizeof value) - 4; shift >= 0; shift -= 4)
        *out++ = char((value >> shift & 15) + 1);
    return out;
}
template <class Number>
bool is_encoded(std::string_view text) {
    return text.size() >= kEncoded<Number> &&
           std::ranges::all_of(text.substr(0, kEncoded<Number>),
                               [](char byte) { return byte >= 1 && byte <= 16; });
}
template <class Number>
Number decode(std::string_view text) {
    uint32_t value = 0;
    for (const char byte : text.substr(0, kEncoded<Number>)) value = value << 4 | uint32_t(byte - 1);
    return Number(value);
}

bool is_valid(CaretArgument argument, std::string_view text) {
    if (argument != kThreeShorts)
        return argument == kLong ? is_encoded<int32_t>(text) : is_encoded<int16_t>(text);
    for (int number = 0; number < 3; ++number, text.remove_prefix(kEncoded<int16_t>))
        if (!is_encoded<int16_t>(text)) return false;
    return true;
}

// Of the argument that the text begins with: nothing for one that makes no sense, all of a text that ends in
// it.
size_t argument_length(CaretArgument argument, std::string_view text) {
    constexpr size_t kLengths[] = {0, 1, kEncoded<int16_t>, kEncoded<int32_t>, 3 * kEncoded<int16_t>};
    const size_t length = kLengths[int(argument)];
    if (text.size() < length) return text.size();
    return length <= 1 || is_valid(argument, text) ? length : 0;
}

size_t behind(std::string_view text, char end, size_t from) {
    return std::min(text.find(end, from), text.size() - 1) + 1;
}

// Where a word that is no command ends.
size_t word_end(std::string_view text) {
    if (text.size() < 2 || text[1] == '^') return std::min<size_t>(text.size(), 2);
    for (size_t at = 1; at < text.size(); ++at) {
        const auto byte = static_cast<uint8_t>(text[at]);
        if (byte == '(') return behind(text, ')', at);
        if (byte <= ' ' || byte == '-' || byte == '^' || (byte == '_' && UseSmartWordExtensions)) return at;
    }
    return text.size();
}

}  // namespace

const CaretCommand* FindCaretCommand(int16_t code) {
    const auto* found = std::ranges::find_if(commands, [code](const CaretCommand& command) {
        return code && (command.code == code || command.tag == code);
    });
    return found == std::end(commands) ? nullptr : found;
}

int16_t DecodeCaret(std::string_view text) {
    if (text.size() < 2) return kNoCaretCommand;
    text.remove_prefix(1);
    const auto tag = static_cast<uint8_t>(text[0]);
    if (tag >= 0x80) return FindCaretCommand(tag) ? int16_t(tag) : int16_t(kNoCaretCommand);
    for (const auto& word : words)
        if (begins_like(text, word.begin)) return word.code;
    return kNoCaretCommand;
}

std::string_view proc_caret(std::string_view text) {
    const int16_t code = DecodeCaret(text);
    // There is no word for this insert, though one decodes to it.
    const CaretCommand* command = code == kCaretGp ? nullptr : FindCaretCommand(code);
    if (!command) return text.substr(word_end(text));
    if (code != command->tag) return text.substr(behind(text, ')', 1));
    text.remove_prefix(2);
    return text.substr(argument_length(command->argument, text));
}

int16_t BinaryTagToAsciiTag(int16_t tag) {
    const CaretCommand* command = FindCaretCommand(tag);
    return command ? command->code : tag;
}
int16_t AsciiTagToBinaryTag(int16_t code) {
    const CaretCommand* command = FindCaretCommand(code);
    return command && command->tag ? command->tag : code;
}
bool IsTextBlockEmbedTag(int16_t code) {
    const CaretCommand* command = FindCaretCommand(code);
    return command && command->in_text_block;
}

char* EncodeShort(int16_t value, char* out) { return encode(value, out); }
char* EncodeLong(int32_t value, char* out) { return encode(value, out); }
bool ValidateEncodedShort(std::string_view text) { return is_encoded<int16_t>(text); }
bool ValidateEncodedLong(std::string_view text) { return is_encoded<int32_t>(text); }
int16_t DecodeShort(std::string_view text) { return decode<int16_t>(text); }
int32_t DecodeLong(std::string_view text) { return decode<int32_t>(text); }
