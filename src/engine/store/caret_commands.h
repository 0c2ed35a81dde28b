#pragma once

#include <cstdint>
#include <string_view>

// Texts of a document hold commands for their style, and inserts like a page number. A command begins with a
// caret and has two forms: a word with an argument in parentheses, "^size(12)", and the shorter one that the
// program writes, a tag byte from 129 on with encoded numbers. "^^" is a caret.

constexpr int16_t caret_code(const char (&letters)[3]) { return int16_t(letters[0] << 8 | letters[1]); }

// A command's code; for the kinds of texts that files name this way it is the kind.
enum CaretCode : int16_t {
    kNoCaretCommand = 0,

    // Styles
    kCaretBaselineShift = caret_code("ba"),
    kCaretColor = caret_code("co"),
    kCaretEffect = caret_code("ef"),   // adds one by its name, or clears all
    kCaretEffects = caret_code("nx"),  // all of them as a number
    kCaretFont = caret_code("fo"),
    kCaretSize = caret_code("si"),
    kCaretSuperscript = caret_code("su"),
    kCaretTracking = caret_code("tr"),

    // Inserts
    kCaretAs = caret_code("as"),  // with a value, as the next one
    kCaretSt = caret_code("st"),
    kCaretComposer = caret_code("cm"),
    kCaretCopyright = caret_code("cp"),
    kCaretDate = caret_code("da"),
    kCaretFileDate = caret_code("de"),
    kCaretDoubleFlat = caret_code("df"),
    kCaretDoubleSharp = caret_code("ds"),
    kCaretDescription = caret_code("dc"),
    kCaretFileName = caret_code("fi"),
    kCaretFlat = caret_code("fl"),
    kCaretGp = caret_code("gp"),
    kCaretNatural = caret_code("na"),
    kCaretPageNumber = caret_code("pa"),
    kCaretSharp = caret_code("sh"),
    kCaretTime = caret_code("ti"),
    kCaretTitle = caret_code("tl"),
    kCaretTotalPages = caret_code("tp"),
    kCaretPerformanceTime = caret_code("pt"),
    kCaretCopyrightSign = caret_code("cy"),
    kCaretValue = caret_code("iv"),  // numbers of what the text belongs to
    kCaretControl = caret_code("ic"),
    kCaretPass = caret_code("ip"),
    kCaretPartName = caret_code("pn"),
    kCaretLyricist = caret_code("ls"),
    kCaretArranger = caret_code("ar"),
    kCaretSubtitle = caret_code("sb"),

    // Words of text files
    kCaretEnd = caret_code("en"),
    kCaretExtension = caret_code("xt"),
    kCaretGr = caret_code("gr"),
    kCaretSp = caret_code("sp"),
    kCaretLyrics = caret_code("ly"),
    kCaretText = caret_code("te"),
};

// What follows the tag byte. Numbers are encoded: one hexadecimal digit a byte, plus 1.
enum class CaretArgument : uint8_t { kNone, kByte, kShort, kLong, kThreeShorts };

struct CaretCommand {
    int16_t code;
    uint8_t tag;  // 0: there is only the word
    CaretArgument argument = CaretArgument::kNone;
    bool in_text_block = false;  // a text block keeps this insert as an object
};
// By its code or tag; none for words of text files.
const CaretCommand* FindCaretCommand(int16_t code);

// The command that the text begins with, caret included: its tag or its code, 0 when there is none.
int16_t DecodeCaret(std::string_view text);
// The text behind that command.
std::string_view proc_caret(std::string_view text);

// Codes without a counterpart stay as they are.
int16_t BinaryTagToAsciiTag(int16_t tag);
int16_t AsciiTagToBinaryTag(int16_t code);
// Takes both forms.
bool IsTextBlockEmbedTag(int16_t code);

// Encoded numbers take 4 and 8 bytes. Both answer the place behind them.
char* EncodeShort(int16_t value, char* out);
char* EncodeLong(int32_t value, char* out);
// False too when the text is too short.
bool ValidateEncodedShort(std::string_view text);
bool ValidateEncodedLong(std::string_view text);
int16_t DecodeShort(std::string_view text);
int32_t DecodeLong(std::string_view text);
