#include "engine/files/conversion/early/staff_list_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfStaffLists = ConversionActs;

TEST_F(ConversionOfStaffLists, ReachesReleaseFour) {
    const ActCase cases[] = {
        {"two slots a record, to the first one without a staff", ConvertINSTUSED,
         "other 184 0: 1 5 0 2 5 -240 3 0 -480 0 0 0 4 0 -700 5 0 -800",
         "other 184 0: 1 5 0 0 0 0 2 5 0 0 -240 0 3 0 0 0 -480 0"},
        {"names of lists", ConvertStaffLists, "other 228 3: 1\nother 226 5: 2\nother 225 5: \"Mine\"",
         "other 228 3: 1\nother 226 5: 2\nother 225 5: \"Mine\"\nother 225 3: \"Staff List 3\""},
        {"groups, and brackets of shapes and ossias", ConvertGroupSpec,
         "other 251 1: 9\ndetail 1057 0 9: 9\nother 252 7: 2 -12 3 4 0 0 3 -24 0 0 0 0\n"
         "other 184 0: 1 7 0 0 0 0 2 7 0 0 -240 0 3 8 0 0 -480 0 4 0 0 0 -720 0\n"
         "other 235 4: 7 0 1 2 3 0x0201\nother 235 5: 9 0 1 2 3 0x0201\nother 119 2: 1 2 3 4 7 6",
         "other 184 0: 1 0 0 0 0 0 2 0 0 0 -240 0 3 0 0 0 -480 0 4 0 0 0 -720 0\n"
         "detail 1057 0 1: 1 2 0 0 0 2 -12 3 4 19 0 0 0 0 0 0 0 0 0 0\n"
         "detail 1057 0 2: 1 2 0 0 0 3 -24 0 0 19 0 0 0 0 0 0 0 0 0 0\n"
         "detail 1057 0 3: 3 3 0 0 0 0 0 0 0 19 0 0 0 0 0 0 0 0 0 0\n"
         "detail 1029 1 0: 2 -12 3 4 0 3 -24 0 0 0\ndetail 1029 2 0: 2 -12 3 4 0 3 -24 0 0 0\n"
         "other 235 4: 1 0 1 2 3 0x0201\nother 235 5: 0 0 1 2 3 0x0001\nother 119 2: 1 2 3 4 2 6"},
        {"staves that the score lacks", FixIULists_350d6,
         "other 184 0: 1 0 0 0 0 0 2 0 0 0 -320 0\nother 184 3: 1 0 0 0 0 0 9 0 0 0 -5 0 5 0 0 0 -6 0 6 0 0 "
         "0 -7 0\n"
         "other 231 1: 1\nother 231 2: 1\nother 231 5: 1 0 0 0 0 8\nother 231 6: 1\nother 231 7: 1\n"
         "other 120 4: 100 0 0 9 1 0\nother 120 5: 100 0 0 7 1 0\n"
         "other 189 2: 4 0 0 0 0 0\nother 187 2: 1 2 3 4 5 0x0A00\nother 189 3: 4 0 0 0 0 0 5 0 0 0 0 0\n"
         "other 187 3: 1 2 3 4 5 0x0A00\n"
         "detail 1052 1 1: 4 0 0 0 0\nmeasure 1: 600 0 4 1024 0 0x0210\n"
         "detail 1052 1 2: 4 0 0 0 0\ndetail 1052 2 2: 5 0 0 0 0\nmeasure 2: 600 0 4 1024 0 0x0210",
         "other 184 0: 1 0 0 0 0 0 2 0 0 0 -320 0 5 0 0 0 -640 0 6 0 0 0 -960 0 7 0 0 0 -1280 0\n"
         "other 184 3: 1 0 0 0 0 0 5 0 0 0 -6 0 6 0 0 0 -7 0\n"
         "other 231 1: 1\nother 231 2: 1\nother 231 5: 1 0 0 0 0 12\nother 231 6: 1 0 0 0 0 4\n"
         "other 231 7: 1 0 0 0 0 4\nother 120 4: 100 0 0 9 1 0\nother 120 5: 100 0 0 7 1 0\n"
         "other 187 2: 1 2 3 4 5 0x0800\nother 189 3: 5 0 0 0 0 0\nother 187 3: 1 2 3 4 5 0x0A00\n"
         "measure 1: 600 0 4 1024 0 0x0010\ndetail 1052 2 2: 5 0 0 0 0\nmeasure 2: 600 0 4 1024 0 0x0210"},
        {"attributes of staves", ConvertIspecAndInstatts,
         "other 231 1: 0x0300 0 0 0 0x9041 0x0101\nother 256 1: 7 4 5 6 0x0060 9\noption 42: -10 6\noption "
         "45: 2 -1\n"
         "other 231 2: 0 0 0 0 0 0\nother 256 2: 0 -3 0 0 0x0040 0\nother 231 3: 7 0 0 0 0 0\n"
         "other 256 3: 0 1 0 0 0x0040 0",
         "option 42: -10 6\noption 45: 2 -1\n"
         "other 231 1: 0 7 0x6700 5 6 0x0020 0x0300 0 4 0 0x8041 0x0101 0x0101 0x0101 1 0 0 0xFDFB\n"
         "other 231 2: 0 0 0x6700 0 0 0 0 1 4 48 0 0 0xFCFC 0xFCFC -4 0 0 0xFDFB\n"
         "other 231 3: -48 0 0x6700 0 0 0 7 1 4 48 0 0 0xFCFC 0xFCFC -4 0 0 0xFDFB"},
    };
    expect(cases);
}

}  // namespace
