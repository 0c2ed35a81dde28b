#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/styled_lines.h"
#include "engine/graphics/paths/shape_path.h"

namespace engraving {
namespace {

class CustomLine : public SSDRAWCONTEXT {
public:
    using SSDRAWCONTEXT::SSDRAWCONTEXT;

    void draw() const override {
        SSLINESTYLE style;
        if (!style.LoadSmartShapeLineStyle(shape_.lineStyle)) return;
        BuildSmartLine(start(), level_end(), segment_.type, aspect, style)
            .ProcessPath(start().x, start().y, true);
    }
};

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> new_custom_line(const ShapeSegment& segment) {
    return std::make_unique<CustomLine>(segment);
}

}  // namespace engraving
