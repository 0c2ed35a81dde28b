#pragma once

#include "engine/graphics/paths/path_walk.h"

// For who only wants to know some of what a path consists of.
class PathListener : public PathReceiver {
public:
    void stroke(const PathFigure&) override {}
    void fill(int32_t, const MULTIPOLYCURVE&, int16_t) override {}
    void repeat(int32_t, uint8_t, DPOINT, DPOINT, float) override {}
    void character(const PathCharacter&) override {}
    void graphic(int32_t, int32_t, const EFRECT&) override {}
};
