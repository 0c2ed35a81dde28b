#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/strokes.h"
#include "engine/store/options/option_variables.h"

namespace engraving {
namespace {

// The height of its first control point is how far it opens.
class Hairpin : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

    void draw() const override {
        const OVPU half = opening() / 2;
        if (segment_.has(narrow_side()) || (narrow_side() == kShapeEnd && ends_at_edge()))
            return stroke_polyline({beside(wide(), half), narrow(), beside(wide(), -half)},
                                   DefCrescLineWidth);
        // At a system's edge it is a third open.
        for (const int sign : {1, -1})
            stroke_polyline({beside(narrow(), opening() / 6 * sign), beside(wide(), half * sign)},
                            DefCrescLineWidth);
    }

    std::vector<EPOINT> handles() const override {
        return {midpoint(start(), level_end()), level_end(), beside(wide(), opening() / 2), start()};
    }

private:
    void place_controls() override {
        const std::optional<SSCTLPTADJ> by_hand = controls_by_hand();
        points.controlsAdjusted = by_hand.has_value();
        points.controls[0].y = by_hand ? OVPU(by_hand->y1) : DefCrescHeight;
    }

    bool ends_at_edge() const { return EndsBeforeMeasure(shape_, int16_t(segment_.system.lastMeasure + 1)); }
    static EPOINT beside(EPOINT p, OVPU up) { return {p.x, p.y + up}; }
    OVPU opening() const { return points.controls[0].y; }
    ShapeSide narrow_side() const { return shape_.preset() == kCrescendoShape ? kShapeStart : kShapeEnd; }
    EPOINT narrow() const { return narrow_side() == kShapeStart ? start() : level_end(); }
    EPOINT wide() const { return narrow_side() == kShapeStart ? level_end() : start(); }
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_hairpin(const ShapeSegment& segment) {
    return std::make_unique<Hairpin>(segment);
}

}  // namespace engraving
