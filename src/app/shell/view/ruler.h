#pragma once

#include <cstdint>
#include <functional>

#include "platform/windows/view.h"
#include "platform/windows/windows.h"

namespace shell {

// Measures along an edge of a drawing from its origin, in the unit that a person has chosen.
class Ruler : public platform::View {
public:
    static constexpr double kThickness = 20;

    struct Place {
        double zero;  // dots from the ruler's start to the origin
        int16_t percent;
    };

    Ruler(platform::Axis axis, std::function<Place()> place);
    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;

private:
    platform::Axis axis_;
    std::function<Place()> place_;
};

}  // namespace shell
