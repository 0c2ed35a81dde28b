#include "engine/files/conversion/options/page_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfPages = ConversionActs;

// A staff list whose top staff stands 80 below the system's top.
constexpr char kStavesAt80[] = "other 159 0: 1 0 0 0 -80L 0 0 0 0 0 0 2 0 0 0 -400L 0 0 0 0 0 0\n";

std::string with_staves(const char* records) { return std::string(kStavesAt80) + records; }

TEST_F(ConversionOfPages, GivesPagesAndSystemsTheirOwnValues) {
    const std::string format = with_staves(
        "option 15: 1 2 3 4 5 6\noption 16: -144 144 144 -144 0 -10\noption 17: -100 50 18 18 0 0\n"
        "option 27: 1 2 3 4 0 0\noption 30: -20 144 144 -144 0 0\noption 31: -60 7 0 -200 0 0");
    const std::string parts = with_staves(
        "option 91: 3168L 2448L 100 -144 144 144 -144 -144 144 144 -144 -80 5 -200 6 1 -10 -463 144 &\n"
        "2 0 72 1 0 -240 0 1 0 0 4 0 0 1 200 1 1 1 12 0 1 12 2 1");
    const std::string systems = with_staves(
        "other 159 3: 1 0 0 0 -40L 0 0 0 0 0 0\n"
        "other 223 1: -463 0 0 -200 1 1 4 0 0 0 9 0\nother 223 2: -80 0 0 -200 4 3 8 0 0 75 0 0\n"
        "other 223 3: -90 0 0 -200 8 0x4001 9 0 0 0 0 0 1536 0 0 0 0 0");
    const ActCase cases[] = {
        {"pages with and without a size of their own", ConvertPageSpec,
         "other 187 1: 3168L 2448L 1 0x0800\nother 262 1: -144 144 140 -100\nother 263 1: 85 0 0 0 0 0x4000\n"
         "other 187 2: 3168L 2448L 4 0x0200\nother 187 3: 3168L 2448L 7 0x0800",
         "other 187 1: 3168L 2448L 1 2 -144 144 140 -100 85 0\nother 187 2: 3168L 2448L 4 3 0 0 0 0 100 0\n"
         "other 187 3: 3168L 2448L 7 0 0 0 0 0 100 0"},
        {"the format of pages", ConvertPageFormatForScore_TmxR6, format.c_str(),
         "other 159 0: 1 0 0 0 -80L 0 0 0 0 0 0 2 0 0 0 -400L 0 0 0 0 0 0\n"
         "option 15: 1 2 3 4 -60 0\noption 16: -144 144 144 -144 0 -30\noption 17: -240 57 18 18 0 0\n"
         "option 27: 1 2 3 4 1 1\noption 30: -20 144 144 -144 0 0\noption 31: -80 7 0 -200 0 0"},
        {"the format of parts", ConvertPageFormatForParts_TmxR6, parts.c_str(),
         "other 159 0: 1 0 0 0 -80L 0 0 0 0 0 0 2 0 0 0 -400L 0 0 0 0 0 0\n"
         "option 91: 3168L 2448L 100 -144 144 144 -144 -144 144 144 -144 -80 5 -200 6 -80 1 1 1 -154 -623 "
         "149 0 &\n"
         "2 0 72 1 0 -240 0 1 0 0 4 0 0 1 200 1 1 1 12 0 1 12 2 1 1"},
        {"no parts", ConvertPageFormatForParts_TmxR6, "option 91:", "option 91:"},
        {"systems", ConvertPageLayout_TmxR6, systems.c_str(),
         "other 159 0: 1 0 0 0 0L 0 0 0 0 0 0 2 0 0 0 -320L 0 0 0 0 0 0\nother 159 3: 1 0 0 0 0L 0 0 0 0 0 "
         "0\n"
         "other 223 1: -543 0 0 -200 1 1 4 0 0 0 0 0\nother 223 2: -60 0 0 -200 4 3 8 0 0 75 -80 0\n"
         "other 223 3: -40 0 0 -200 8 0x4001 9 0 0 0 -90 0 1536 0 0 0 0 0"},
        {"spacing", ConvertLayoutOptions_TmxR10v4, "option 108: 1 2 3 4 5 6 7 8 9 10 11 12 13",
         "option 108: 1 2 3 4 5 6 7 8 9 10 11 12 13 84 12 0 2"},
        {"a flag of pages", ConvertPageSpec_TmxR12a38, "other 187 1: 3168L 2448L 1 3 -144 144 140 -100 85 0",
         "other 187 1: 3168L 2448L 1 2 -144 144 140 -100 85 0"},
        {"ossias of pages", ConvertPageOssiaAssign_TmxR12b11,
         "other 189 2: 5 40000L -70L 100 6 80L 40001L 90",
         "other 189 2: 5 32767 -70 100 0 0 6 80 32767 90 0 0"},
        {"what the views show", ConvertGlobals_TmxR12b24, "option 26: 0 1\noption 37: 0 0 0 0 3 0",
         "option 26: 0 1\noption 37: 0 0 0 0 3 0\noption 288: 0 0 65400 3 0 0"},
        {"a new document's views", ConvertGlobals_TmxR12b24, "", "option 288: 1 0 65400 0 0 0"},
        {"the score as a part", ConvertScorePartDefinition_TmxR12b46, "", "other 282 0: 1 0 1 1 0 0"},
    };
    expect(cases);
}

}  // namespace
