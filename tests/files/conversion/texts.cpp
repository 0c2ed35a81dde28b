#include "engine/files/conversion/texts/text_steps.h"

#include "engine/files/conversion/options/option_steps.h"
#include "engine/files/file_header.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/files/file_object.h"
#include "files/conversion/old_records.h"

namespace {

using ConversionOfTexts = ConversionActs;

// Of 24 points its letters reach 86 OVPU up, and lines 25 down; of 12 points 43 up, of 10 points 36.
#define SERIF "other 144 5: 0x1000 0 0 0 0 0 \"Liberation Serif\"\n"
#define BEGINS_24 "^font(Liberation Serif,4096)^size(24)^nfx(1)"

TEST_F(ConversionOfTexts, OfBlocksAndTitles) {
    const ActCase cases[] = {
        {"fields that had no meaning", ConvertTextBlocks,
         "other 236 1: 3 2 7 7 7 7\nother 194 2: 1 5 6 9 9 9\nother 187 1: 1 2 3 4 5 0x0F01\n"
         "other 239 2: 4 0 100 1 2 0x1E00",
         "other 236 1: 3 2 0 0 0 0\nother 194 2: 1 5 6 2 2 0\nother 187 1: 1 2 3 4 5 0x0A01\n"
         "other 239 2: 4 0 100 1 2 0x1E00"},
        {"shapes of a text are joined", ConvertTextBlocks,
         "other 239 1: 1 7 100 0 0 0x1E00\nother 248 7: 2 0 3\n"
         "other 214 1: 1 1\nother 215 1: 0x0202726DL 0L 0L\nother 213 1: 10L 20L 0L\n"
         "other 214 2: 2 2\nother 215 2: 0x0202726CL 0L 0L\nother 213 2: 30L 40L 0L",
         "other 239 1: 3 0 100 0 0 0x1E00\nother 248 7: 2 0 3\n"
         "other 214 1: 1 1\nother 215 1: 0x0202726DL 0L 0L\nother 213 1: 10L 20L 0L\n"
         "other 214 2: 2 2\nother 215 2: 0x0202726CL 0L 0L\nother 213 2: 30L 40L 0L\n"
         "other 214 3: 3 3\nother 215 3: 0x0202726DL 0x0202726CL 0L\nother 213 3: 10L 20L 30L 40L 0L 0L"},
        {"blocks and their layouts become one", ConvertTextBlocksAgain,
         "other 236 1: 3 2 70 80 0 1\nother 236 2: 4 0 0 0 0 0\nother 239 2: 5 0 -30 6 7 0x0202\n"
         "detail 1077 0 1: 1",
         "other 183 1: 3 70 80 5 -30 6 7 0x020A 0 0 0 0 2004\n"
         "other 183 2: 4 0 0 0 100 0 0 0x1E00 0 0 0 0 2004\nother 236 1:\nother 239 1:\ndetail 1077 0 1:"},
        {"a title with the page number, from the top", ConvertTitlesToTextBlocks,
         SERIF "other 253 2: 36 -20 0x1805 1 3 0x0082\nother 254 2: \"No #, ## ^x\"",
         SERIF "other 253 2:\nother 254 2:\ntext 2004 1: " BEGINS_24 "No ^page(3), ## ^^x\n"
               "other 236 1: 1 1 0 0 0 1\nother 239 1: 0 0 100 0 0 0x1E02\nother 194 2: 1 36 106 2 2 0x0028"},
        {"a date and a time", ConvertTitlesToTextBlocks,
         SERIF "option 19: 0 0 0 0 1 2\nother 253 1: 0 0 0x1805 1 0 0x0084\nother 254 1: \"#\"\n"
               "other 253 2: 0 0 0x1805 1 0 0x0088\nother 254 2: \"## #\"",
         SERIF "option 19: 0 0 0 0 1 2\nother 253 1:\nother 254 1:\ntext 2004 1: " BEGINS_24 "^date(2)\n"
               "text 2004 2: " BEGINS_24 "# ^time(1)\nother 236 1: 1 0 0 0 0 1\nother 236 2: 2 0 0 0 0 1\n"
               "other 194 1: 1 0 86 1 1 0\nother 194 2: 2 0 86 2 2 0"},
        {"on odd pages from the second on", ConvertTitlesToTextBlocks,
         SERIF "other 253 0: 0 30 0x1805 1 0 0x600C\nother 254 0: \"A # B\"",
         SERIF "other 253 0:\nother 254 0:\ntext 2004 1: " BEGINS_24 "A # B\nother 236 1: 1 0 0 0 0 1\n"
               "other 194 0: 1 0 5 2 0 0x0101"},
        {"each has a text of its own", ConvertDuplicateTextBlocks,
         "text 2004 1: A\nother 183 1: 1 0 0 0 100 0 0 0 0 0 0 0 2004\n"
         "other 183 2: 1 9 0 0 100 0 0 0 0 0 0 0 2004",
         "text 2004 1: A\ntext 2004 2: A\nother 183 1: 1 0 0 0 100 0 0 0 0 0 0 0 2004\n"
         "other 183 2: 2 9 0 0 100 0 0 0 0 0 0 0 2004"},
        {"pages and measures too", ConvertDuplicateTextBlocks,
         "text 2004 1: A\nother 183 1: 1 0 0 0 100 0 0 0 0 0 0 0 2004\nother 194 1: 1 0 0 0 0 0 0\n"
         "other 194 3: 1 0 0 0 0 0 0\ndetail 1056 1 4: 1",
         "text 2004 1: A\ntext 2004 2: A\ntext 2004 3: A\nother 183 1: 1 0 0 0 100 0 0 0 0 0 0 0 2004\n"
         "other 183 2: 2 0 0 0 100 0 0 0 0 0 0 0 2004\nother 183 3: 3 0 0 0 100 0 0 0 0 0 0 0 2004\n"
         "other 194 1: 1 0 0 0 0 0 0\nother 194 3: 2 0 0 0 0 0 0\ndetail 1056 1 4: 3"},
        {"kinds", ConvertNEWTEXTBLOCK_TmxR9v10, "other 183 1: 1 0 0 0 100 0 0 8",
         "other 183 1: 1 0 0 0 100 0 0 8 0 0 0 0 2004"},
        {"kinds of two letters", ConvertNEWTEXTBLOCK_R11a6,
         "other 183 1: 1 0 0 0 100 0 0 8 0 0 0 0 0x7870\nother 183 2: 1 0 0 0 100 0 0 8 0 0 0 0 2005",
         "other 183 1: 1 0 0 0 100 0 0 8 0 0 0 0 2006\nother 183 2: 1 0 0 0 100 0 0 8 0 0 0 0 2005"},
    };
    expect(cases);
}

TEST_F(ConversionOfTexts, OfStaffNames) {
    const ActCase cases[] = {
        {"a name with a place of its own, one without, and no name", ConvertStaffNames,
         SERIF "option 18: -72 -10 5 12 0 1\noption 80: -60 0 5 10 0 1\n"
               "other 231 1: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0\nother 257 1: \"Flute^\"\n"
               "other 181 1: -50 -12 9 9 9 4\n"
               "other 231 2: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0\nother 257 2: \"Oboe\"\n"
               "other 181 2: 7 7 9 9 9 0\nother 271 2: \"Ob.\"\n"
               "other 231 3: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0\nother 181 3: 1 2 3 4 5 6",
         SERIF "option 18: -72 33 0 0 0 1\noption 80: -60 36 0 0 0 1\n"
               "other 231 1: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 0\nother 257 1:\n"
               "other 181 1: -50 31 0 0 0 4\n"
               "other 231 2: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 2 3 0\nother 271 2:\n"
               "other 231 3: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0\nother 181 3: 1 2 3 4 5 6\n"
               "text 2004 1: ^font(Liberation Serif,4096)^size(12)^nfx(0)Flute^^\n"
               "text 2004 2: ^font(Liberation Serif,4096)^size(12)^nfx(0)Oboe\n"
               "text 2004 3: ^font(Liberation Serif,4096)^size(10)^nfx(0)Ob.\n"
               "other 236 1: 1 0 0 0 0 1\nother 236 2: 2 1 0 0 0 1\nother 236 3: 3 2 0 0 0 1\n"
               "other 239 1: 0 0 100 0 0 0x1E01\nother 239 2: 0 0 100 0 0 0x1E01"},
        {"places", ConvertNAMESPEC,
         "other 181 1: -50 31 0 0 0 4\nother 179 2: 1 2 0 0 0 7\noption 18: -72 33 0 0 0 1\noption 93:",
         "other 181 1: -50 31 0 0 0 0x60\nother 179 2: 1 2 0 0 0 0x73\noption 18: -72 33 0 0 0 0x29\n"
         "option 93: -72 0 0x29\noption 94: -72 0 0x29"},
        {"places of group names", ConvertNAMESPEC, "option 93: 1 2 3 4 0x0009",
         "option 93: 1 2 0x29\noption 94: 3 4 0x32"},
    };
    expect(cases);
}

TEST_F(ConversionOfTexts, OfWhatTheyAreMadeOf) {
    constexpr int16_t kMac = 1, kWindows = 2;
    // A new document has its texts in font 1, of 12 points.
    const ActCase cases[] = {
        {"a text says its font", ConvertTextBlockDefaultFonts,
         "other 144 1: 0x1000 0 0 0 0 0 \"Times\"\ntext 2004 1: ^size(9)A\ntext 2004 2: ^^A^size(9)\n"
         "text 2001 1: A",
         "other 144 1: 0x1000 0 0 0 0 0 \"Times\"\ntext 2004 1: ^size(9)^font(Times,4096)^nfx(0)A\n"
         "text 2004 2: ^font(Times,4096)^size(12)^nfx(0)^^A^size(9)\ntext 2001 1: A"},
        {"all of them", ConvertTextDefaultFonts,
         "other 144 1: 0x1000 0 0 0 0 0 \"Times\"\ntext 2001 1: ^font(Times)^efx(bold)A\ntext 2004 1: B",
         "other 144 1: 0x1000 0 0 0 0 0 \"Times\"\ntext 2001 1: ^font(Times)^efx(bold)^size(12)A\n"
         "text 2004 1: ^font(Times,4096)^size(12)^nfx(0)B"},
        // The short form: a tag, and each hexadecimal digit plus one.
        {"words become short", ConvertTextBlocks_R11v14,
         "other 144 1: 0x1000 0 0 0 0 0 \"Times\"\ntext 2004 1: ^font(Times)^size(18)^nfx(1)A \"B\"",
         "other 144 1: 0x1000 0 0 0 0 0 \"Times\"\n"
         "text 2004 1: ^\x85\x01\x01\x01\x02^\x86\x01\x01\x02\x03^\x84\x01\x01\x01\x02"
         "A \"B\""},
        {"signs of chords, of Windows",
         ConvertMarbethEncoding_TmxR7b3,
         "other 144 5: 0x1000 0 0 0 0 0 \"Marbeth\"\nother 125 3: 17 0 0 0x0C05 0 0 21 0 0 0x0C05 0 0\n"
         "other 125 4: 17 0 0 0x0C05 0 0\nother 125 11: 187 0 0 0x0C05 0 0 187 0 0 0x0C06 0 0",
         "other 144 5: 0x1000 0 0 0 0 0 \"Marbeth\"\nother 125 3: 252 0 0 0x0C05 0 0 21 0 0 0x0C05 0 0\n"
         "other 125 4: 17 0 0 0x0C05 0 0\nother 125 11: 186 0 0 0x0C05 0 0 187 0 0 0x0C06 0 0",
         {},
         kWindows},
        {"and of the Mac",
         ConvertMarbethEncoding_TmxR7b3,
         "other 144 5: 0x1000 0 0 0 0 0 \"Marbeth\"\nother 125 3: 17 0 0 0x0C05 0 0",
         "other 144 5: 0x1000 0 0 0 0 0 \"Marbeth\"\nother 125 3: 17 0 0 0x0C05 0 0",
         {},
         kMac},
        // The music of the measure begins at 36 and ends with it. Staff 1 has half its size there.
        {"texts in measures have a time", ConvertMeasText_TmxR6,
         "measure 1: 600 0 4 1024 0 0\nother 223 1: 0 0 0 0 1 0x0401 2 0 0 100 0 1536 0\ndetail 1040 1 1: "
         "50\n"
         "detail 1056 1 1: 1 36 10 0 0 1 600 -9\ndetail 1056 2 1: 1 36 10",
         "measure 1: 600 0 4 1024 0 0\nother 223 1: 0 0 0 0 1 0x0401 2 0 0 100 0 1536 0\ndetail 1040 1 1: "
         "50\n"
         "detail 1056 1 1: 1 0 20 0 0 1 4096 -18\ndetail 1056 2 1: 1 0 10"},
    };
    expect(cases);
}

TEST_F(ConversionOfTexts, OfTheFilesHeader) {
    const StUndoOff no_undo(UndoSettings::kSuspended);
    OrvenaFileHeader header;
    std::copy_n("Sonata^", 7, header.title);
    header.SetDescription("For two");
    ORVENAFILE file;
    Conversion conversion{.file = file, .header = &header};
    RunConversionAct(SetDefaultFonts, conversion);
    RunConversionAct(ConvertHeaderText_TmxR13v17, conversion);
    EXPECT_EQ(records_under({2007}),
              "text 2007 1: Sonata^^\ntext 2007 2: \ntext 2007 3: \ntext 2007 4: For two\n");
}

}  // namespace
