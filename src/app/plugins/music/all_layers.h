#pragma once

#include "engine/score/frames/layers.h"

// Also while the person works in one that alone is shown.
class StAllLayersShown {
public:
    StAllLayersShown() { SetShowCurrentLayerOnly(false); }
    ~StAllLayersShown() { SetShowCurrentLayerOnly(one_only_); }
    StAllLayersShown(const StAllLayersShown&) = delete;
    StAllLayersShown& operator=(const StAllLayersShown&) = delete;

private:
    const bool one_only_ = GetShowCurrentLayerOnly();
};
