// Moving a point in a shape of 200 objects, in the dialog that draws shapes.
#include <stdexcept>

#include "app/dialogs/answers.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/tools/shape_editor/shape_designer.h"
#include "engine/store/undo/edits.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "platform/windows/view.h"
#include "support/bench.h"
#include "support/dragging.h"

namespace {

constexpr int kDrawnObjects = 200;
constexpr double kShapeStepLimit = 16;  // milliseconds

// Curves in rows, the first of them at the origin.
int16_t store_many_curves() {
    constexpr OVPU kStep = 10;
    EGraphicsPath path;
    for (int i = 0; i < kDrawnObjects; ++i) {
        path.Append_st_startobject(OVPU(i % 10 * 40), OVPU(i / 10 * -12));
        path.Append_st_curve(kStep, kStep, kStep, 0, kStep, -kStep);
        path.Append_st_stroke();
    }
    path.Append_End();
    return path.SaveShape(0);
}

BENCHES {
    InitApp();
    Document::OpenDocument({}, kNewFromDefaultFile);
    Edit edit(0);
    int16_t shape = store_many_curves();
    edit.end();
    const DialogScripts scripts({[](EDLG dialog) {
        platform::run_waiting();
        auto& area = *dynamic_cast<platform::DrawnControl&>(*dialog.form()->item(3)).view();
        const platform::Point origin{area.width() / 4, area.height() / 2};
        platform::robot::click(area, origin), platform::run_waiting();
        bench::report("shapes: a step of a point among 200 objects", bench::time_of_drag_step(area, origin),
                      kShapeStepLimit);
        press(dialog, 1);
    }});
    const EGraphicsPath before(shape);
    ShapeDesigner(shape, kExpressionShape).DoModal();
    if (EGraphicsPath(shape) == before) throw std::logic_error("The drag has moved nothing.");
    Document::CloseAll();
    ExitApp();
}

}  // namespace
