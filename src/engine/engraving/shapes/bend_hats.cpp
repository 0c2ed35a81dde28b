#include <cmath>

#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/slurs.h"
#include "engine/engraving/shapes/strokes.h"
#include "engine/store/options/option_variables.h"

namespace engraving {
namespace {

// A bend on an ordinary staff: a pointed slur. Its first control point is the tip.
class BendHat : public SSDRAWCONTEXT_SLUR {
public:
    explicit BendHat(const ShapeSegment& segment) : SSDRAWCONTEXT_SLUR(segment) {
        direction = shape_.bend_direction();
    }

    void draw() const override { stroke_polyline({start(), points.controls[0], end()}, DefSmartLineWidth); }
    std::vector<EPOINT> handles() const override {
        return {midpoint(start(), end()), end(), points.controls[0], start()};
    }

private:
    void place_controls() override {
        const std::optional<SSCTLPTADJ> by_hand = controls_by_hand();
        points.controlsAdjusted = by_hand.has_value();
        const double height =
            by_hand ? by_hand->y1 : double(direction == kShapeAbove ? DefCrescHeight : -DefCrescHeight);
        const double angle = std::atan2(double(end().y - start().y), double(end().x - start().x));
        const EPOINT middle = midpoint(start(), end());
        points.controls[0] = {middle.x - OVPU(height * std::sin(angle)),
                              middle.y + OVPU(height * std::cos(angle))};
    }
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_bend_hat(const ShapeSegment& segment) {
    return std::make_unique<BendHat>(segment);
}

}  // namespace engraving
