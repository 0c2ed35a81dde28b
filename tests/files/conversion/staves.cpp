#include "engine/files/conversion/staves/staff_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfStaves = ConversionActs;

TEST_F(ConversionOfStaves, OfGroupsAndSystems) {
    const ActCase cases[] = {
        {"barlines of groups", ModifyNEWGROUP,
         "detail 1057 0 1: 1 2 3 0 0 1 0 0 0 0x0F3B 9 4 0 0 7 0 0 0 0 0\n"
         "detail 1057 0 2: 1 2 3 0 0 1 0 0 0 0x0017 9 4 0 0 7 0 0 0 0 0",
         "detail 1057 0 1: 1 2 3 0 0 1 0 0 0 0x0F01 0x1130 4 0 0 7 0 0 0 0 0\n"
         "detail 1057 0 2: 1 2 3 0 0 1 0 0 0 0x0001 0x0010 4 0 0 7 0 0 0 0 0"},
        {"names of groups", ConvertNEWGROUP, "detail 1057 0 1: 1 2 3 0 0 1 0 0 0 1 0x113E 4 0 0 7 0 0 0 0 0",
         "detail 1057 0 1: 1 2 3 0 0 1 0 0 0 1 0x14DA 4 0 0 0x000A 0 0 0 0 0"},
        {"frozen systems", ConvertFROZENSTAVE, "other 250 3: 1 5 2 8 9 0x0400\nother 153 1: 1",
         "other 250 3:\nother 153 3: 1 5 0 200L 0x0400"},
        {"systems in one record", Convert380_SSPEC,
         "other 223 1: -10 20 30 -40 5 0x0401\nother 223 2: -10 20 30 -40 9 0x0881\n"
         "other 224 2: 80 0 0 0 0 0x2000\nother 153 2: 9 13 0 70000L 0x0400",
         "other 223 1: -10 20 30 -40 5 0x0401 0 0 0 100 0 1536 0 0\n"
         "other 223 2: -10 20 30 -40 9 0x0007 13 1 4464 80 0 1536 0 0\nother 224 2:\nother 153 2:"},
        {"the height of staves", ConvertSSPECStaffHeight_TmxR7b3,
         "other 223 1: 0 0 0 0 1 1 2 0 0 100 0 0 0 0", "other 223 1: 0 0 0 0 1 1 2 0 0 100 0 1536 0 0"},
        {"slots of staves", ConvertINSTUSED37toR4x, "other 184 0: 1 0 0 0 0 0 2 0 0 0 -320 0",
         "other 184 0:\nother 159 0: 1 0 0 0 0L 1 0L 32767 0x7FFFFFFFL 2 0 0 0 -320L 1 0L 32767 0x7FFFFFFFL"},
        {"slots in studio view", ConvertSeqInstUsed_R11b13,
         "other 159 65400: 1 0 0 0 7L 1 0L 1 0L 2 0 0 0 7L 1 0L 1 0L 3 0 0 0 7L 1 0L 1 0L",
         "other 159 65400: 1 0 0 0 0L 1 0L 1 0L 2 0 0 0 -316L 1 0L 1 0L 3 0 0 0 -736L 1 0L 1 0L"},
        {"places on single staves", ConvertSeparatesForTmxR12,
         "other 207 1: 1 2 3 4 5 6\nother 212 1: 1 2 3 4 5 6\nother 209 1: 1 2 3 4 5 6\n"
         "other 210 1: 1 2 3 4 5 6\nother 211 1: 1 2 3 4 5 6",
         "other 207 1: 1 2 3 4 5 0\nother 212 1: 1 2 3 4 5 0\nother 209 1: 1 0 3 4 5 6\n"
         "other 210 1: 1 0 3 4 5 6\nother 211 1: 1 0 3 4 5 6"},
    };
    expect(cases);
}

