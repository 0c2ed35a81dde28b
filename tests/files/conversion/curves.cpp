#include "engine/files/conversion/options/curve_steps.h"

#include "engine/files/conversion/options/option_steps.h"
#include "engine/files/conversion/options/tie_options.h"
#include "engine/utility/scoped_value.h"
#include "files/conversion/old_records.h"

namespace {

using ConversionOfCurves = ConversionActs;

constexpr char kOldTieOptions[] =
    "option 36: 1 2 3 4 18 4\noption 31: 1 2 3 4 6 6\noption 29: 1 2 3 4 5 5\noption 49: 1 2 3 4 5 9\n"
    "option 64: 2 3 -2 3 30 28\noption 65: 10 -6 12 -7 9 9";
constexpr char kTakenTieOptions[] =
    "option 36: 1 2 3 4 0 0\noption 31: 1 2 3 4 0 6\noption 29: 1 2 3 4 5 0\noption 49: 1 2 3 4 5 0\n";

TEST_F(ConversionOfCurves, KeepsTheFormOfTies) {
    const std::string after =
        std::string(kTakenTieOptions) +
        "option 98: 7 6 0 0 12 12 12 12 0 12 0 0 0 0 2 1 1 0 0 8 0 1 1 1\n"
        "option 99: 2 9 -2 9 2 -9 -2 -9 8 6 -8 6 8 -6 -8 -6 2 6 -2 6 2 -6 -2 -6\n"
        "option 100: 48 512 14 28 512 15 -30 48 512 28 28 512 30 -30 48 512 28 28 512 30 -30 &\n"
        "0 512 28 7 512 30 7";
    const ActCase cases[] = {{"ties", ConvertTieOptions_TmxR38, kOldTieOptions, after.c_str()}};
    expect(cases);
}

TEST_F(ConversionOfCurves, CanMakeTiesFollowTheirLength) {
    const StValue follows(gTieConversionType, kTiesFollowLength);
    const std::string after =
        std::string(kTakenTieOptions) +
        "option 98: 5 5 0 0 12 12 12 12 0 10 0 0 0 0 2 1 1 0 0 8 1 1 1 1\n"
        "option 99: 4 6 -4 6 4 -6 -4 -6 8 6 -8 6 8 -6 -8 -6 4 6 -4 6 4 -6 -4 -6\n"
        "option 100: 48 512 9 28 512 9 -30 48 512 18 28 512 18 -30 48 512 18 28 512 18 -30 &\n"
        "0 512 18 7 512 18 7";
    const ActCase cases[] = {{"ties", ConvertTieOptions_TmxR38, kOldTieOptions, after.c_str()}};
    expect(cases);
}

std::string connections(int own, const char* standard = "") {
    std::string record = "option 40:";
    for (int i = 0; i < own; ++i) record += " 9 1 2";
    return record + standard;
}

TEST_F(ConversionOfCurves, AddsConnectionsOfSlurs) {
    const std::string of_22 = connections(22), of_25 = connections(25);
    const std::string more_than_22 = connections(22, " 5 24 -24 5 24 -24 6 24 24 1 0 8 1 0 8 3 0 -8 3 0 -8");
    const std::string more_than_25 = connections(25, " 1 0 8 1 0 8 3 0 -8 3 0 -8");
    const ActCase cases[] = {
        {"of release 3", KeepSlurConnectStyles_TmxR32, of_22.c_str(), more_than_22.c_str()},
        {"of release 8", ConvertSlurConnectStyles_TmxR8b2, of_25.c_str(), more_than_25.c_str()},
    };
    expect(cases);
}

TEST_F(ConversionOfCurves, ReachesTodaysRecords) {
    const ActCase cases[] = {
        {"changed ties", Convert380_TIEALTERS_TO_TIESPEC,
         "detail 1071 0 5: 3 10 20 7 0x800 4 1 2 0 0\ndetail 1090 0 5: 9 5 0 0 0 3 -4 0 0 0\n"
         "detail 1070 1 6: 2 0 1 0 0\ndetail 1089 0 7: 1 5 0 0 0",
         "detail 1071 0 5: 3 10 20 0 0x800 0 -4 -4 0 0 0 7 0 7 0 4 1 2 0 0 0 0 0 0 0 0 0 0 0 0\n"
         "detail 1070 1 6: 2 0 1 0 0 0 0 0 0 0 0 0 0 0 0"},
        {"thickness", ConvertSlurThickness_TmxR7a3, "option 73: 1 2 3 4 5 7",
         "option 73: 1 2 3 4 5 0\noption 64: 0 7 0 7 0 0"},
        {"options of slurs", ConvertSlurGlobals_TmxR7a7, "option 67: 1 2 3",
         "option 65: 0 1536 0 1536 8500 1\n"
         "option 67: 1 2 3 1 18 4500"},
        {"a document with slurs", CheckSlurs_TmxR7b3,
         "detail 1064 0 9: 4 0 0 0 0\noption 65: 0 1 0 1 8500 1\noption 67: 0 0 8 1 18 4500\n"
         "other 217 4: 0 0x8000 0x4000 &\n0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 "
         "0 0 0 0 0 0",
         "detail 1064 0 9: 4 0 0 0 0\noption 65: 0 1 0 1 8500 0\noption 67: 0 0 8 0 18 4500\n"
         "other 217 4: 0 0x8000 0x4000 &\n0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 "
         "0 0 0 0 0 0"},
        {"a document without", CheckSlurs_TmxR7b3, "option 65: 0 1 0 1 8500 0\noption 67: 0 0 8 0 18 4500",
         "option 65: 0 1 0 1 8500 1\noption 67: 0 0 8 1 18 4500"},
        {"more options", AddNewSlurVars_TmxR7b16, "option 67: 0 0 8 1 18 4500",
         "option 67: 0 0 8 1 18 4500 3 1 1 1500 0 0"},
        {"the same, of earlier documents", AddNewSlurVars_TmxR8v2, "option 67: 0 0 8 1 18 4500",
         "option 67: 0 0 8 1 18 4500 18 0 1 1500 0 0"},
        {"not twice", AddNewSlurVars_TmxR8v2, "option 67: 0 0 8 1 18 4500 3 1 1 1500",
         "option 67: 0 0 8 1 18 4500 3 1 1 1500"},
        {"connections of bends", ConvertBendCurveConnectStyles_TmxR9b6, "option 112: 1 2 3",
         "option 112: 9 8 0 0 0 40 0 0 40 0 0 4 0 0 40 0 0 40 9 36 40 9 36 40"},
        {"connections of word extensions", ConvertWordExtConnectStyle_TmxR9b22,
         "option 69: 1 1 1 2 2 2 3 3 3 4 4 4 5 5 5 6 6 6 7 7 7",
         "option 69: 1 1 1 2 2 2 3 3 3 4 4 4 5 5 5 6 6 6 7 7 7 16 0 0 17 0 0"},
    };
    expect(cases);
}

}  // namespace
