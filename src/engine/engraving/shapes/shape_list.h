#pragma once

#include <functional>
#include <vector>

#include "engine/score/marks/smart_shape.h"

struct SSYSDISPINFO;

// A smart shape that a system shows, and the mark that it was found by.
struct SS_LIST_ELEM {
    SMARTSHAPE shape;
    uint16_t centre = 0;  // only when all its marks there name one: that of the first
    int16_t measure = 0;
};
using SmartShapeList = std::vector<SS_LIST_ELEM>;

// Each shape once, in the order of their numbers. It takes as long as the system's measures have marks.
SmartShapeList CreateSSysSmartShapeList(const SSYSDISPINFO& system);

// The same for some of the measures (0: from the first, to the last), and the marks that a filter lets pass.
using ShapeMarkFilter = std::function<bool(uint16_t shape, uint16_t centre)>;
SmartShapeList CreateSSysSmartShapeListExt(const SSYSDISPINFO& system, int16_t first, int16_t last,
                                           const ShapeMarkFilter& filter);
