#include "engine/files/conversion/texts/smart_shape_steps.h"

#include "files/conversion/old_records.h"

namespace {

using ConversionOfSmartShapes = ConversionActs;

TEST_F(ConversionOfSmartShapes, LeavesThoseWithBothMarkers) {
    const ActCase cases[] = {
        // Markers of shape 1: its start twice, one in a wrong measure, a centre, and its end. Shape 2 has no
        // end for its staff, and shape 3 no records. 0xC000 is a start, 0x4000 an end, 0x5000 a centre.
        {"strays go", fullwash_dysmarts_Tmx30a1,
         "measure 1: 600 0 4 1024 0 0x10\nmeasure 2: 600 0 4 1024 0 0x10\nmeasure 3: 600 0 4 1024 0 0x10\n"
         "measure 4: 600 0 4 1024 0 0x10\n"
         "other 270 1: 1\nother 273 1: 3\nother 272 1: 5\nother 270 2: 1\nother 273 2: 3\nother 272 2: 5\n"
         "other 177 1: 1 10 0 0 0 0xC002 1 11 0 0 0 0xC002 9 12 0 0 0 0x0002 2 13 0 0 0 0xC001\n"
         "other 177 2: 1 1 0 0 0 0x5002\nother 177 3: 1 14 0 0 0 0x4002 2 15 0 0 0 0x4002\n"
         "other 177 4: 1 16 0 0 0 0x4002 3 17 0 0 0 0xC001",
         "measure 1: 600 0 4 1024 0 0x10\nmeasure 2: 600 0 4 1024 0 0x10\nmeasure 3: 600 0 4 1024 0 0x10\n"
         "measure 4: 600 0 4 1024 0 0\n"
         "other 270 1: 1\nother 273 1: 3\nother 272 1: 5\n"
         "other 177 1: 1 10 0 0 0 0xC002 9 12 0 0 0 0x0002\n"
         "other 177 2: 1 1 0 0 0 0x5002\nother 177 3: 1 14 0 0 0 0x4002"},
    };
    expect(cases);
}

// Each end has staff, measure, time; an offset; five words of the curve; the offset of its break.
TEST_F(ConversionOfSmartShapes, MakesOneRecordOfMany) {
    const ActCase cases[] = {
        {"a slur through three measures", ConvertSmartShapes_32b7,
         "measure 1: 600 0 4 1024 0 0x4000\nmeasure 2: 600 0 4 1024 0 0\nmeasure 3: 600 0 4 1024 0 0x4000\n"
         "other 270 1: 1 0 0 0 7 0\nother 273 1: 3 0 0 0 6 0x0400\nother 269 1: 1\n"
         "other 272 1: 1 2 3 4 5 6\nother 268 1: 10 20 0 0 0 0\n"
         "other 177 1: 1 1024 30 0 0 0x8002 5 0 0 0 0 0x1001\nother 177 3: 1 2048 40 0 0 0xC002",
         "measure 1: 600 0 4 1024 0x2000 0x4000\nmeasure 2: 600 0 4 1024 0x2000 0\n"
         "measure 3: 600 0 4 1024 0x2000 0\nother 270 1:\nother 273 1:\nother 269 1:\nother 272 1:\n"
         "other 268 1:\nother 177 1: 5 0 0 0 0 0x1001\n"
         "other 217 1: 0 0x8400L 2 1 1024L 1 30 0x4000 171 -30 -171 -30 0x4000 2 3 0x4000"
         " 2 3 2048L 4 40 0x4000 171 -31 -171 -31 0x4000 5 6 0x4000 384 -30 -242 -30 0x4000 0 0 0 0 0 0 0 0\n"
         "other 218 1: 1\nother 218 2: 1 1\nother 218 3: 1\n"
         "detail 1030 1 1: 0 30 0x4000 0 30 0x4000 171 -24 -171 -24 0x4000"},
        {"a hairpin with a centre that was moved", ConvertSmartShapes_32b7,
         "measure 1: 600 0 4 1024 0 0x4000\nmeasure 2: 600 0 4 1024 0 0x4000\n"
         "measure 3: 600 0 4 1024 0 0x4000\n"
         "other 270 4: 1 0 0 0 0 0\nother 273 4: 3 3 0 0 10 0\n"
         "other 177 1: 4 0 -50 0 0 0x8001\nother 177 2: 4 9 -60 0 0 0xA001\nother 177 3: 4 0 -50 0 0 0xC001\n"
         "detail 1082 4 9: 1 2 3 4\ndetail 1083 4 9: 0 0 0 8",
         "measure 1: 600 0 4 1024 0x2000 0\nmeasure 2: 600 0 4 1024 0x2000 0\n"
         "measure 3: 600 0 4 1024 0x2000 0\nother 270 4:\nother 273 4:\nother 177 1:\n"
         "detail 1082 4 9:\ndetail 1083 4 9:\n"
         "other 217 1: 3 0x8000L 1 1 0L 0 -50 0x4000 0 44 0 0 0x4000 0 0 0x4000"
         " 1 3 0L 0 -50 0x4000 0 24 0 0 0x4000 0 0 0x4000 0 44 0 0 0x4000 0 0 0 0 0 0 0 0\n"
         "other 218 1: 1\nother 218 2: 1 1\nother 218 3: 1\n"
         "detail 1030 1 1: 1 -58 0x4000 3 -56 0x4000 0 40 0 0 0x4000"},
        {"one that ends before it starts", ConvertSmartShapes_32b7,
         "measure 1: 600 0 4 1024 0 0x4000\nmeasure 2: 600 0 4 1024 0 0x4000\nother 270 1: 2\n"
         "other 273 1: 1\nother 177 1: 1 0 0 0 0 0xC001\nother 177 2: 1 0 0 0 0 0x8001",
         "measure 1: 600 0 4 1024 0 0\nmeasure 2: 600 0 4 1024 0 0\nother 270 1:\nother 273 1:\n"
         "other 177 1:\nother 217 1:"},
    };
    expect(cases);
}

#define ENDS " 1 1 0L 0 0 0 0 0 0 0 0 0 0 0 1 2 0L 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0"

TEST_F(ConversionOfSmartShapes, FitsThemToLaterReleases) {
    const ActCase cases[] = {
        {"what release 4 had no room for", ConvertSmartShapes_TmxR5, "other 217 1: 0 0x8000L" ENDS " 7 7 7 7",
         "other 217 1: 0 0x8000L" ENDS " 0 0 0 0 0 0 0 0 0 0"},
        {"and release 8", ConvertSmartShapes_TmxR9b6,
         "other 217 1: 0 0x8000L" ENDS " 1 2 3 0x1000 7 7\noption 43: 0 0 0 0 0 2\noption 44: 0 0 0 0 0 6",
         "other 217 1: 0 0x8000L" ENDS " 1 2 3 0x1000 0 0 0 0 0 0\noption 43: 0 0 0 0 0 2\n"
         "option 44: 0 0 0 0 0 6\n"
         "option 69: 16 6 2 17 0 0 20 12 0 21 -12 0 18 0 0 19 -8 0 16 42 0 16 0 0 17 0 0"},
        // A tag was two letters: "ve" and "ch".
        {"tags of lyrics", ConvertSmartShapeLyricTags_R11b1,
         "other 217 1: 38 0x8000L" ENDS " 0 0 0 0 1 2 0x7665 0x6368",
         "other 217 1: 38 0x8000L" ENDS " 0 0 0 0 1 2 1050 1048"},
        {"lyrics that aren't whole", ConvertSmartShapeLyricTags_R11b22,
         "other 217 1: 38 0x8000L" ENDS " 0 0 0 0 1 -1 1050 1050\nother 217 2: 39 0x8000L" ENDS
         " 0 0 0 0 0 3 1050 1050\nother 217 3: 39 0x8000L" ENDS " 0 0 0 0 3 3 7 0\n"
         "other 217 4: 0 0x8000L" ENDS " 0 0 0 0 1 1 1050 1050",
         "other 217 1: 38 0x8000L" ENDS " 0 0 0 0 1 -1 1050 0\nother 217 2: 39 0x8000L" ENDS
         " 0 0 0 0 0 3 0 1050\nother 217 3: 39 0x8000L" ENDS " 0 0 0 0 0 0 0 0\n"
         "other 217 4: 0 0x8000L" ENDS " 0 0 0 0 0 0 0 0"},
    };
    expect(cases);
}

}  // namespace
