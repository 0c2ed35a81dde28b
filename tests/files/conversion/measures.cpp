#include "engine/files/conversion/staves/measure_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfMeasures = ConversionActs;

#define CLEF(middle_c, character, position) #middle_c " " #character " " #position " 0 0 0 0 0 0 "
#define CLEFS_1_TO_7  \
    CLEF(-4, 139, -4) \
    CLEF(-2, 139, -2) \
    CLEF(2, 130, -2) CLEF(-10, 131, -4) CLEF(-3, 132, -6) CLEF(9, 133, -2) CLEF(0, 130, -4)
#define CLEFS_9_TO_15 \
    CLEF(0, 139, 0)   \
    CLEF(-6, 139, -6) \
    CLEF(-8, 139, -8) CLEF(-10, 134, -4) CLEF(-17, 135, -6) CLEF(-5, 136, -2) CLEF(-10, 0, -4)

TEST_F(ConversionOfMeasures, OfClefs) {
    const ActCase cases[] = {
        {"shifts that count", Convert380_ClefChart, "option 42: -10 0 128 -6 2 1\noption 49: 0 0 130 -4 3 0",
         "option 42: -10 0 128 -6 2 0\noption 49: 0 0 130 -4 3 0"},
        {"shifts that don't", Convert380_ClefChart, "option 42: -10 0 128 -6 2 0\noption 49: 0 0 130 -4 3 7",
         "option 42: -10 0 128 -6 0 0\noption 49: 0 0 130 -4 0 7"},
        {"all in one list", ConvertClefs_TmxR6,
         "option 42: -10 0 200 -6 2 0\noption 109: -12 201 -8 -1 0 139 0 0 -6 139 -6 0 -8 139 -8 0 "
         "-10 134 -4 0 -17 135 -6 0 -5 136 -2 0 -10 0 -4 0\n"
         "detail 1032 1 3: 1\ndetail 1032 1 9: 1\ndetail 1033 2 15: 1",
         "option 42: -10 0 200 -6 2 0\noption 109: -10 200 -6 1536 0 0 0 0 0 " CLEFS_1_TO_7
         "-12 201 -8 -768 0 0 0 0 0 " CLEFS_9_TO_15 "\ndetail 1032 1 3: 1\ndetail 1033 2 15:"},
        {"clefs of tablature", ConvertClefs_TmxR8a6,
         "option 109: -10 200 -6 1536 7 0 0 0 1 " CLEFS_1_TO_7 CLEF(-12, 128, -8) CLEFS_9_TO_15,
         "option 109: -10 200 -6 1536 7 0 0 0 1 " CLEFS_1_TO_7 CLEF(-12, 128, -8)
             CLEFS_9_TO_15 CLEF(-10, 137, -4) CLEF(-10, 138, -4)},
        {"a list that two cells share", CheckClefCorruption_TmxR8b5,
         "detail 1044 1 1: 1 0x0400 75 0 0 0 0\ndetail 1044 1 2: 1 0x0400 75 0 0 0 0\n"
         "other 127 1: 0 0 0 0 0 0 3 2048 0 75 -45 0",
         "detail 1044 1 1: 1 0x0400 75 0 0 0 0\ndetail 1044 1 2: 2 0x0400 75 0 0 0 0\n"
         "other 127 1: 0 0 0 0 0 0 3 2048 0 75 -45 0\nother 127 2: 0 0 0 0 0 0 3 2048 0 75 -45 0"},
    };
    expect(cases);
}

