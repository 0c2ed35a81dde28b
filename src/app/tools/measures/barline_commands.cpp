// The right barlines of the selected region's measures, or else of those whose handles are selected.

#include <algorithm>

#include "app/editing/current_region.h"
#include "app/shell/commands/commands.h"
#include "app/tools/measures/measure_handles.h"
#include "app/tools/regions/edit_select_tool.h"
#include "engine/layout/asks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/time/regions.h"
#include "engine/store/undo/edits.h"
#include "texts/1200-measure-edits.h"

namespace {

// Of a rest that stands for several measures, only the last one has a barline.
std::vector<int16_t> MeasuresWithSelectedBarline() {
    std::vector<int16_t> measures;
    if (IsRegionSelected()) {
        for (const int16_t measure : RegionMeasures(GetCurrentRegion(false)))
            if (measures.empty() || measure > measures.back())
                measures.push_back(LastMeasureShownWith(measure));
    } else {
        for (const SELECTIONS& handle : SelectedHandles(MeasureHandle::kWidth))
            measures.push_back(LastMeasureShownWith(int16_t(handle.cmper1)));
    }
    return measures;
}

void DoMeasBarlineStyle(int16_t measure, Barline kind) {
    MSPEC record;
    if (!record.LoadMSPEC(measure)) return;
    record.SetBarline(false, kind);
    record.SaveMSPEC();
}

CommandRule BarlineCommand(Command code, Barline kind) {
    return {.code = code,
            .run =
                [kind] {
                    Edit edit(kUndoChangeBarline, TTID_Measure);
                    for (const int16_t measure : MeasuresWithSelectedBarline())
                        DoMeasBarlineStyle(measure, kind);
                    edit.end();
                    NewUpdateMusicView(kUpdateSoon);
                },
            .enabled = [] { return !MeasuresWithSelectedBarline().empty(); },
            .checked =
                [kind] {
                    const std::vector<int16_t> measures = MeasuresWithSelectedBarline();
                    return !measures.empty() && std::ranges::all_of(measures, [kind](int16_t measure) {
                        return MSPEC(measure).GetBarline(false) == kind;
                    });
                }};
}

const Commands kBarlineCommands{
    BarlineCommand(command("xMbI"), kNoBarline),     BarlineCommand(command("xMbN"), kNormalBarline),
    BarlineCommand(command("xMb2"), kDoubleBarline), BarlineCommand(command("xMbS"), kThickBarline),
    BarlineCommand(command("xMbF"), kFinalBarline),
};

}  // namespace
