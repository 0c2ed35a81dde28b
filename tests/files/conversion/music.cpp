#include "engine/files/conversion/early/music_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfMusic = ConversionActs;

TEST_F(ConversionOfMusic, MovesAndCleansRecords) {
    const ActCase cases[] = {
        {"details get other tags", RetagDetails_Tmx30a1,
         "detail 1075 0 1: 1 2 3 4 5 6 7 8 9 10\ndetail 1080 0 2: 1\ndetail 1073 0 3: 1",
         "detail 1037 0 1: 1 2 3 4 5 6 7 8 9 10\ndetail 1067 0 2: 1\ndetail 1060 0 3: 1"},
        {"flags of the document", AddOldFlags_Tmx30a1, "", "other 128 1: 0"},
        {"flags that are there", AddOldFlags_Tmx30a1, "other 128 1: 1 2", "other 128 1: 1 2"},
        {"texts of entries", ConvertDetails1077_Tmx30a1, "detail 1077 0 1: 1 2 3 4 5",
         "detail 1077 0 1: 1 2 3 4 0"},
        {"texts of measures", ConvertMeasTextAssigns_Tmx30b26, "detail 1078 1 3: 7 8 9 10 11",
         "detail 1056 1 3: 7 8 9 10 11"},
        {"line distances", ConvertTextLayouts_Tmx30a1,
         "other 239 1: 1 2 3 4 5 0x2F3A\nother 239 2: 1 2 3 4 5 0x000A",
         "other 239 1: 1 2 75 4 5 0x1F0A\nother 239 2: 1 2 100 4 5 0x100A"},
        {"clefs of staves", ConvertStaffAttributes_Tmx30a1, "other 231 1: 9 0 0 0 0xB041 0x0023",
         "other 231 1: 0x0303 0 0 0 0x8041 0x0021"},
        {"titles", ConvertTitles_Tmx30a1,
         "other 253 0: 1 2 0x0C05 4 5 0x0F41 1 2 0 4 5 0x0001\nother 255 0: 1",
         "other 253 0: 1 2 0x050C 4 5 0x0001 1 2 0 4 5 0x0081"},
        {"rehearsal marks", ConvertRehearsalMarks_Tmx30a1, "other 195 1: 1 2 3 4 0x0F42 6",
         "other 195 1: 1 2 3 4 0x0042 6"},
        {"chords become longer", ConvertOldChords_TmxR5, "detail 1079 0 5: 3 4 7 -2 9",
         "detail 1031 0 5: 0x4003 4 7 10 9 12 0 0 0x8000 0\ndetail 1079 0 5:"},
        {"groups too", SaveStaffGroups_TmxR5, "detail 1057 0 1: 1 2 3 4 5 6 7 8 9 10 11 12",
         "detail 1057 0 1: 1 2 3 4 5 6 7 8 9 10 11 12 0 0 0 0 0 0 0 0"},
        {"cells that lack their second record", DeleteBrokenCells_TmxR5,
         "detail 1044 1 1: 0 0 1 0 0\ndetail 1044 1 2: 0 0 2 0 0 0", "detail 1044 1 2: 0 0 2 0 0 0"},
        {"the tap-tempo staff", HideNumbersOfTapTempoStaff_TmxR11,
         "other 231 32767: 0 0 0 0 0 0 0 0 0 0 0 4 9", "other 231 32767: 0 0 0 0 0 0 0 0 0 0 0 0x0404 9"},
        {"no staff has the number 0", DeleteStaffSpec0_TmxR12, "other 231 0: 1 2\nother 231 1: 1 2",
         "other 231 1: 1 2"},
        {"lists of staves", MoveStaffLists_Tmx30a1, "other 184 65531: 1 2 3 4 5 6 7\nother 202 1: 1",
         "other 184 65501: 1 2 3 4 5 6 7"},
        {"chords", ConvertChordFlags_Tmx30b21,
         "detail 1079 0 1: 0x0021 0x0003 0 0 0\ndetail 1079 0 2: 0x0083 0x0003 0 0 0",
         "detail 1079 0 1: 0x00C1 0x0023 0 0 0\ndetail 1079 0 2: 0x0043 0x0003 0 0 0"},
        {"flags of staves and measures", ConvertMusicFlags_TmxR35,
         "other 231 1: 1 2 3 4 5 0x01C1\nmeasure 1: 600 0 4 1024 0x4006 0",
         "other 231 1: 1 2 3 4 5 0x0101\nmeasure 1: 600 0 4 1024 0x0006 0"},
        {"texts of pages", ConvertPageTexts_TmxR37b5, "other 194 0: 1 2 3 4 5 0x0841 7 8 9 10 11 12",
         "other 194 0: 1 2 3 4 5 0x0041 0 0 0 0 0 0 7 8 9 10 11 12 0 0 0 0 0 0"},
        {"six channels a record", ConvertOutputChannels_Tmx30a1, "other 185 0: 1 2 3 4 5 0xC006 7",
         "other 185 1: 1\nother 185 2: 2\nother 185 3: 3\nother 185 4: 4\nother 185 5: 5\nother 185 6: "
         "6\nother 185 7: 7\n"
         "other 185 8: 0\nother 185 9: 0\nother 185 10: 0\nother 185 11: 0\nother 185 12: 0"},
        {"instruments of staves", ConvertStaffSlots_Tmx30a1, "other 230 1: 0 1 0 1\nother 186 1: \"Flute\"",
         "other 230 1: 0 1 0 0 0 1 0x5055\nother 186 1: \"Flute\"\nother 186 2: \"Instrument 2\""},
        {"blanks before commands within a word", ConvertLyrics_Tmx30a1,
         "text 2001 1: ^font(1)Al^size(9)le- ^size(12)lu ^^ia^^",
         "text 2001 1: ^font(1)Al ^size(9)le- ^size(12)lu ^^ia^^"},
        {"repeats", ConvertRepeats,
         "other 203 2: 1 2 3 0x05FB 0x0102 6\nother 204 2: 1 2 0x8203 0xFF01 0x0202 6\ndetail 1066 0 1: 1 2 "
         "3 4 5",
         "other 203 2: 1 2 3 5 1 6 0 0 0 -5 2 0\nother 204 2: 1 2 0x82 -1 2 6 0 0 3 1 2 0\ndetail 1066 0 1: "
         "1 2 3 4 0"},
        {"measure numbers", ConvertMeasureNumbers_Tmx30a1,
         "option 258: 1\nother 267 1: 1\nother 164 0: 2 9 4 48 10 0x0003\nother 261 0: -6 30 0x0C01 5 2 "
         "0x282D\n"
         "other 178 3: 1 2 3 4 5 6\nother 178 9: 1 2 3 4 5 6",
         "other 164 1: 1 12 2 2 9 4 48 10 5 -6 30 0x0028 0 0 0 0 0 0 0 0 0 0 0 0x002D 0 0 0 0 0 0 0 0 0 0 0 "
         "&\n"
         "0 0 18 18 224 0x1000 3 0 0 0 0 0\nother 178 9: 1 2 3 4 5 6"},
    };
    expect(cases);
}

