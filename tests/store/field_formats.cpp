#include "engine/store/file_forms/field_formats.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string digits(const OXF_FMT_LIST& format) {
    if (format.is_text()) return "text " + std::to_string(format.count);
    std::string text;
    for (int i = 0; i < format.count; ++i) text += char('0' + int(format.fields[i]));
    return text;
}

TEST(FieldFormats, DependOnNumberInciAndVersion) {
    constexpr uint32_t kFile = 0x0D000003, kProgram = 0x0D000401;
    struct {
        int16_t tag;
        uint16_t cmper;
        int16_t inci;
        uint32_t file, program;
        const char* expected;
    } const cases[] = {
        {300, 1, 7, kFile, kProgram, "222222"},       {186, 1, 0, 0x03000305, 0, "333333"},
        {186, 1, 0, 0x03000306, 0, "text 12"},        {148, 1, 10, kFile, kProgram, "222222"},
        {148, 1, 3, kFile, kProgram, "text 12"},      {275, 8, 0, kFile, kProgram, "411111111"},
        {275, 9, 0, kFile, kProgram, "111111111111"}, {276, 8, 0, 0x0BFFFFFF, 0, "222222"},
        {159, 1, 1, 0x05000002, 0, "22224"},          {159, 1, 1, 0x05000003, 0, "2424"},
        {232, 1, 3, 0x08000001, 0, "222222"},         {232, 1, 3, 0x08000002, 0, "4422"},
        {232, 1, 7, kFile, kProgram, "text 12"},      {164, 1, 5, kFile, kProgram, "72"},
        {149, 1, 5, kFile, 0x0A010302, "text 12"},    {149, 1, 5, kFile, kProgram, "111111111111"},
        {144, 1, 0, 0x03200207, 0, "text 12"},        {144, 1, 0, kFile, kProgram, "222222"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(digits(OXFFILE::which_OTF(c.tag, c.cmper, c.inci, c.file, c.program)), c.expected)
            << c.tag << " inci " << c.inci;
}

// A field too short or too long would shift all that follow it in a file of the other byte order.
TEST(FieldFormats, CoverTheWholeRecord) {
    const auto length = [](const OXF_FMT_LIST& format) {
        constexpr int kSizes[] = {0, 1, 2, 2, 4, 4, 2, 10};
        int bytes = format.is_text() ? format.count : 0;
        for (int i = 0; i < format.count && !format.is_text(); ++i) bytes += kSizes[int(format.fields[i])];
        return bytes;
    };
    for (uint32_t version : {0x02000000u, 0x03600200u, 0x08000000u, 0x0D000003u})
        for (int16_t inci = 0; inci < 9; ++inci)
            for (int16_t tag = 1; tag < 300; ++tag) {
                ASSERT_EQ(length(OXFFILE::which_OTF(tag, 3, inci, version, version)), 12) << tag;
                ASSERT_EQ(length(OXFFILE::which_DTF(int16_t(1000 + tag), inci, true)), 10) << tag;
            }
}

TEST(FieldFormats, NumbersTurnAndCharactersStay) {
    char record[] = "12345678abcd";
    reverse_fields(OXFFILE::which_OTF(278, 1, 1, 0x0D000003, 0),
                   record);  // two longs, two pairs of characters
    EXPECT_STREQ(record, "43218765abcd");
}

}  // namespace
