// Moving one mark among those on every note of 30 staves by 500 measures.
#include <chrono>
#include <stdexcept>

#include "app/editing/notes/articulation_places.h"
#include "app/shell/current_tool.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/life/start_up.h"
#include "app/shell/music_view.h"
#include "app/tools/articulations/articulation_handles.h"
#include "app/tools/selection_table.h"
#include "engine/score/marks/articulations.h"
#include "engine/score/time/regions.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "platform/robot.h"
#include "support/bench.h"
#include "support/dragging.h"
#include "support/open_score.h"

namespace {

constexpr int kMarkSteps = 40;
constexpr double kMarkFrame = 16;  // milliseconds

double time_of_step(const std::function<void(int)>& step) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < kMarkSteps; ++i) step(i);
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
           kMarkSteps;
}

void mark_all_notes(int16_t measures) {
    const StUndoOff off;
    ARTICULATION accent;
    accent.SetOrvenaFontMain({kMusicFontID, 24, 0}), accent.set_main_character('>');
    accent.articFlags = kArticulationAutoHeight | kArticulationCentred, accent.defVert = 16;
    accent.SaveArticulation(1);
    if (!AddArticulation(MakeStackRegion(0, 1, measures), 1)) throw std::logic_error("No marks.");
    NewUpdateMusicView(kUpdateNow);
}

BENCHES {
    constexpr int16_t kMeasures = 500;
    InitApp();
    bench::open_orchestral_score(kMeasures);
    mark_all_notes(kMeasures);
    SetCurrentTool(TTID_Articulation);
    platform::run_waiting();
    MusicView& view = *GetCurrentMusicView();

    const double drawing = time_of_step([&](int) { view.Redraw(); });
    const double handles = time_of_step([](int) { BuildArticSelections(false); });
    bench::report("articulations: the handles of a page, against drawing it without them", handles,
                  drawing - handles);

    const auto place = [] { return ToViewPoint(SelectTable().all().at(2).GetDevicePoint()); };
    const platform::Point from = place();
    bench::report("articulations: a step of a drag", bench::time_of_drag_step(view, from), kMarkFrame);
    if (place() == from) throw std::logic_error("The drag has moved nothing.");
    bench::report("articulations: a nudge", time_of_step([](int) {
                      platform::robot::press_key(platform::kLeftKey), platform::run_waiting();
                  }),
                  kMarkFrame);
    Document::CloseAll();
    ExitApp();
}

}  // namespace
