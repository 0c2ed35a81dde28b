#include "engine/files/conversion/options/option_steps.h"

#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "files/conversion/old_records.h"

namespace {

using ConversionOfOptions = ConversionActs;
constexpr int16_t kWindows = 2;

TEST_F(ConversionOfOptions, OfReleaseTwo) {
    const ActCase cases[] = {
        {"records that came to an end", ConvertOptions_TmxR30,
         "option 59: 1\noption 60: 1\noption 61: 1\noption 62: 1\noption 63: 1\noption 66: 1\noption 67: 1\n"
         "option 68: 1\noption 69: 1\noption 71: 1",
         ""},
        {"the short names' place is that of the names", ConvertOptions_TmxR30, "option 18: 3 -60 -20 4 11 2",
         "option 18: 3 -60 -20 4 11 2\noption 80: -60 -20 4 11 2 0"},
        {"new meanings of single words", ConvertOptions_TmxR30,
         "option 23: 1 2 3 4 5 6\noption 26: 1 2 3 4 5 6\noption 27: 1 2 3 4 5 6\noption 35: 1 2 3 4 5 6\n"
         "option 37: 1 2 3 4 5 6\noption 51: 1 2 3 4 5 6\noption 55: 1 2 3 4 5 6\noption 48: 1 2 3 4 5 6\n"
         "option 58: 1 2 3 0 5 6",
         "option 23: 1 2 3 4 0 6\noption 26: 1 2 3 4 5 0\noption 27: 1 1024 3 4 5 6\noption 35: 0 2 3 4 5 6\n"
         "option 37: 1 2 0 0 5 0\noption 51: 1 2 3 4 5 0\noption 55: 1 2 3 4 5 1\noption 48: 1 2 3 4 5 0\n"
         "option 58: 1 2 3 7 5 2"},
        {"announcements that were hidden", ConvertOptions_TmxR30, "option 58: 1 2 3 1 5 6",
         "option 58: 1 2 3 0 5 2"},
        {"lines", ConvertOptions_TmxR30, "option 72: 9 9 9 9 9 9",
         "option 72: 0 18 0 18 224 224\noption 73: 224 6 6 0 0 0"},
        // 10,000 is 0 and 10,000; 30,000 is 0 and 30,000; 40,000 is 0 and 40,000
        {"thick beams", ConvertOptions_TmxR30, "option 34: 1 2 3 10 5 6\noption 76: 1 2 3 4 0 30000",
         "option 34: 1 2 3 0 5 6\noption 76: 1 2 3 4 0 640"},
        {"ordinary beams", ConvertOptions_TmxR30, "option 34: 1 2 3 12 5 6\noption 76: 1 2 3 4 0 30000",
         "option 34: 1 2 3 0 5 6\noption 76: 1 2 3 4 0 768"},
        {"stems and braces", ConvertOptions_TmxR30,
         "option 78: 0 10000 0 5 0 20000\noption 79: 0 10000 0 10000 -1 -10000",
         "option 78: 0 256 1 54464 0 512\noption 79: 0 256 0 40000 -1 25536"},

        {"the block falls apart", ConvertOptionBlock_TmxR30,
         "option 193: 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18",
         "option 193:\nother 141 1: 1 2 3 4 5 6 7 8\nother 141 2: 13 14 15 16 17 18 0 0 0 0 0 0 0\nother 141 "
         "10: 0\n"
         "other 141 11: 36 0 0 1 118 0\nother 141 12: 0 18 0 18 0 0",
         of_file(0x030001FF)},
        {"the block that was left", ConvertOptionBlock_TmxR30,
         "option 193: 1 2 3 4 5 6\nother 141 11: 40 1 2 0 224 1\nother 141 12: 0 20 0 24 9 9",
         "option 193:\nother 141 11: 40 1 2 0 224 1\nother 141 12: 0 20 0 24 9 9", of_file(0x03000200)},
        {"formats of keys", ConvertKeyFormats_TmxR30,
         "other 160 1: 1 2 3 4 5 6 7 8 9 10 11 12\nother 160 2: 1 2 3 4 5 6 7 8 9 10 11 12\n"
         "other 154 1: 1 0 0 0 0 0 2 0 0 0 0 0 3\nother 155 1: 1",
         "other 160 1: 1 2 0 0 0 0\nother 160 2: 1 2 0 0 0 0 7 8 0 0 0 0\nother 154 1: 1 0 0 0 0 0 2\n"
         "other 155 1: 1"},
    };
    expect(cases);
}

TEST_F(ConversionOfOptions, OfReleaseThree) {
    const ActCase cases[] = {
        {"grace notes in tablature", ConvertTabGraceSize_TmxR30, "option 28: 1 2 3 4 5 6",
         "option 28: 1 2 85 0 5 6"},
        {"symbols of slashes", ConvertSlashes_TmxR30, "option 36: 1 2\noption 56: 0 2 3 4 5 6",
         "option 36: 0 2\noption 56: 213 243 124 124 5 6"},
        {"hyphens", ConvertHyphenSeparation_TmxR30, "option 29: 9 9 3", "option 29: 0 144 3"},
        {"slurs", ConvertOptions_TmxR32,
         "option 65: 0 -7\noption 73: 224 6 6 0 12 0\noption 67: 9 9 9 9\nother 141 11: 36 1 2 1 224",
         "option 65: 0 -7\noption 73: 224 6 6 8 12 7\noption 67: 0 0 8\nother 141 11: 36 0 0 1 224\noption "
         "59: 0"},
        {"beams in twelfths", ConvertBeamOptions_TmxR33, "option 34: 1 18 0 20 7 5\noption 35: 0 8 36 6 0 4",
         "option 34: 12 18 0 20 84 60\noption 35: 0 8 432 6 0 4"},
        {"left barlines", SplitLeftBarlines_TmxR33, "option 50: 0 0 0 1 1 0", "option 50: 0 0 1 1 1 0"},
        {"margins of right pages", ConvertOptions_TmxR35d9,
         "option 30: -144 100 140 -100 5 6\noption 26: 1 2 3 4 5 6\noption 51: 0 0 0 12 0 0",
         "option 30: -144 100 140 -100 5 6\noption 26: 1 2 3 4 5 195\noption 51: 0 0 0 12 12 0\n"
         "option 16: -144 100 140 -100 0 0\noption 17: 0 0 18 18 0 0\noption 41: 0 0 0 224 128 24"},
        {"measure rests", ConvertMeasureRestDefault_TmxR35, "option 39: 400 0 0 0 -20 3",
         "option 39: 400 0 -20 3 2 9 48 0 0 0 0 0"},
        {"clefs, margins", ConvertOptions_TmxR35b2,
         "option 42: 1 2 3\noption 49: 1 2 3\nother 141 10: 64 0 3 0 0 0",
         "option 42: 1 0 3\noption 49: 1 0 3\nother 141 10: 64 0 -32763 0 0 0"},
        {"all pages", ConvertOptions_TmxR35b2, "other 141 10: 64 0 2 0 0 0", "other 141 10: 64 0 5 0 0 0"},
        {"slashes from the middle", ConvertSlashLifts_TmxR38b5,
         "option 36: 1 0 0 0 5 6\noption 57: 1 2 3 24 12 0",
         "option 36: 1 -24 -24 -24 5 6\noption 57: 1 2 3 0 -12 -24"},
        {"keys of tools", ConvertMetatoolKeys_TmxR38, "other 141 9: 0x0201 0xFF04 0 0x0900",
         "other 141 9: 1L 2L 4L 255L 0L 0L 0L 9L"},
    };
    expect(cases);
}

TEST_F(ConversionOfOptions, OfFlags) {
    const ActCase cases[] = {
        {"as they mostly were", ConvertFlagAdjustmentGlobals,
         "option 24: 1 2 3 4 5 6\noption 50: 1 2 3 4 5 6",
         "option 24: 1 2 3 0 0 0\noption 50: 1 2 3 4 5 0\noption 87: 0\noption 88: 1536 -1536 1536 -1536 "
         "1536 -1536\n"
         "option 89: 115 83 0 0 1536 -1536\noption 90: 24"},
        {"far from their stems", ConvertFlagAdjustmentGlobals,
         "option 24: 1 2 3 4 0 0\noption 50: 1 2 3 4 5 0",
         "option 24: 1 2 3 0 0 0\noption 50: 1 2 3 4 5 0\noption 87: 1696 0 1696 0 1696 0\n"
         "option 88: 5376 -5376 1536 -1536 5376 -5655\noption 89: 115 83 0 0 1536 -1536\noption 90: 24"},
        {"of a font that has all of them", ConvertFlagAdjustmentGlobals,
         "option 38: 5 24 0\nother 144 5: 0x1000 0 0 0 0 0 \"Sonata\"",
         "option 38: 5 24 0\nother 144 5: 0x1000 0 0 0 0 0 \"Sonata\"\noption 87: 0\n"
         "option 88: 1536 -1536 1536 -1536 1536 -1536\noption 89: 0\noption 90: 19 5"},
    };
    expect(cases);
}

TEST_F(ConversionOfOptions, OfReleaseFourAndLater) {
    const ActCase cases[] = {
        {"syllables", ConvertSyllablePositions_TmxR4, "option 101: 9", "option 101: 1 1 1 2 2 0 2 2 0 2 2 0"},
        {"rests under beams", ConvertOptions_TmxR4b10, "option 36: 1 2 3 4 5 0\noption 37: 1 2 3 4 5 6",
         "option 36: 1 2 3 4 5 1\noption 37: 1 2 3 4 5 0"},
        {"all beam switches", ConvertBeamSettings_TmxR5,
         "option 23: 1 2 3 4 5 1\noption 30: 1 2 3 4 1 6\noption 36: 1 2 3 4 5 1\noption 55: 1 1 3 4 5 6",
         "option 23: 1 2 3 4 5 0\noption 30: 1 2 3 4 0 6\noption 36: 0 2 3 4 5 0\noption 55: 1 0x1EF 3 4 5 "
         "6"},
        {"no beam switch", ConvertBeamSettings_TmxR5, "option 55: 1 0 3 4 5 6", "option 55: 1 0xA0 3 4 5 6"},
        {"flags of the document", ConvertStaffOptions_TmxR5,
         "other 128 1: 1 2 3 4 5 0x3081\noption 15: 1 2 3", "option 15: 1 0x81 3"},
        {"dots of repeats", ConvertStaffOptions_TmxR5,
         "other 231 1: 0 0 0 0 0 0x0041 7 8\nother 231 2: 0 0 0 0 0 0x8001 7 8",
         "other 231 1: 0 0 0 0 0 0x8041 7 8\nother 231 2: 0 0 0 0 0 0x0001 7 8"},

        {"left barlines", ConvertLeftBarlines_TmxR5, "option 50: 9 9 9 9 9 9", "option 50: 9 0 9 9 9 9"},
        {"shape notes", ConvertShapeNoteOption_TmxR5, "option 15: 1 0x1080 0 0 5 6",
         "option 15: 1 1 0 0 5 6"},
        {"no shape notes", ConvertShapeNoteOption_TmxR5, "option 15: 1 0x107F 0 0 5 6",
         "option 15: 1 0 0 0 5 6"},
        {"ledger lines", ConvertRestLedgerLines_TmxR6, "option 15: 1 1 0 0 5 6", "option 15: 1 1 3 3 5 6"},
        {"brackets", ConvertBracketPosition_TmxR9, "option 28: 1 2 3 0 5 6", "option 28: 1 2 3 -12 5 6"},
        {"a missing record stays so", ConvertBracketPosition_TmxR9, "option 28:", "option 28:"},
        {"endings", ConvertEndingPeriods_TmxR10, "option 83: 224 7", "option 83: 224 0"},
        {"passes, tuplets", ConvertOptions_TmxR10v4, "option 34: 1 2 3 0 5 6\noption 37: 1 2 3 4 5 6",
         "option 34: 1 2 3 20 5 6\noption 37: 1 2 3 4 5 100"},
        {"played region", ConvertPlayedRegion_TmxR11b13, "option 51: 2 0 8",
         "option 51: 2 0 9\noption 61: 0"},
        {"to the end", ConvertPlayedRegion_TmxR11b13, "option 51: 2 0 32767\noption 61: 1 1",
         "option 51: 2 0 32767\noption 61: 0"},
        {"of Windows",
         ConvertPlayedRegion_TmxR11b13,
         "option 51: 2 0 8",
         "option 51: 2 0 8\noption 61: 0",
         {},
         kWindows},
        {"passes", ConvertPlayedPasses_TmxR12b68, "option 61: 0 0 0 0 0 3\noption 107: 0 0 0 0 0 0",
         "option 61: 0 0 0 0 1 3\noption 107: 0 0 0 0 0 1"},
    };
    expect(cases);
}

TEST_F(ConversionOfOptions, OfFonts) {
    const ActCase cases[] = {
        {"names and what is known of them", MakeFontTable_TmxR32,
         "other 144 0: \"Borvane\"\nother 143 0: 0x0FFF\nother 144 3: \"Times\"\nother 144 4: 0",
         "other 144 0: 0x0FFF 0 0 0 0 0 \"Borvane\"\nother 144 3: 0x1000 0 0 0 0 0 \"Times\"\nother 143 0:"},
        {"from the records of other options", ConvertFontOptions_TmxR30,
         "option 16: 1 20 3 4 21 6\noption 17: 2 22 0 3 23 0\noption 18: 5 -60 -20 6 11 2\noption 19: 6 24 0 "
         "7 8 9\n"
         "option 23: 1 2 3 4 77 6\noption 39: 9 7 25 0 8 9\noption 40: 8 26 0 9 27 1\noption 41: 10 28 0 11 "
         "29 0\n"
         "option 50: 12 30 0 4 5 6\noption 51: 13 31 0 4 5 6\noption 53: 1 2 3 4 0 2",
         "option 16:\noption 17:\noption 18: -60 -20 6 11 2 77\noption 19: 0 0 0 7 8 9\noption 23: 1 2 3 4 0 "
         "6\n"
         "option 39: 9 0 0 0 8 9\noption 40:\noption 41:\noption 50: 0 0 0 4 5 6\noption 51: 0 0 0 4 5 6\n"
         "option 53: 1 2 3 4 0 0\n"
         "option 38: 1 20 3 3 23 0 5 20 2 2 22 0 4 21 6 13 31 0 6 24 0 12 30 0 8 26 0 9 27 1 10 28 0 11 29 0 "
         "7 25 0 "
         "9 10 0 9 18 0 9 12 0 9 12 2 1 36 0 0 24 0 0 24 0 0 24 0 0 24 0 0 24 0 0 24 0 0 24 0 0 24 0 0 24 0 "
         "0 24 0 "
         "1 11 0 0 24 0 1 10 0 1 12 0 1 12 0 1 12 0 0 24 0 0 24 0 0 24 0 0 24 0 0 24 0 1 12 0 1 12 0 1 12 0 "
         "1 12 0 "
         "0 24 0 0 24 0"},
    };
    expect(cases);
}

TEST_F(ConversionOfOptions, AddsFontsToTheTable) {
    load_records("option 38: 7 20 1\noption 20: 0 1 2 3 4 110\noption 21: 98 35 220 186 5 6");
    run(AddFonts_TmxR35b6);
    EXPECT_EQ(OrvenaFonts[kFontRests], (ORVENAFONT{7, 20, 1}));
    EXPECT_EQ(records_under({60}), lines_under({60}, "option 60: 110 98 35 186 220 0"));

    run(AddChordFont_TmxR32);
    run(AddFont_TmxR35b3);
    OrvenaFonts = {};
    run(LoadFontTable);
    EXPECT_EQ(GetOrvenaFontName(OrvenaFonts[kFontFretboards].id), "Quillet Fretboards");
    EXPECT_EQ(OrvenaFonts[kFontFretboards].size, 36);
    EXPECT_EQ(OrvenaFonts[kFontMeasureNumbers].size, 10);
    EXPECT_EQ(OrvenaFonts[kFontNoteheads], (ORVENAFONT{7, 20, 1}));
}

TEST_F(ConversionOfOptions, ScalesAFontThatWasTooSmall) {
    load_records("option 38: 0 71 0\nother 144 0: 0x0FFF 0 0 0 0 0 \"Borvane\"\noption 55: 1 2 3 4 5 6");
    run(CheckBorvane71_Tmx30a1);
    run(LoadFontTable);
    EXPECT_EQ(OrvenaFonts[kFontMusic].size, 24);
    EXPECT_EQ(records_under({87}), lines_under({87}, "option 87: 0"));
}

// Up-stems stand where they stood: they counted from the right of a filled head, and now from their own.
TEST_F(ConversionOfOptions, KeepsStemsAtTheirHeads) {
    SetupTamsorFonts();
    load_records("option 54: 0 207 12 -12 0 1 0 87 12 -12 0 1");
    run(ConvertStemConnections_TmxR35);
    STEMCONNECT first, second;
    LoadOther(54, kOptionsCmper, 0, &first);
    LoadOther(54, kOptionsCmper, 1, &second);
    EXPECT_EQ(first.upStemVert, 768);
    EXPECT_EQ(first.downStemVert, -768);
    EXPECT_EQ(first.downStemHorz, 64);
    EXPECT_EQ(first.upStemHorz, 0);
    EXPECT_LT(second.upStemHorz, -256);  // a double whole note is wider
}

}  // namespace