TEST_F(ConversionOfStaves, OfCells) {
    const ActCase cases[] = {
        {"layers", ConvertLayers_TmxR4b5,
         "detail 1044 1 1: 3 0 7 0 0\ndetail 1044 1 2: 0 0 8 5 0\ndetail 1076 5 0: 9 0 10",
         "detail 1044 1 1: 3 0 7 0 0 0\ndetail 1044 1 2: 0 0 8 9 0 10\ndetail 1076 5 0:"},
        {"the size of a clef", ConvertGFHOLD_TmxR9v14,
         "detail 1044 1 2: 3 0x0040 8 9 0 10\noption 27: 0 0 80",
         "detail 1044 1 2: 3 0x0040 80 8 9 0 10\noption 27: 0 0 80"},
        {"a frame that three cells share", FixMirrors_TmxR5,
         "detail 1044 1 1: 0 0x0040 1 0 0 0\ndetail 1044 1 2: 0 0 1 0 0 0\ndetail 1044 2 1: 0 0 2 1 0 0\n"
         "other 146 1: 1L 4L 0L\nother 146 2: 5L 6L 0L",
         "detail 1044 1 1: 0 0x0040 1 0 0 0\ndetail 1044 1 2: 0 0 3 0 0 0\ndetail 1044 2 1: 0 0x0040 2 4 0 "
         "0\n"
         "other 146 1: 1L 4L 0L\nother 146 2: 5L 6L 0L\nother 146 3: 1L 4L 0L\nother 146 4: 1L 4L 0L"},
        {"mirrors of mirrors", FixMirrors_TmxR5,
         "detail 1044 1 1: 0 0 1 0 0 0\ndetail 1044 1 2: 0 0 1 0 0 0\nother 146 1: 1L 4L 0L\n"
         "other 145 1: 7 0 0 0 0 0x4000",
         "detail 1044 1 1: 0 0x0040 1 0 0 0\ndetail 1044 1 2: 0 0x0040 2 0 0 0\nother 146 1: 1L 4L 0L\n"
         "other 146 2: 1L 4L 0L\nother 145 1: 7 0 0 0 0 0x4000\nother 145 2: 7 0 0 0 0 0x4000"},
    };
    expect(cases);
}

TEST_F(ConversionOfStaves, OfLayers) {
    const ActCase cases[] = {
        {"they play", ConvertLayerAttributes_TmxR7a6, "other 163 1: 1 0 0 0 0 0x4800",
         "other 163 0: 0 0 0 0 0 0x3000\nother 163 1: 1 0 0 0 0 0x7800\nother 163 2: 0 0 0 0 0 0x3000\n"
         "other 163 3: 0 0 0 0 0 0x3000"},
        {"an option that went", ConvertLayerAttributes_TmxR7b15,
         "other 163 0: 1 0 0 0 0 0x7800\nother 163 1: 1\nother 163 2: 1\nother 163 3: 1",
         "other 163 0: 1 0 0 0 0 0x3800\nother 163 1: 1\nother 163 2: 1\nother 163 3: 1"},
    };
    expect(cases);
}

// What follows the notation of a staff: until release 8, and since then.
#define OLD_STAFF " 0 0 0 0 0 5 0 0 0 0xFCFC 0xFCFC -4 0 0"
#define STAFF(tab_offset) OLD_STAFF " 0xFDFB 1536L " #tab_offset "L 0x241F 0 0L 0L 0L 0L 0L 0L "
// In a style: it sets the notation, goes along with copied music and stands in the menu. Then its name.
#define STYLE(notation, tab_offset) "0 0 " #notation STAFF(tab_offset) "0x20 0 0 0 0 6 "
#define ZEROS_7 "0 0 0 0 0 0 0 "
#define MARKED "0x3700"

