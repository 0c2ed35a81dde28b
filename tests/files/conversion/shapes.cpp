#include "engine/files/conversion/early/shape_steps.h"

#include "engine/engraving/expressions/old_expressions.h"
#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/old_shapes.h"
#include "engine/records/tags.h"
#include "files/conversion/old_records.h"

namespace {

using ConversionOfShapes = ConversionActs;

TEST_F(ConversionOfShapes, GivesThemLists) {
    const ActCase cases[] = {
        {"a rectangle, and nothing", ConvertSHAPEDEF_Tmx30a1,
         "other 214 1: 0 0 100 0 0 200\nother 214 2: 0 0 100 50 0 50\nother 215 1:\nother 213 1:",
         "other 214 1: 1 1 0 0 0 0\nother 214 2: 0 0 0 0 0 0\n"
         "other 215 1: 0x020B736FL 0x02016C77L 0x02027265L 0x02007374L 0L 0L\n"
         "other 213 1: 0L 100L 0x7FFFFFFFL 0x80000000L 0x80000000L 0x7FFFFFFFL 1000L 1000L 0L 0L 0L 0L 200L "
         "-100L 0L"},
        {"lists of their own", ConvertSHAPEDEF_Tmx30a1,
         "other 214 1: 5 6 100 0 0 200\nother 265 5: 0x02007374L 0L 0L\nother 264 6: 1L 2L 3L 4L 5L "
         "6L\nother 215 1:\n"
         "other 213 1: 9L 9L 9L",
         "other 214 1: 1 2 0 0 0 0\nother 215 1: 0x02007374L 0L 0L\nother 213 1: 9L 9L 9L\n"
         "other 213 2: 1L 2L 3L 4L 5L 6L"},
        {"shapes of stems", ConvertShapeReferences_Tmx30a1,
         "other 214 4: 1\ndetail 1068 0 1: 4 9 2 3 9\ndetail 1067 0 1: 5 9 2 3 9",
         "other 214 4: 1\ndetail 1068 0 1: 4 0 2 3 0\ndetail 1067 0 1: 0 0 2 3 0"},
        {"an expression gets a shape of its own", ConvertShapeExprDefs_Tmx30a1,
         "other 214 1: 1 1\nother 215 1: 0x02066376L 0x02007374L 0L\nother 213 1: 1L 1L 1L\n"
         "other 235 3: 1 9 4 5 6 0x4001 7 7 7 7 7 7",
         "other 214 1: 1 1\nother 215 1: 0x02066376L 0x02007374L 0L\nother 213 1: 1L 1L 1L\n"
         "other 214 2: 2 2\nother 215 2: 0x0206736CL 0x02006673L 0L\nother 213 2: 7 7 7 7 7 7\n"
         "other 235 3: 2 0 4 5 6 0x0801"},
        {"one without data of its own takes the shape's", ConvertShapeExprDefs_Tmx30a1,
         "other 214 1: 1 1\nother 215 1: 0x02007374L 0L 0L\nother 213 1: 1L 1L 1L\nother 235 3: 1 9 4 5 6 1",
         "other 214 1: 1 1\nother 215 1: 0x02007374L 0L 0L\nother 213 1: 1L 1L 1L\n"
         "other 214 2: 2 2\nother 215 2: 0x02007374L 0L 0L\nother 213 2: 1L 1L 1L\nother 235 3: 2 0 4 5 6 "
         "0x0801"},
        {"one that has it already", ConvertShapeExprDefs_Tmx30a1,
         "other 214 1: 1 0\nother 215 1: 0x02007374L 0L 0L\nother 235 3: 1 0 4 5 6 0x8C01",
         "other 214 1: 1 0\nother 215 1: 0x0200776FL 0x02006E75L 0x02006E75L 0x02006673L 0L 0L\n"
         "other 235 3: 1 0 4 5 6 0x0801"},
    };
    expect(cases);
}

// Nothing has told their reader that the data of expressions are numbers.
TEST_F(ConversionOfShapes, TurnsTheDataOfExpressionsFromOtherMachines) {
    load_records(
        "other 214 1: 1 0\nother 215 1: 0x02007374L 0L 0L\nother 235 3: 1 0 0 0 0 0 0 0x0700 0x1234 0x5678 0 "
        "0");
    ShapeCopies copies;
    copies.reversed = true;
    ConvertShapeExprDefRecord_Tmx30a1(ShapeExprDefPreR9(3), 3, copies);
    EXPECT_EQ(records_under({kShapeDataTag}), lines_under({kShapeDataTag}, "other 213 1: 7L 0x34127856L 0L"));
}

TEST_F(ConversionOfShapes, OfArticulations) {
    const ActCase cases[] = {
        {"a ratio", ConvertArticDefs_Tmx30a1, "other 121 1: 46 0x1800 0x0302 1 0 0x0101",
         "other 121 1: 46 0x1800 150 150 0 0x0301"},
        {"a duration, a start, and no amount", ConvertArticDefs_Tmx30a1,
         "other 121 1: 46 0 20 5 0 0x0A00\nother 121 2: 46 0 20 5 0 0x0800\nother 121 3: 46 0 0 0 0 0x0F10",
         "other 121 1: 46 0 20 5 0 0x0400\nother 121 2: 46 0 20 5 0 0x0600\nother 121 3: 46 0 0 0 0 0x0010"},
        {"percentages move to where they count", ConvertArticDefBanks_TmxR33,
         "other 121 1: 46 3 150 120 0 0x0301",
         "other 121 1: 46 3 0 0 0 1 46 3 0 0 24 0x0048 0 0 0 0 0 0 0 0 0 0 120 150"},
        {"nothing changes the sound", ConvertArticDefBanks_TmxR33,
         "other 121 1: 46 3 0 0 0 0x0201 47 3 1 2 3 0x0078",
         "other 121 1: 46 3 0 0 0 1 47 3 1 2 3 0 0 0 0 0 0 0 0 0 0 0 0 0"},
    };
    expect(cases);
}

TEST_F(ConversionOfShapes, OfExpressionsAndMarkers) {
    const ActCase cases[] = {
        {"on notes", ConvertNoteExprAssigns_Tmx30a1,
         "detail 1059 0 1: 1 2 3 4 0x8980 5 6 7 8 0x0050 1 1 1 1 0x0030",
         "detail 1059 0 1: 1 2 3 0 0x8910 5 6 7 0 0x0020 1 1 1 0 0x00E0"},
        {"in measures", ConvertMeasExprAssign_Step1,
         "other 177 1: 1 0 0 0 0 0xC001 2 0 0 0 0 0x5001 3 0 0 0 0 0x4001 4 0 0 0 0 0x0801 5 0 0 0 0 0xA802",
         "other 177 1: 1 0 0 0 0 0x8001 2 0 0 0 0 0xA001 3 0 0 0 0 0xC001 4 0 0 0 0 0x2801 5 0 0 0 0 0x1802"},
        {"markers go", StripOldSmartObjects,
         "other 177 1: 1 0 0 0 0 0x8001 2 0 0 0 0 0x0801 3 0 0 0 0 0xC001", "other 177 1: 2 0 0 0 0 0x0801"},
        // The music begins 36 behind the barline: 318 is the middle of a whole note, 459 three quarters.
        {"distances become times", ConvertMeasExprAssign_Step2,
         "measure 1: 600 0 4 1024 0 0x4010\nother 177 1: 1 318 5 7 0 0x0800\nother 207 1: 2 7 141 3 0 0 2 8 "
         "141 3 0 0",
         "measure 1: 600 0 4 1024 0 0x4010\nother 177 1: 1 2048 5 7 0 0x0800\nother 207 1: 2 7 1024 3 0 0 2 "
         "8 141 3 0 0"},
        {"texts", ConvertTextExprDef_Tmx30a1, "other 241 3: 0x1801 0 0x0C05 4 5 0x0801",
         "other 241 3: 0x1801 0 0x050C 4 5 0x0801"},
        {"a repeat that no measure shows", ConvertRepeatEnclosures_Tmx30a1,
         "other 244 1: 1 12 0 0x0204 0 0\nother 245 1: 3 4 5 1 1 100",
         "other 244 1: 1 12 0 0x0804 0 0\nother 245 1: 0 0 18 18 256 0x1002"},
    };
    expect(cases);
}

}  // namespace
