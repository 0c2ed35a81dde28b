#include "engine/files/conversion/options/option_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfOptions = ConversionActs;
constexpr int16_t kWindows = 2;

TEST_F(ConversionOfOptions, ReachesTodaysPlacesFromReleaseFiveOn) {
    const ActCase cases[] = {
        {"left barlines", ConvertLeftBarlines_TmxR5, "option 50: 9 9 9 9 9 9", "option 50: 9 0 9 9 9 9"},
        {"shape notes", ConvertShapeNoteOption_TmxR5, "option 15: 1 0x1080 0 0 5 6",
         "option 15: 1 1 0 0 5 6"},
        {"no shape notes", ConvertShapeNoteOption_TmxR5, "option 15: 1 0x107F 0 0 5 6",
         "option 15: 1 0 0 0 5 6"},
        {"ledger lines", ConvertRestLedgerLines_TmxR6, "option 15: 1 1 0 0 5 6", "option 15: 1 1 3 3 5 6"},
        {"brackets", ConvertBracketPosition_TmxR9, "option 28: 1 2 3 0 5 6", "option 28: 1 2 3 -12 5 6"},
        {"a missing record stays so", ConvertBracketPosition_TmxR9, "option 29: 1", "option 29: 1"},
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

}  // namespace