TEST_F(ConversionOfStaves, OfTheNotation) {
    const ActCase cases[] = {
        // Two measures of slashes, and the second measure of a two-bar repeat
        {"staff styles take over from cells", ConvertAltNotation_TmxR5,
         "other 231 1: 0 0 9" OLD_STAFF "\ndetail 1044 1 1: 0 0x0401 1 0 0 0\n"
         "detail 1044 1 2: 0 0x0001 2 0 0 0\ndetail 1044 1 3: 0 0x0005 3 0 0 0",
         "other 231 1: 0 0 0x7700" OLD_STAFF "\ndetail 1044 1 1: 0 0x0400 1 0 0 0\n"
         "detail 1044 1 2: 0 0 2 0 0 0\ndetail 1044 1 3: 0 0 3 0 0 0\n"
         "other 233 1: 2 0 0 0 0 0 1 0L 2 0x7FFFFFFFL 5 0 0 0 0 0 3 0L 3 0x7FFFFFFFL\n"
         "other 232 1: " STYLE(
             0x7700,
             -1024) "\"Normal Notation\" " ZEROS_7 ZEROS_7 "0 " MARKED "\n"
                    "other 232 2: " STYLE(
                        0x7701,
                        -1024) "\"Slash Notation\" " ZEROS_7 ZEROS_7 "0 0 " MARKED "\n"
                               "other 232 3: " STYLE(
                                   0x7702,
                                   -1024) "\"Rhythmic Notation\" " ZEROS_7 ZEROS_7 MARKED "\n"
                                          "other 232 4: " STYLE(
                                              0x7003,
                                              -1024) "\"One-Bar Repeat\" " ZEROS_7 ZEROS_7 "0 0 " MARKED "\n"
                                                     "other 232 5: " STYLE(
                                                         0x7004, -1024) "\"Two-Bar Repeat\" " ZEROS_7 ZEROS_7
                                                                        "0 0 " MARKED},
        {"new switches", ConvertAlternateNotation_TmxR7a6,
         "other 231 1: 0 0 0x0701" OLD_STAFF "\nother 231 2: 0 0 0x4703" OLD_STAFF "\n"
         "other 232 1: 0 0 0x0701" OLD_STAFF " 0 0x20 0 0 0 0 6 \"Mine\""
         " 0 0 0 0 " ZEROS_7 ZEROS_7 "0 0 0 0",
         "other 231 1: 0 0 0x6701" OLD_STAFF "\nother 231 2: 0 0 0x2703" OLD_STAFF "\n"
         "other 232 1: " STYLE(0x6701, 0) "\"Mine\" " ZEROS_7 ZEROS_7 ZEROS_7 MARKED},
    };
    expect(cases);
}

#define REST_OF_STAFF "0 0 5 0 0 0 0xFCFC 0xFCFC -4 0 0 0xFDFB 1536L 0L 0x241F 0 0L 0L 0L 0L 0L 0L "
#define TWO_STAVES                                                         \
    "measure 1: 600 0 4 1024 0 0\nother 231 1: 0 0 0 0 0 0 " REST_OF_STAFF \
    "\nother 231 2: 0 0 0 0 0 0x0200 " REST_OF_STAFF                       \
    "\ndetail 1044 1 1: 0 0 75 1 0 0 0\ndetail 1044 2 1: 0 0 75 2 0 0 0\n" \
    "other 146 1: 1L 1L 0L\nother 146 2: 2L 2L 0L\n"                       \
    "entry 1: 0 0 4096 0 0xC0000000 0 | 16 0x80010000\nentry 2: 0 0 4096 0 0xC0000000 0 | 16 0x80010000\n"

