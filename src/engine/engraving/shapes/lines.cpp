#include <algorithm>

#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/strokes.h"
#include "engine/store/options/option_variables.h"

namespace engraving {
namespace {

enum Hook { kDown = -1, kNone = 0, kUp = 1 };
enum Stroke { kSolid, kDashed };

struct LineLooks {
    int kind;
    Stroke stroke;
    Hook start, end;
};
constexpr LineLooks kPlainLine{kSolidLineShape, kSolid, kNone, kNone};
// A bracket above the music has its hooks down. No tool makes the kinds without a name.
constexpr LineLooks kLooks[] = {
    {kDashedLineShape, kDashed, kNone, kNone},
    {kDashedBracketDownShape, kDashed, kNone, kUp},
    {kDashedBracketUpShape, kDashed, kNone, kDown},
    {kSolidBracketDownShape, kSolid, kNone, kUp},
    {kSolidBracketUpShape, kSolid, kNone, kDown},
    {kSolidDoubleBracketDownShape, kSolid, kUp, kUp},
    {kSolidDoubleBracketUpShape, kSolid, kDown, kDown},
    {kDashedDoubleBracketDownShape, kDashed, kUp, kUp},
    {kDashedDoubleBracketUpShape, kDashed, kDown, kDown},
    {30, kSolid, kUp, kNone},
    {31, kSolid, kDown, kNone},
    {32, kDashed, kUp, kNone},
    {33, kDashed, kDown, kNone},
    {34, kSolid, kUp, kDown},
    {35, kSolid, kDown, kUp},
    {36, kDashed, kUp, kDown},
    {37, kDashed, kDown, kUp},
};

// Plain lines and brackets.
class Line : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

    void draw() const override {
        const LineLooks* found = std::ranges::find(kLooks, shape_.kind, &LineLooks::kind);
        const LineLooks& looks = found != std::end(kLooks) ? *found : kPlainLine;
        const auto hook = [&](ShapeSide side, Hook way) {
            return DefHookLength * (segment_.has(side) ? int(way) : 0);
        };
        HookedLine{start(), level_end(), looks.stroke == kDashed, hook(kShapeStart, looks.start),
                   hook(kShapeEnd, looks.end)}
            .draw();
    }
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_line(const ShapeSegment& segment) {
    return std::make_unique<Line>(segment);
}

}  // namespace engraving
