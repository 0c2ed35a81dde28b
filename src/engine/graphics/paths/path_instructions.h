#pragma once

#include <cstdint>

#include "engine/records/line_cap.h"

constexpr uint16_t path_code(const char (&letters)[3]) { return uint16_t(letters[0] << 8 | letters[1]); }

// What an instruction of a shape does. Steps (dx, dy) count from the current point, in OVPU.
enum PathCode : uint16_t {
    kPathEnd = 0,

    // Objects and groups: each start is followed by what it holds, and by one of the ends
    kPathObject = path_code("so"),     // kPathStartValues
    kPathGroup = path_code("sr"),      // the same
    kPathGroupEnd = path_code("er"),   //
    kPathStroke = path_code("st"),     // draws the object's lines and characters
    kPathFill = path_code("fl"),       // fills its figures; strokes them too if it has a line width
    kPathFillSolid = path_code("fs"),  // the same

    // Lines and curves
    kPathMove = path_code("rm"),         // dx, dy
    kPathLine = path_code("rl"),         // dx, dy
    kPathCurve = path_code("cv"),        // three steps: to the control points and to the end
    kPathSlur = path_code("sl"),         // the same; as thick as the document's slurs when filled
    kPathTie = path_code("ti"),          // the same, and the thickness at both control points
    kPathCloseFigure = path_code("cp"),  //
    kPathToFigureStart = path_code("gs"),
    kPathToOrigin = path_code("go"),

    // Things at the current point, which stays where it is
    kPathEllipse = path_code("el"),    // width, height; its box has its lower left corner there
    kPathRectangle = path_code("re"),  // the same
    kPathGraphic = path_code("xg"),    // width, height, number
    kPathTextBlock = path_code("tb"),  // number, kind, HRZALIGN, VRTALIGN, JUSTIFY

    // Characters
    kPathCharacter = path_code("dc"),  // code; 10 and 13 begin a new line
    kPathRepeat = path_code("cc"),     // dx, dy, unused, shift of the baseline in 1/1000 em, code

    // How things are drawn
    kPathLineWidth = path_code("lw"),  // OFIX
    kPathDash = path_code("sd"),       // dash, gap
    kPathLineCaps = path_code("sa"),   // see LineCapsOf
    kPathFont = path_code("sf"),       // id, size, effects
    kPathShade = path_code("sg"),      // percent of white in fills
    kPathWhite = path_code("wo"),
    kPathBlack = path_code("bl"),

    // Carried for others
    kPathBracket = path_code("br"),  // its kind
    kPathBracketMark = path_code("vm"),
    kPathDistance = path_code("ah"),  // OFIX to the left of the origin
    kPathUnused = path_code("sh"),

    kPathOldLineWidth = path_code("sw"),  // of older documents, until they are loaded
};

// The values of kPathObject and kPathGroup.
enum PathStartValue {
    kPathStartX,  // from the origin of the group around it
    kPathStartY,
    kPathStartLeft,  // what it covered when it was last drawn
    kPathStartTop,
    kPathStartRight,
    kPathStartBottom,
    kPathStartXScale,  // in thousandths; negative ones mirror
    kPathStartYScale,
    kPathStartRotation,  // as EROTATION stores it
    kPathStartCarried,
    kPathStartCarriedToo,
    kPathStartValues,
};

// PATHINST::flags: how the shape is being edited. Never stored.
enum PathFlag : uint16_t {
    kPathIgnored = 0x0001,  // on a start: isn't drawn
    kPathSelected = 0x0002,
    kPathFrameMode = 0x0004,
    kPathCurveMode = 0x0008,
    kPathPointMode = 0x0010,
    kPathFirstPoint = 0x0100,  // selected; the next three bits are those of the points after it
};

struct PATHINST {
    static constexpr uint8_t kCurrentVersion = 2;  // lower ones are forms of older documents

    uint16_t code = kPathEnd;
    uint8_t version = kCurrentVersion;
    uint8_t count = 0;  // of values
    int16_t data = 0;   // index of the first one
    uint16_t flags = 0;
    bool operator==(const PATHINST&) const = default;
};
static_assert(sizeof(PATHINST) == 8);

// A value in both of its forms, and which one counts. Records hold the whole number.
struct PATHDATA {
    float real = 0;
    int32_t whole = 0;
    bool is_float = false;

    PATHDATA() = default;
    PATHDATA(float v);
    PATHDATA(int32_t v) : real(float(v)), whole(v) {}
    float value() const { return is_float ? real : float(whole); }
    bool operator==(const PATHDATA& other) const {
        return is_float == other.is_float && (is_float ? real == other.real : whole == other.whole);
    }
};

// How many values the instruction takes; -1 when there is none of this code. Those of older documents are
// known too.
int PathValueCount(uint16_t code);
// How many of these, from the first on, are distances, and can be cut back to their limit.
int PathDistanceCount(uint16_t code);

inline bool StartsPathLevel(uint16_t code) { return code == kPathObject || code == kPathGroup; }
inline bool EndsPathLevel(uint16_t code) {
    return code == kPathStroke || code == kPathFill || code == kPathFillSolid || code == kPathGroupEnd;
}

LINECAP LineCapsOf(const PATHDATA* four_values);
