#include "engine/engraving/shapes/shape_list.h"

#include <algorithm>
#include <tuple>

#include "engine/reports/drawn_system.h"
#include "engine/score/marks/smart_shape_marks.h"

SmartShapeList CreateSSysSmartShapeList(const SSYSDISPINFO& system) {
    return CreateSSysSmartShapeListExt(system, 0, 0, nullptr);
}

SmartShapeList CreateSSysSmartShapeListExt(const SSYSDISPINFO& system, int16_t first, int16_t last,
                                           const ShapeMarkFilter& filter) {
    if (system.lastMeasure < system.firstMeasure) return {};
    first = std::clamp(first, system.firstMeasure, system.lastMeasure);
    last = last ? std::clamp(last, first, system.lastMeasure) : system.lastMeasure;

    struct Found {
        uint16_t shape, centre;
        int16_t measure;
    };
    std::vector<Found> marks;
    for (int measure = first; measure <= last; ++measure)
        for (const SMARTSHAPEMEASMARK& mark : LoadSmartShapeMeasMarks(int16_t(measure)))
            if (!filter || filter(mark.shape, mark.centre))
                marks.push_back({mark.shape, mark.centre, int16_t(measure)});
    std::ranges::sort(marks, {},
                      [](const Found& f) { return std::tuple(f.shape, f.centre != 0, f.measure); });
    marks.erase(std::ranges::unique(marks, {}, &Found::shape).begin(), marks.end());

    SmartShapeList list;
    list.reserve(marks.size());
    for (const Found& mark : marks)
        if (SMARTSHAPE shape; shape.Load(mark.shape)) list.push_back({shape, mark.centre, mark.measure});
    return list;
}