TEST_F(ConversionOfMusic, OfMetres) {
    const ActCase cases[] = {
        {"barlines", ConvertTimeSigs_Tmx30b17,
         "measure 1: 600 0 4 1024 0 0x0010\nmeasure 2: 600 0 4 1024 0 0x00A0\nmeasure 3: 600 0 4 1024 0x1000 "
         "0x0020",
         "measure 1: 600 0 4 1024 0 0x4010\nmeasure 2: 600 0 4 1024 0 0x2050\nmeasure 3: 600 0 4 1024 0 "
         "0x2000",
         of_file(0x030001FF)},
        {"each measure gets lists of its own", ConvertTimeSigs_Tmx30b17,
         "measure 1: 600 0 5 6 0x00C0 0x0010\nmeasure 2: 600 0 5 512 0x0080 0x0010\nother 238 5: 2 0 3 0\n"
         "other 237 6: 512\nother 238 7: 9\ndetail 1041 1 2: 0 5 512 0 0x0480\n"
         "other 130 1: 0 0 5 512 0x0082",
         "measure 1: 600 0 5 6 0x00C0 0x0010\nmeasure 2: 600 0 8 512 0x0080 0x0010\nother 238 5: 2 0 3 0\n"
         "other 238 7: 9\nother 238 8: 2 0 3 0\nother 238 9: 2 0 3 0\nother 238 10: 2 0 3 0\n"
         "other 237 6: 512\ndetail 1041 1 2: 0 9 512 0 0x0480\nother 130 1: 0 0 10 512 0x0082",
         of_file(0x03000200)},
        {"barlines of ossias", ConvertOssiaHeaders_Tmx30a1,
         "other 119 1: 0 0 4 1024 0 0x0820\nother 119 2: 0 0 4 1024 0 0x0010",
         "other 119 1: 0 0 4 1024 0 0x0020\nother 119 2: 0 0 4 1024 0 0x0010"},
        {"groups", ConvertCompositeTimeSigs,
         "other 238 1: 2 0 3 0x0102 2 0x0100\nother 237 1: 512 0 0 0 0 0\n"
         "other 237 2: 512 1024 512 256",
         "other 238 1: 2 0 1 3 0x0102 0 2 0 0 0 0 0\nother 237 1: 512 1 0 0 0 0\n"
         "other 237 2: 512 1 1024 0 512 0 256 0 0 0 0 0"},
        {"abbreviations", ConvertMetreAbbreviations_TmxR32,
         "other 130 1: 0 0 4 1024 0 0\nother 130 2: 0 0 2 2048 2 0\nother 130 3: 0 0 3 1024 2 0\n"
         "other 130 4: 0 0 4 1024 0x0082 0\noption 33: 0 0 1 0\nother 249 1: 1",
         "other 130 1: 0 0 4 1024 2 0\nother 130 2: 0 0 2 2048 0 0\nother 130 3: 0 0 3 1024 0 0\n"
         "other 130 4: 0 0 4 1024 0x0080 0\noption 33: 0 0 1 0"},
        {"beat charts", ConvertBEATCHART, "other 122 1: 4096L 10 110 600 90 1024L 110 200 5 190",
         "other 122 1: 4096L 600 0 0 0 0L 10 110 0 90 1024L 110 200 0 190"},
    };
    expect(cases);
}

