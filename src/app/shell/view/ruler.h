#pragma once

#include "platform/windows/view.h"
#include "platform/windows/windows.h"

class MusicView;

namespace shell {

// Measures along an edge of the view from the music's origin, in the unit that a person has chosen.
class Ruler : public platform::View {
public:
    static constexpr double kThickness = 20;

    Ruler(const MusicView& view, platform::Axis axis);
    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;

private:
    const MusicView& view_;
    platform::Axis axis_;
};

}  // namespace shell
