#include "engine/files/conversion/texts/expression_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfExpressions = ConversionActs;

// What a definition of release 9 has behind its first six words: its places, in a new document's way.
#define PLACES " 3 0 0 1 0 0 2 0 3 0 0"
// A text begins with three short commands: a tag, and each hexadecimal digit plus one.
#define FONT_1_OF_12 "^\x85\x01\x01\x01\x02^\x86\x01\x01\x01\x0D^\x84\x01\x01\x01"

TEST_F(ConversionOfExpressions, OfTheirPlaces) {
    const ActCase cases[] = {
        {"staves and flags", ConvertMeasExprAssign_36,
         "other 177 1: 1 2 3 4 5 0x0103 1 2 3 4 5 0x9700 1 2 3 4 5 0x1605 1 2 3 4 5 0x2007",
         "other 177 1: 1 2 3 4 5 0x0400 1 2 3 4 5 0x8400 1 2 3 4 5 0x1005 1 2 3 4 5 0x2000"},
        {"damaged ones", CheckDynamicCorruption_TmxR7b4, "other 177 1: 0 0 0 0 0 0 1 2 3 0 1 0x4000",
         "other 177 1: 1 2 3 0 1 0x4000"},
        {"staff and flags have a word each", ConvertMeasExpressions_TmxR13a13,
         "other 177 3: 1 -2 3 4 5 0x8405 6 7 8 9 0 0x13FF",
         "other 177 3: 1 -2 3 4 5 0x8400 6 7 8 9 0x03FF 0x1000"},
        {"baselines", AddExpressionBaselines_TmxR9a3, "", "detail 1011 0 0: 144L\ndetail 1012 0 0: -144L"},
        {"baselines of systems", ConvertBaselines_TmxR12b15,
         "detail 1010 0 0: 1L\ndetail 1010 0 2: 2L\ndetail 1010 3 0: 3L\ndetail 1013 3 1: 4L\n"
         "detail 1016 3 1: 5L 1 0 0 6L 2",
         "detail 1010 0 0: 1L\ndetail 1010 0 2: 2L\ndetail 1091 3 0: 3L\ndetail 1013 3 1:\n"
         "detail 1094 3 1: 4L\ndetail 1016 3 1:\ndetail 1097 3 1: 5L 1 0 0 6L 2"},
    };
    expect(cases);
}

TEST_F(ConversionOfExpressions, OfTheirDefinitions) {
    const ActCase cases[] = {
        {"comments", ConvertTextExpressionComments_TmxR7a3,
         "other 241 1: 0x0C01 0 0 0 0 0x0200 \"a<b\"\nother 241 2: 0x0C01 0 0 0 0 0 \"a<b\"",
         "other 241 1: 0x0C01 0 0 0 0 0x0200 \"<a\\<b>\"\nother 241 2: 0x0C01 0 0 0 0 0 \"a<b\""},
        // Expressions have their texts in blocks from now on.
        {"texts", ConvertTextExpressions_TmxR9v10,
         "other 144 1: 0x1000 0 0 0 0 0 \"Times\"\nother 241 2: 0x0C01 2 96 1024 0 0x0401 \"Largo^\"",
         "other 144 1: 0x1000 0 0 0 0 0 \"Times\"\nother 241 2: 1 0 96 1024 0 0x0401" PLACES
         " 0 0 0 0 0 0 0\n"
         "text 2006 1: " FONT_1_OF_12 "\x03Largo^^\n"
         "other 183 1: 1 0 0 0 100 0 0 0x1A08 0 0 0 0 2006"},
        {"shapes", ConvertShapeExpressions_TmxR9a3, "other 235 2: 7 9 4 5 6 0x0801",
         "other 235 2: 7 0 4 5 6 0x0801" PLACES},
        {"text alignments", ConvertTextExpressionAlignment_TmxR9a2,
         "other 241 1: 1 0 0 0 0 0 9 9 9 9 9 9 9 9 9 9 7", "other 241 1: 1 0 0 0 0 0 3 0 0 1 0 0 2 0 3 0 7"},
        {"the entry's offset", ConvertExpressionAlignment_TmxR9b22,
         "other 241 1: 1 0 0 0 0 0 3 0 0 1 0 0 2 0 3 0 7\nother 235 1: 1 0 0 0 0 0 3 0 0 1 0 0 2 0 3 0 7",
         "other 241 1: 1 0 0 0 0 0" PLACES "\nother 235 1: 1 0 0 0 0 0" PLACES},
    };
    expect(cases);
}

