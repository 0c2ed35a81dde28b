#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/display/overlay.h"

// What one owner shows above the music of whichever view is current. Tools outlive their views; this may too.
class PageOverlay {
public:
    // In the place of what it showed before, there or in another view.
    void Show(std::vector<OverlayItem> items);
    void Hide() { items_.reset(); }

private:
    std::unique_ptr<OverlayItems> items_;
};

// A place in the current view, as the overlay wants it.
FPOINT ToOverlay(EHPOINT device);
EFRECT ToOverlay(const EHRECT& device);

// Of rubber bands and crosshairs.
inline constexpr ECOLOR kGuideColor{0x2F00, 0x6F00, 0xDE00};
std::vector<OverlayItem> RubberBand(const EHRECT& device);
