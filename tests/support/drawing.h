#pragma once

#include <string>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "platform/drawing/images.h"

namespace support {

// An image to draw on in document units, white at first. The document's origin is its lower left corner.
//
//     Drawing drawing(200, 100, 400);                      // OVPU, at 400 %
//     GetGraphicsContext().EGC_Line(0, 0, OVPU(50), OVPU(50));
//     drawing.save("diagonal");                            // build/check/pictures/diagonal.png
class Drawing {
public:
    Drawing(OVPU width, OVPU height, float percent = 100);
    ~Drawing();

    const platform::Image& image() const { return image_; }
    // The dot at a place in the document.
    platform::Color dot(OVPU x, OVPU y) const;
    void save(const std::string& name) const;

private:
    GState before_;
    platform::Image image_;
    platform::Canvas canvas_;
    PaintScope paint_;
};

}  // namespace support