TEST_F(ConversionOfMusic, OfEntriesAndFrames) {
    const ActCase cases[] = {
        {"ids of notes", GiveNoteIDs_Tmx30a1,
         "entry 1: 0 0 1024 0 0xC0000000 0 | 16 0x80000000 | 32 0xC0000000\ndetail 1071 0 1: 32 2 3 4 5",
         "entry 1: 0 0 1024 0 0xC0000000 0 | 16 0x80010000 | 32 0xC0020000\ndetail 1071 0 1: 2 2 3 4 5"},
        {"flags of entries", ConvertEntryFlags_Tmx30a1,
         "entry 1: 0 0 1024 0 0xC0200000 0 | 16 0x80010000\nentry 2: 0 0 1024 0 0xC0200000 0 | 16 "
         "0x80010000\n"
         "detail 1059 0 1: 1\ndetail 1009 0 2: 1",
         "entry 1: 0 0 1024 0 0xC0000000 1 | 16 0x80010000\nentry 2: 0 0 1024 0 0xC0200000 0 | 16 "
         "0x80010000\n"
         "detail 1059 0 1: 1\ndetail 1009 0 2: 1"},
        {"notes from low to high", SortNotes_TmxR33,
         "entry 1: 0 0 1024 0 0xC0000000 0 | 48 0x80010000 | 17 0x80020000 | 16 0x80030000 | 5 0",
         "entry 1: 0 0 1024 0 0xC0000000 0 | 16 0x80030000 | 17 0x80020000 | 48 0x80010000"},
        {"a time of its own, once", ConvertFrameDurations_Tmx30a1,
         "entry 1: 0 2 512 0 0xC0000000 0 | 16 0x80010000\nentry 2: 1 0 256 0 0xC0000000 0 | 16 0x80010000\n"
         "other 146 1: 1L 2L 300 0\nother 146 2: 1L 2L 300 0\nother 146 3: 1L 2L 300 0x0800\nother 146 4: 1L "
         "2L 600 0",
         "entry 1: 0 2 1024 0 0xC0000000 0 | 16 0x80010000\nentry 2: 1 0 512 0 0xC0000000 0 | 16 0x80010000\n"
         "other 146 1: 1L 2L 0 0\nother 146 2: 1L 2L 0 0\nother 146 3: 1L 2L 300 0x0800\nother 146 4: 1L 2L "
         "600 0"},
        {"semitones of mirrors", ConvertFrameAttributes_Tmx30a1,
         "other 145 1: -13 0 0 0x80000000L 1\nother 145 2: 6 0 0 0x80200000L 1",
         "other 145 1: 0xFFF8 0 0 0L 2\nother 145 2: 0x0103 0 0 0x80200000L 2"},
        {"mirrors without smart shapes", ConvertMirroredShapes_TmxR35,
         "detail 1044 1 1: 0 0x0040 3 0 0\nother 145 3: 0 0 0 0x000000FFL 0x0001\ndetail 1044 1 2: 0 0 4 0 "
         "0\n"
         "other 145 4: 0 0 0 0xFFL 0\ndetail 1064 0 1: 1",
         "detail 1044 1 1: 0 0x0040 3 0 0\nother 145 3: 0 0 0 0xFFFF7FFFL 0x8001\ndetail 1044 1 2: 0 0 4 0 "
         "0\n"
         "other 145 4: 0 0 0 0xFFL 0\ndetail 1064 0 1: 1"},
        {"tuplets", ConvertTuplets_Tmx3_3v3,
         "detail 1072 0 1: 3 512 2 512 9\ndetail 1081 0 1: 20 30 42 33 0x0B03\n"
         "other 141 5: 3 512 2 512 9 0\nother 141 6: 0 12 12 12 0x0401 0",
         "detail 1072 0 1: 3 512 2 512 9 0 20 0 42 0x2401 -12 0 -12 0 3\n"
         "other 141 5: 3 512 2 512 9 0 0 0 12 0x0402 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 &\n"
         "0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 "
         "0 0 0 0 &\n"
         "0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 "
         "0 0 0"},
        // The music begins 36 behind the barline, so 318 is the middle.
        {"clefs within measures", ConvertClefLists_30a1,
         "other 231 1: 0\nmeasure 1: 600 0 4 1024 0 0\nmeasure 2: 600 0 4 1024 0 0\nmeasure 3: 600 0 4 1024 "
         "0 0\n"
         "detail 1044 1 1: 5 0x0400 0 0 0\nother 127 5: 3 318 0 75 0 0\n"
         "detail 1044 1 2: 6 0x0400 0 0 0\nother 127 6: 2 0 0 75 0 0\nother 127 7: 2 0 0 75 0 0",
         "other 231 1: 0\nmeasure 1: 600 0 4 1024 0 0\nmeasure 2: 600 0 4 1024 0 0\nmeasure 3: 600 0 4 1024 "
         "0 0\n"
         "detail 1044 1 1: 5 0x0400 0 0 0\nother 127 5: 0 0 0 0 -45 0 3 2048 0 75 0 0\ndetail 1044 1 2: 2 0 "
         "0 0 0"},
    };
    expect(cases);
}

}  // namespace
