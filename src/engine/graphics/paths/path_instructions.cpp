#include "engine/graphics/paths/path_instructions.h"

#include <algorithm>
#include <iterator>

#include "engine/records/rounding.h"

namespace {

struct Instruction {
    PathCode code;
    int8_t values;
    // Of the values, from the first. The bounds of an object aren't among them: when it is empty, they are as
    // far away as numbers go.
    int8_t distances = 0;
};
constexpr Instruction kInstructions[] = {
    {kPathObject, kPathStartValues, kPathStartLeft},
    {kPathGroup, kPathStartValues, kPathStartLeft},
    {kPathGroupEnd, 0},
    {kPathStroke, 0},
    {kPathFill, 0},
    {kPathFillSolid, 0},
    {kPathMove, 2, 2},
    {kPathLine, 2, 2},
    {kPathCurve, 6, 6},
    {kPathSlur, 6, 6},
    {kPathTie, 8, 8},
    {kPathCloseFigure, 0},
    {kPathToFigureStart, 0},
    {kPathToOrigin, 0},
    {kPathEllipse, 2, 2},
    {kPathRectangle, 2, 2},
    {kPathGraphic, 3, 2},
    {kPathTextBlock, 5},
    {kPathCharacter, 1},
    {kPathRepeat, 5, 2},
    {kPathLineWidth, 1, 1},
    {kPathDash, 2, 2},
    {kPathLineCaps, 4},
    {kPathFont, 3},
    {kPathShade, 1},
    {kPathWhite, 0},
    {kPathBlack, 0},
    {kPathBracket, 1},
    {kPathBracketMark, 1},
    {kPathDistance, 1, 1},
    {kPathUnused, 0},
    {kPathOldLineWidth, 1},
};

int column_of(uint16_t code, int8_t Instruction::*column, int unknown) {
    const auto found = std::ranges::find(kInstructions, code, [](const auto& i) { return uint16_t(i.code); });
    return found == std::end(kInstructions) ? unknown : found->*column;
}

}  // namespace

int PathValueCount(uint16_t code) { return column_of(code, &Instruction::values, -1); }
int PathDistanceCount(uint16_t code) { return column_of(code, &Instruction::distances, 0); }

// The whole part of what fits.
PATHDATA::PATHDATA(float v) : real(v), whole(v == v ? saturated<int32_t>(double(v)) : 0), is_float(true) {}

LINECAP LineCapsOf(const PATHDATA* v) {
    const uint32_t types = uint32_t(v[0].whole);
    return {LINECAP_TYPE(types & 0xFFFF), LINECAP_TYPE(types >> 16), v[1].whole, v[2].whole};
}