TEST_F(ConversionOfStaves, OfTheirRecords) {
    const ActCase cases[] = {
        {"groups of strings", ConvertTabStaves_TmxR5,
         "other 231 1: 0 0 0 0 0 0x8240 0 0 1 0 0 0x0040 0 0 0 0 0 0\n"
         "other 231 2: 0 0 0 0 0 0x8240 0 0 1 0 0 0x0040 0 0 0 0 0 0\n"
         "other 231 3: 0 0 0 0 0 0x8240 0 0 1 0 0 0x0040 0 0 0 0 0 0\n"
         "other 231 4: 0 0 0 0 0 0x0000 0 0 5 0 0 0x0040 0 0 0 0 0 0\n"
         "other 159 0: 1 0 0 0 0L 1 0L 1 0L 2 0 0 0 0L 1 0L 1 0L 3 0 0 0 0L 1 0L 1 0L 4 0 0 0 0L 1 0L 1 0L\n"
         "detail 1057 0 1: 1 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0\n"
         "detail 1057 0 2: 3 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0",
         "other 231 1: 0 0 0 0 0 0x8240 0 0 1 0 0 0 0 0 0 0 0 0\n"
         "other 231 2: 0 0 0 0 0 0x8240 0 0 1 0 0 0 0 0 0 0 0 0\n"
         "other 231 3: 0 0 0 0 0 0x8240 0 0 1 0 0 0x0040 0 0 0 0 0 0\n"
         "other 231 4: 0 0 0 0 0 0x0000 0 0 5 0 0 0x0040 0 0 0 0 0 0\n"
         "other 159 0: 1 0 0 0 0L 1 0L 1 0L 2 0 0 0 0L 1 0L 1 0L 3 0 0 0 0L 1 0L 1 0L 4 0 0 0 0L 1 0L 1 0L\n"
         "detail 1057 0 1: 1 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0\n"
         "detail 1057 0 2: 3 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0"},
        {"lines, stems and more", ConvertStaffSpec_TmxR8v2,
         "other 231 1: 0 0 0x6700" OLD_STAFF "\n"
         "other 232 1: " STYLE(0x6701, 0) "\"Mine\" " ZEROS_7 ZEROS_7 ZEROS_7 MARKED,
         "other 231 1: 0 0 0x6700" STAFF(0) "\n"
                                            "other 232 1: " STYLE(0x6701,
                                                                  0) "\"Mine\" " ZEROS_7 ZEROS_7 ZEROS_7 "0"},
        // Each staff has a note whose head was changed to a number.
        {"fret numbers of tablature", ConvertTabNoteheads_TmxR8v2,
         TWO_STAVES "detail 1058 0 1: 1 100 0 48 3 5 12 0 0 0\ndetail 1058 0 2: 1 100 0 48 3 5 12 0 0 0",
         TWO_STAVES "detail 1058 0 1: 1 100 0 48 3 5 12 0 0 0\ndetail 1058 0 2: 1 100 0 0 2 5 12 0 0 0"},
        {"whether styles lie on them", Convert_STAFFSPEC_R11v11,
         "other 231 1: 0 0 0 0 0 0x0001 " REST_OF_STAFF "\nother 231 2: 0 0 0 0 0 0x1001 " REST_OF_STAFF "\n"
         "other 233 1: 1 0 0 0 0 0 1 0L 1 0L",
         "other 231 1: 0 0 0 0 0 0x1001 " REST_OF_STAFF "\nother 231 2: 0 0 0 0 0 0x0001 " REST_OF_STAFF "\n"
         "other 233 1: 1 0 0 0 0 0 1 0L 1 0L"},
        {"colours of notes", ConvertStaffSpecAndStyle_TmxR13v3,
         "other 231 1: 0 0 0 0 0 0x0005 " REST_OF_STAFF "\n"
         "other 232 1: 0 0 0 0 0 0x0004 " REST_OF_STAFF "0 6 0 0 0 6 \"Mine\" " ZEROS_7 ZEROS_7 ZEROS_7 "0",
         "other 231 1: 0 0 0 0 0 0x0001 " REST_OF_STAFF "\n"
         "other 232 1: 0 0 0 0 0 0 " REST_OF_STAFF "0 2 0 0 0 6 \"Mine\" " ZEROS_7 ZEROS_7 ZEROS_7 "0"},
        {"the tap-tempo staff, and a list for studio view", ConvertAddSeqINSTUSED_R11a6,
         "measure 1: 600 0 4 1024 0 0\nother 159 0: 1 0 0 0 0L 1 0L 32767 0x7FFFFFFFL\n"
         "detail 1044 1 1: 0 0 75 0 0 0 0",
         "measure 1: 600 0 4 1024 0 0\nother 159 0: 1 0 0 0 0L 1 0L 32767 0x7FFFFFFFL\n"
         "detail 1044 1 1: 0 0 75 0 0 0 0\ndetail 1044 32767 1: 0 0 75 1 0 0 0\n"
         "other 159 65400: 32767 0 0 0 0L 1 0L 32767 0x7FFFFFFFL "
         "1 0 0 0 -316L 1 0L 32767 0x7FFFFFFFL"},
    };
    expect(cases);
}

}  // namespace
