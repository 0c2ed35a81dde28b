#include "engine/files/conversion/staves/entry_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfEntries = ConversionActs;

TEST_F(ConversionOfEntries, GivesTheirDetailsLongerRecords) {
    const ActCase cases[] = {
        {"beams", ConvertBeamAlterations_TmxR4x,
         "detail 1026 0 1: 1 2 3 4 0\ndetail 1025 0 1: 5 6 7 8 0\ndetail 1027 0 2: 1 2 3 4 256 5 6 7 8 128",
         "detail 1026 0 1: 1 2 3 4 0 2 -1 0 0 0\ndetail 1025 0 1: 5 6 7 8 0 2 -1 0 0 0\n"
         "detail 1027 0 2: 1 2 3 4 256 2 -1 0 0 0 5 6 7 8 128 2 -1 0 0 0"},
        {"keys and metres of a staff", ConvertFLOATS_TmxR4x, "detail 1041 2 3: 1 4 1024 9 0x0C00",
         "detail 1041 2 3: 1 4 1024 0 0x0C00 0 0 0 0 0"},
        {"articulations", ConvertArticAssign_TmxR12a32, "detail 1009 1 5: 1 2 3 4 5 6 7 8 9 10",
         "detail 1009 1 5: 1 2 3 4 5 0 0 0 0 0 6 7 8 9 10 0 0 0 0 0"},
        {"noteheads and accidentals have one each", ConvertNoteAlterations_TmxR6,
         "detail 1074 0 1: 2 75 3 -4 192 3 0 5 0 0\ndetail 1074 0 2: 1 0 0 0 0",
         "detail 1074 0 1:\ndetail 1058 0 1: 2 75 3 192 0 0 0 0 0 0 3 100 5 0 0 0 0 0 0 0\n"
         "detail 1007 0 1: 2 100 0 -4 0 0 0 0 0 0"},
    };
    expect(cases);
}

TEST_F(ConversionOfEntries, ChangesFlagsAndUnits) {
    const ActCase cases[] = {
        {"hidden entries were silent", ConvertEntries_TmxR7a8,
         "entry 1: 0 2 1024 0 0xC0008000 0x0800 | 16 0x80610000 | 32 0x80420000\n"
         "entry 2: 1 0 1024 0 0xC0000000 0x0C01 | 16 0x80010000",
         "entry 1: 0 2 1024 0 0xC0008000 0x0400 | 16 0x80010000 | 32 0x80020000\n"
         "entry 2: 1 0 1024 0 0xC0000000 0x0001 | 16 0x80010000"},
        {"parentheses that nobody asked for", ConvertTENTRY_TmxR12a_b27,
         "entry 1: 0 0 1024 0 0xC0000000 0 | 16 0x80810000 | 32 0x80820002 | 48 0x81830000",
         "entry 1: 0 0 1024 0 0xC0000000 0 | 16 0x80010000 | 32 0x80820002 | 48 0x81830000"},
        {"widths of beams", ConvertBeamWidths_TmxR7a8,
         "detail 1026 0 1: 1 2 3 4 0 0 3 0 0 0\ndetail 1028 0 1: 1 2 3 4 256 0 -1 0 0 0 1 2 3 4 128 0 600 0 "
         "0 0",
         "detail 1026 0 1: 1 2 3 4 0 0 192 0 0 0\n"
         "detail 1028 0 1: 1 2 3 4 256 0 -1 0 0 0 1 2 3 4 128 0 32767 0 0 0"},
        {"tuplets", ConvertTuplets_R10a10,
         "detail 1072 0 1: 3 512 2 512 0x000D 0 24 0 0 0x6711 -12 0 -12 0 0",
         "detail 1072 0 1: 3 512 2 512 0 0 24 0 0 0x2711 -12 0 -12 0 0"},
        // Of two notes the second one is drawn on another staff.
        {"dots", ConvertCrossStaffAugDotOffsets_TmxR12b40,
         "entry 1: 0 0 1536 0 0xC0001040 0 | 16 0x80010000 | 32 0x90020000\n"
         "detail 1037 0 1: 1 5 6 7 0 2 5 6 7 0",
         "entry 1: 0 0 1536 0 0xC0001040 0 | 16 0x80010000 | 32 0x90020000\n"
         "detail 1037 0 1: 1 5 6 7 0 2 5 0 7 0"},
    };
    expect(cases);
}

}  // namespace
