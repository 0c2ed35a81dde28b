#include "support/drawing.h"

#include <cmath>

#include "support/support.h"

namespace support {

static platform::Image white_image(OVPU width, OVPU height, float percent) {
    const double dots = HardContext().dots_per_inch_x * percent / 28800;
    platform::Image image(int(std::ceil(width.value * dots)), int(std::ceil(height.value * dots)));
    image.fill(platform::kWhite);
    return image;
}

Drawing::Drawing(OVPU width, OVPU height, float percent)
    : before_(GState::CurGState),
      image_(white_image(width, height, percent)),
      canvas_(image_),
      paint_(canvas_, percent) {
    GState::CurGState.SetDeviceUpperLeft(0, 0);
    GState::CurGState.SetPageTop(HUNIT(image_.height()));
}

Drawing::~Drawing() {
    GState::CurGState.SetDeviceUpperLeft(before_.device_left, before_.device_top);
    GState::CurGState.SetPageTop(before_.page_top);
}

platform::Color Drawing::dot(OVPU x, OVPU y) const {
    const platform::Point p = HardContext().place(x.value, y.value);
    return image_.dot(int(p.x), int(p.y));
}

void Drawing::save(const std::string& name) const { image_.save(picture_path(name)); }

}  // namespace support