TEST_F(ConversionOfMeasures, OfKeysAndMetres) {
    const ActCase cases[] = {
        {"the metre that is shown", ConvertMSPEC_TmxR5d5,
         "measure 1: 600 3 4 1024 0x0002 0x4010\nmeasure 2: 600 0 4 1024 0 0\nother 130 1: 9 9 3 512 0x00C3 "
         "9",
         "measure 1: 600 3 4 1024 0x0002 0x4010 3 512 0x03F7\nmeasure 2: 600 0 4 1024 0 0 0 0 0x00F0\n"
         "other 130 1:"},
        {"where word extensions end", ConvertMeasureAttributes_TmxR9v13,
         "measure 1: 600 0 4 1024 0 0x0010\nmeasure 2: 600 0 4 1024 0 0x0050\nmeasure 3: 600 0 4 1024 0 "
         "0x0014",
         "measure 1: 600 0 4 1024 0 0x0010\nmeasure 2: 600 0 4 1024 0x8000 0x0050\n"
         "measure 3: 600 0 4 1024 0x8000 0x0014"},
        {"rests got longer records", ConvertMultiMeasRest_TmxR6, "other 175 2: 400 5 -12 1 2 9",
         "other 175 2: 400 5 -12 1 2 9 48 0 0 0 0 0"},
        {"they aren't made by themselves", ConvertMMRefresh_TmxR12b65, "option 97: 1 2 3 0 1 6",
         "option 97: 1 2 3 0 0 6"},
        {"a new option", ConvertSimplifyKeyHoldOctave_TmxR7b16, "option 55: 1 2",
         "option 55: 1 2 0 0 0 0 0 0 0 0 0 0 1 0 24 -12"},
        {"that is there", ConvertSimplifyKeyHoldOctave_TmxR7b16, "option 55: 1 2 0 0 0 0 0 0 0 0 0 0 0 7",
         "option 55: 1 2 0 0 0 0 0 0 0 0 0 0 0 7"},
        {"signs in other octaves", Convert_KEYSATTRIB_R11v11,
         "other 162 513: 1 60 0 0 0 1\nother 162 514: 2 60 0 0 0 0\ndetail 1032 514 3: 1\ndetail 1033 514 0: "
         "1",
         "other 162 513: 1 60 0 0 0 0\nother 162 514: 2 60 0 0 0 1\ndetail 1032 514 3: 1\n"
         "detail 1033 514 0: 1"},
        {"keys without divisions", ConvertNonStandardKeySigs_TmxR12b46, "other 160 2: 0 0 5 6 7 8",
         "other 160 2: 12 7 5 6 7 8"},
        {"metres in parts", ConvertTimeSigGlobals_TmxR12b46,
         "option 32: 24 0 12 30 15 5 9 9 9 9 9 0 9 9\noption 81: 6 7\noption 33: 0 0 1 1 200 201",
         "option 32: 24 0 12 30 15 5 5 6 7 30 15 0 200 201\noption 81: 6 7\n"
         "option 33: 0 0 1 1 200 201"},
    };
    expect(cases);
}

// Font, first measure and the one behind the last, interval, first digit, digits, number, place ...
#define REGION(range, digits, number) "5 12 0 " range " 1 " digits " " number " 0 24"
#define NO_PREFIX_OR_SUFFIX " 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0"

