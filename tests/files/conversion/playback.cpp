#include "engine/files/conversion/playback/playback_steps.h"

#include <string>

#include "files/conversion/old_records.h"

namespace {

using ConversionOfPlayback = ConversionActs;
constexpr int16_t kMac = 1, kWindows = 2;

std::string zeros(int count) {
    std::string words;
    while (count-- > 0) words += " 0";
    return words;
}

TEST_F(ConversionOfPlayback, OfInstruments) {
    const std::string patches = "other 142 0: 5 0 1 0 2 0 3 0 4 0 9 0 7 0" + zeros(118);
    const ActCase cases[] = {
        {"programs become patches", ConvertInitialPatchData, "other 142 0: 0x1205 1 2 3 4 9 7",
         patches.c_str()},
        {"instruments take the patches of their channels", ConvertAllOutputChannels_R11v7,
         "other 185 1: 0x4003\nother 185 2: 0x3FFF 7 7\nother 185 3: 7\nother 185 4: 0x3FFE\n"
         "other 142 0: 0 0 0 0 0 0 41 0 0 0 0 0 0 0 0x0105 0x0200 0 0",
         "other 185 1: 3 41\nother 185 2: -1\nother 185 3: 7 0x0105 0x0200\nother 185 4: 0x3FFE"},
        {"staves, also behind a gap", ConvertPlayInst_R11v7,
         "other 230 1: 1 2 3 4 5 6 0x0001\nother 230 3: 10 11 12 13 14 15 0x60C6",
         "other 230 1: 5 101 33 0 6 101 33 0 1 101 33 1 2 101 33 0 3 101 33 0 4 101 33 0\n"
         "other 230 3: 14 101 33 2 15 101 33 1 10 101 33 2 11 101 33 1 12 101 33 0 13 101 33 3"},
        {"reverb", ConvertChannelPlaySpecs_R11a4,
         "other 124 127: 101 33 64 17 40 17\nother 124 65535: 101 33 2 17 40 17",
         "other 124 127: 101 33 64 17 40 16\nother 124 65535: 101 33 2 17 40 17"},
    };
    expect(cases);
}

TEST_F(ConversionOfPlayback, OfOtherSettings) {
    const ActCase cases[] = {
        {"defaults", ConvertPlayDefs_R11v8, "other 190 0: 1 2 3 4 5 6 7", "other 190 0: 1 2 0 4 5 6 7"},
        {"lively playback", ConvertLivelyPlaybackDefault_TmxR9b22, "",
         "other 158 1: 0 0 0 0 0 0 1 0 0 0 0 0 0 0 0 0 0 0"},
        {"marks of lively playback", ResetLPEntryFlags_R10a9,
         "entry 1: 0 0 1024 0 0xCA000000 0 | 16 0x80010080 | 32 0x80020000",
         "entry 1: 0 0 1024 0 0xC0000000 0 | 16 0x80010000 | 32 0x80020000"},
        {"presets of Windows, one of them cut off",
         ConvertAUVSTPresets_TmxR12,
         "other 275 0: 0 6 0x1234 0x5678 0x1ABC 0x7777\nother 275 8: 0 9 1 2 3 4",
         "other 275 0: 6 0 0x3412 0x7856 0xBC1A\nother 275 8: 0 9 1 2 3 4",
         {},
         kWindows},
        {"presets of a Mac",
         ConvertAUVSTPresets_TmxR12,
         "other 275 0: 0 6 1 2 3 4",
         "other 275 0: 0 6 1 2 3 4",
         {},
         kMac},
    };
    expect(cases);
}

TEST_F(ConversionOfPlayback, OfPresetsUnderKeys) {
    std::string after =
        "other 141 1:\nother 170 50: 12\nother 168 49: 7 1\nother 168 51: 8 0\nother 165 50: 5\n"
        "other 174 50: 3 512 2 512 5 0 24 0 0 0x6711 -12 0 -12 0 0\n"
        "other 173 49: 3 1024 0 3 1024 0\nother 173 51: 2 1536 0 2 1536 0\n"
        "other 166 49: 0x6021 0x0041 3 16 -5 12 0 0 0x8000 0 0 0\nother 169 49: 253 0 0 1\n";
    for (int key = '2'; key <= '9'; ++key)
        after += "other 166 " + std::to_string(key) + ": 0x4000 0 0 12 0 12 0 0 0x8000 0 0 0\nother 169 " +
                 std::to_string(key) + ": 0 0 0 1\n";
    const ActCase cases[] = {
        {"those of all tools", Convert380_Metatools,
         "other 141 1: 0 12\nother 141 2: 7 1 0 0 8 0\nother 141 3: 0 0 5 9\n"
         "other 141 4: 0x2021 0x0041 3 4 -5\nother 141 7: 253\nother 141 8: 3 1024 0 0 0 0 2 1536 0\n"
         "other 141 5: 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 3 512 2 512 5 0 24 0 0 0x6711 -12 0 -12 0 0",
         after.c_str()},
        {"clefs", AddClefMetatools_TmxR6, "",
         "other 167 49: 0\nother 167 50: 1\nother 167 51: 2\nother 167 52: 3\nother 167 53: 4\n"
         "other 167 54: 5\nother 167 55: 6\nother 167 56: 7\nother 167 57: 8\nother 167 65: 9\n"
         "other 167 66: 10\nother 167 67: 11\nother 167 68: 12\nother 167 69: 13\nother 167 70: 14\n"
         "other 167 71: 15"},
    };
    expect(cases);
}

TEST_F(ConversionOfPlayback, OfAccidentalsInTexts) {
    const std::string after = "option 92: 0 35 1 2 34 3 100 0 35 0 50 0 0 19 0 80 2 186" + zeros(27);
    const ActCase cases[] = {
        {"17 bytes each", ConvertInsertInfo_TmxR6,
         "option 92: 0 35 1 2 34 3 100 0 0x2300 0 0x3200 0 0 0x1300 0 0x5000 0x02BA", after.c_str()},
        {"none", ConvertInsertInfo_TmxR6, "",
         "option 92: 0 35 0 0 34 0 100 0 35 0 50 0 0 19 0 100 0 98 0 0 0 0 34 0 100 0 110 &\n"
         "0 40 0 0 34 0 100 0 220 0 60 0 0 19 0 100 0 186"},
    };
    expect(cases);
}

}  // namespace