// Centred on all heads is 4, on the main one 3.
TEST_F(ConversionOfExpressions, AreCentredByTheirDefinition) {
    const ActCase cases[] = {
        {"used in one way", ConvertNoteExprAssignments_TmxR9b11,
         "other 235 1: 1 0 0 0 0 0" PLACES
         "\ndetail 1059 0 1: 1 0 0 0 0x0800\ndetail 1059 0 2: 1 0 0 0 0x0801",
         "other 235 1: 1 0 0 0 0 0 3 0 0 4 0 0 2 0 3 0 0\ndetail 1059 0 1: 1\ndetail 1059 0 2: 1 0 0 0 1"},
        {"used in both ways", ConvertNoteExprAssignments_TmxR9b11,
         "other 235 1: 0 0 0 0 0 0 3 0 0 4 0 0 2 0 3 0 0\ndetail 1059 0 1: 1 0 0 0 0x0800\n"
         "detail 1059 0 2: 1\ndetail 1059 0 3: 1 0 0 0 0x8000",
         "other 235 1: 0 0 0 0 0 0 3 0 0 3 0 0 2 0 3 0 0\nother 235 2: 0 0 0 0 0 0 3 0 0 4 0 0 2 0 3 0 0\n"
         "detail 1059 0 1: 2\ndetail 1059 0 2: 1\ndetail 1059 0 3: 1 0 0 0 0x8000"},
        {"a text gets a description", ConvertNoteExprAssignments_TmxR9b11,
         "text 2006 1: !\nother 183 1: 1 0 0 0 100 0 0 8 0 0 0 0 2006\n"
         "other 241 1: 1 0 0 0 0 0 3 0 0 3 0 0 2 0 3 0 0\n"
         "detail 1059 0 1: 1 0 0 0 0x8800 1 0 0 0 0x8000",
         "text 2006 1: " FONT_1_OF_12 "\x01!\ntext 2006 2: " FONT_1_OF_12
         "\x01!\nother 183 1: 1 0 0 0 100 0 0 8 0 0 0 0 2006\n"
         "other 183 2: 2 0 0 0 100 0 0 8 0 0 0 0 2006\n"
         "other 241 1: 1 0 0 0 0 0 3 0 0 4 0 0 2 0 3 0 0 0 \"Centred on all noteheads\"\n"
         "other 241 2: 2 0 0 0 0 0 3 0 0 3 0 0 2 0 3 0 0 0 \"Centred on the main notehead\"\n"
         "detail 1059 0 1: 1 0 0 0 0x8000 2 0 0 0 0x8000"},
    };
    expect(cases);
}

TEST_F(ConversionOfExpressions, AndOfLyrics) {
    const ActCase cases[] = {
        {"no lyrics", ConvertLyricOptions_TmxR9a2, "option 48: 0 0 0 0 0 0\noption 49: 0 0 0 0 0 0",
         "option 48: 0 0 0 0 0 1\noption 49: 0 0 0 0 0 1"},
        {"word extensions", ConvertLyricOptions_TmxR9b6, "option 71: 1 0 5 0\noption 44: 0 0 0 0 0 6",
         "option 71: 1 0 38 1\noption 44: 0 0 0 0 0 6"},
    };
    expect(cases);
}

}  // namespace