TEST_F(ConversionOfMeasures, OfTheirNumbers) {
    const ActCase cases[] = {
        {"regions no longer overlap", ConvertMEASNUMB_36,
         "other 164 1: " REGION("5 20", "48 10", "1") NO_PREFIX_OR_SUFFIX
         " 1 2 3 4 5 6 0x0800 7 8\n"
         "other 164 2: " REGION("8 12", "65 26", "1") NO_PREFIX_OR_SUFFIX
         " 1 2 3 4 5 6 0x0800 7 8\n"
         "other 164 3: " REGION("1 30", "65 26", "0") NO_PREFIX_OR_SUFFIX " 1 2 3 4 5 6 0 7 8",
         "other 164 1: " REGION("5 20", "48 10", "0") NO_PREFIX_OR_SUFFIX
         " 1 2 3 4 5 6 0x0080 0 1 0 0 4\n"
         "other 164 2: " REGION("1 5", "65 26", "0") NO_PREFIX_OR_SUFFIX
         " 0 0 18 18 224 0x1001 0 0 2\n"
         "other 164 3: " REGION("20 30", "65 26", "19") NO_PREFIX_OR_SUFFIX " 0 0 18 18 224 0x1001 0 0 3"},
        {"an option that went", ConvertMEASNUMB_TmxR12b21,
         "other 164 1: " REGION("1 9", "48 10", "0") NO_PREFIX_OR_SUFFIX " 0 0 0 0 0 0 0x0090 0 1",
         "other 164 1: " REGION("1 9", "48 10", "0") NO_PREFIX_OR_SUFFIX " 0 0 0 0 0 0 0x0080 0 1"},
        // Number 4 was hidden on staff 2; number 5 has an enclosure, on both staves of the score; number 6
        // was forced, and never moved.
        {"single numbers", ConvertMeasNumbIndivPos_37a3,
         "other 164 1: " REGION("4 9", "48 10", "0") NO_PREFIX_OR_SUFFIX
         " 0 0 0 0 0 0 0x0080 0 6\n"
         "measure 1: 600 0 4 1024 0x0800 0\nmeasure 2: 600 0 4 1024 0 0\nmeasure 3: 600 0 4 1024 0 0\n"
         "measure 4: 600 0 4 1024 0x0200 0\nmeasure 5: 600 0 4 1024 0 0\n"
         "measure 6: 600 0 4 1024 0x0800 0\nother 260 4: 2 0 3 4 5\n"
         "other 260 1: 2 0 3 4 5\nother 178 5: 1 2 3 4 5 6\nother 184 0: 1 0 0 0 0 0 2 0 0 0 -320 0",
         "other 164 1: " REGION("4 9", "48 10", "0") NO_PREFIX_OR_SUFFIX
         " 0 0 0 0 0 0 0x0080 0 6\n"
         "measure 1: 600 0 4 1024 0 0\nmeasure 2: 600 0 4 1024 0 0\nmeasure 3: 600 0 4 1024 0 0\n"
         "measure 4: 600 0 4 1024 0x0400 0\nmeasure 5: 600 0 4 1024 0x0400 0\n"
         "measure 6: 600 0 4 1024 0x0400 0\nother 260 4:\nother 178 5:\n"
         "other 184 0: 1 0 0 0 0 0 2 0 0 0 -320 0\n"
         "detail 1055 2 4: 6 3 4 5 1 0 0 18 18 224 0\ndetail 1055 1 5: 6 0 0 0 4 1 2 3 4 5 6\n"
         "detail 1055 2 5: 6 0 0 0 4 1 2 3 4 5 6\ndetail 1055 1 6: 6 0 0 0 2 0 0 18 18 224 0"},
    };
    expect(cases);
}

// 0x1400 was "on a pass, so many measures on".
TEST_F(ConversionOfMeasures, OfRepeats) {
    const ActCase cases[] = {
        {"nothing in release 5", ConvertRepeats_TmxR5,
         "other 203 2: 0 2 1 0 0 0x1400 0 0 0 0 0 0\nother 204 1: 0 2 0 0 0 0x1400 0 0 0 0 0 0",
         "other 203 2: 0 2 1 0 0 0x1400 0 0 0 0 0 0\nother 204 1: 0 2 0 0 0 0x1400 0 0 0 0 0 0"},
        {"flags", ConvertRepeats_R10a9,
         "other 203 2: 0 2 1 0 0 0x1400 0 0 0 0 0 0\nother 204 1: 0 2 0 0 0 0x1400 0 0 0 0 0 0",
         "other 203 2: 0 2 1 0 0 0x0420 0 0 0 0 0 0\nother 204 1: 0 2 0 0 0 0x0420 0 0 0 0 0 0"},
        {"lists of staves", ConvertRepeats_R10a10,
         "other 203 2: 0 2 1 0 0 0x0420 7 0 0 0 0 0\nother 204 1: 7 2 0 0 0 0x0420 0 0 0 0 0 0\n"
         "other 243 3: 1 2 3 4 5 0x1400",
         "other 203 2: 0 2 1 0 0 0x0420 0 0 0 0 0 0\nother 204 1: 0 2 0 0 0 0x0420 0 0 0 0 0 0\n"
         "other 243 3: 1 2 3 4 5 0x0420 0 0 0 0 0 0"},
        {"text repeats", ConvertTextRepeats_TmxR10v3, "other 244 1: 5 12 0 0x0800 5 6",
         "other 244 1: 5 12 0 0x080C 5 6"},
    };
    expect(cases);
}

}  // namespace
