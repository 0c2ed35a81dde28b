#include "engine/store/caret_commands.h"

#include <gmock/gmock.h>

#include <string>

#include "engine/store/options/option_variables.h"

namespace {

TEST(CaretCommands, AreRecognisedAndPassedOver) {
    const struct {
        std::string text;
        int16_t code;
        std::string rest;
    } cases[] = {
        {"^size(12)A", kCaretSize, "A"},
        {"^fontTxt(Times,0)A", kCaretFont, "A"},
        {"^arranger()A", kCaretArranger, "A"},
        {"^accent()A", kCaretAs, "A"},
        {"^filename()", kCaretFileName, ""},
        {"^fileInfo(3)A", 2007, "A"},
        {"^fi", 0, ""},
        {"^end-A", kCaretEnd, "-A"},
        {"^igx(3)A", kCaretGp, "A"},
        {"^Size 3", 0, " 3"},
        {"^size(12", kCaretSize, ""},
        {"^odd^size(3)", 0, "^size(3)"},
        {"^odd(1 2)A", 0, "A"},
        {"^^size", 0, "size"},
        {"^", 0, ""},
        {"", 0, ""},
        {"^\x86\x01\x02\x0a\x01"
         "A",
         134, "A"},
        {"^\x92"
         "A",
         146, "A"},
        {"^\x98\x02"
         "A",
         152, "A"},
        {"^\x82\x01\x01\x01\x01\x01\x01\x01\x01\x01\x01\x01\x01"
         "A",
         130, "A"},
        {"^\x86\x01\x02", 134, ""},
        {"^\x86\x01\x12zz", 134, "\x01\x12zz"},
        {"^\x83"
         "A B",
         0, " B"},
    };
    for (const auto& [text, code, rest] : cases) {
        EXPECT_EQ(DecodeCaret(text), code) << text;
        EXPECT_EQ(proc_caret(text), rest) << text;
    }
    EXPECT_EQ(proc_caret("^odd_A"), "_A");
    UseSmartWordExtensions = false;
    EXPECT_EQ(proc_caret("^odd_A"), "");
    UseSmartWordExtensions = true;
}

TEST(CaretCommands, HaveTwoForms) {
    EXPECT_EQ(BinaryTagToAsciiTag(134), kCaretSize);
    EXPECT_EQ(AsciiTagToBinaryTag(kCaretSize), 134);
    EXPECT_EQ(AsciiTagToBinaryTag(kCaretEffect), kCaretEffect);
    EXPECT_TRUE(IsTextBlockEmbedTag(kCaretTitle) && IsTextBlockEmbedTag(153) && !IsTextBlockEmbedTag(134));

    std::string text(8, ' ');
    EXPECT_EQ(EncodeShort(0x0190, text.data()), text.data() + 4);
    EXPECT_EQ(text.substr(0, 4), "\x01\x02\x0A\x01");
    EncodeLong(-2, text.data());
    EXPECT_EQ(text, "\x10\x10\x10\x10\x10\x10\x10\x0F");
    EXPECT_TRUE(ValidateEncodedLong(text));
    EXPECT_EQ(DecodeLong(text), -2);
    EXPECT_EQ(DecodeShort(text.substr(4)), -2);
    EXPECT_FALSE(ValidateEncodedLong(text.substr(1)));
}

}  // namespace
