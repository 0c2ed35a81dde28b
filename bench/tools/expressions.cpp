// Moving one expression that stands on all of 30 staves by 500 measures.
#include <stdexcept>

#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/shell/music_view.h"
#include "app/tools/edition.h"
#include "app/tools/expressions/expression_handles.h"
#include "app/tools/expressions/expression_moves.h"
#include "app/tools/selection_table.h"
#include "app/tools/tool.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "support/bench.h"
#include "support/dragging.h"
#include "support/open_score.h"
#include "support/score_marks.h"

namespace {

class ExpressionMover : public TamsorTool {
public:
    ExpressionMover() : TamsorTool({.id = TTID_Expression}) {}

private:
    bool DoToolInitHandler(TOOL_INIT_MODE) override { return BuildExpressionHandles(), true; }
    bool DoPostUpdateHandler() override { return BuildExpressionHandles(), true; }
    bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override {
        if (SelectTable().ClickHandles(click)) DragExpressions(click.point);
        return true;
    }
};

void put_words_on_all_staves(int16_t measures) {
    const StUndoOff off;
    for (int16_t measure = 1; measure <= measures; ++measure) {
        support::add_expression(measure, 0, 0, "dolce");
        MeasExprAssign assignment(measure, 0);
        assignment.staffOrList = 0;
        assignment.SaveExprAssign(measure, 0);
    }
    NewUpdateMusicView(kUpdateNow);
}

BENCHES {
    constexpr int16_t kMeasures = 500;
    constexpr double kFrame = 16;  // milliseconds
    const StWholeEdition whole;
    const RegisteredTool<ExpressionMover> tool;
    InitApp();
    bench::open_orchestral_score(kMeasures);
    put_words_on_all_staves(kMeasures);
    SetCurrentTool(TTID_Expression);
    platform::run_waiting();
    const platform::Point from = ToViewPoint(SelectTable().all().at(2).GetDevicePoint());
    bench::report("expressions: a step of a drag on 30 staves",
                  bench::time_of_drag_step(*GetCurrentMusicView(), from), kFrame);
    if (MeasExprAssign(1, 0).vertOffset == 0) throw std::logic_error("The drag has moved nothing.");
    Document::CloseAll();
    ExitApp();
}

}  // namespace
