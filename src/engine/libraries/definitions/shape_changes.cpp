#include "engine/libraries/definitions/shape_changes.h"

#include "engine/graphics/paths/shape_path.h"
#include "engine/graphics/paths/shape_records.h"

void ChangeShapeInstructions(PathCode code, const std::function<void(PATHDATA* values)>& change) {
    for (int16_t shape = 0; SHAPEDEF::Sweep(shape);) {
        const EGraphicsPath before(shape);
        EGraphicsPath path = before;
        for (int32_t index = 0; index < path.instructions.count(); ++index)
            if (path.instructions[index].code == code) change(path.GetPathData(index));
        if (path != before) path.SaveShape(shape);
    }
}
