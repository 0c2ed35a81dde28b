// Plug-ins use the program's edits of measures, and have the result laid out.
#include <algorithm>

#include "app/editing/measures/measures.h"
#include "app/editing/measures/rebar.h"
#include "app/editing/notes/entry_actions.h"
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/music/all_layers.h"
#include "app/plugins/plug_in.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/score/time/regions.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/utility/scoped_value.h"

int32_t PX_InsertMeasures(int16_t measure, int16_t count, int32_t shows, uint32_t version) {
    if (version < PX_VERSION_11 || measure < 1 || count < 1) return 0;
    return ServePlugIn(PlugInNeeds::kChanges,
                       [&] { return int32_t(MMInsertMeasures(count, measure, shows != 0)); });
}

int32_t PX_DeleteMeasures(int16_t measure, int16_t count, int32_t shows, uint32_t version) {
    if (version < PX_VERSION_11 || measure < 1 || count < 1) return 0;
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        const int last = std::min(measure + count - 1, int(CountMeasures()));
        return int32_t(measure <= last &&
                       MMDeleteRegion(MakeStackRegion(kScoreStaves, measure, int16_t(last)), shows != 0));
    });
}

int32_t PX_RebarRegion(const EREGION* given, uint16_t stops, int32_t rebeams, int32_t fills_empty_measures,
                       int32_t) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        const StAllLayersShown all;
        const auto region = RegionOfPlugIn(given);
        return int32_t(region && MMReBarMusic(*region, {.stops = stops,
                                                        .rebeam = rebeams != 0,
                                                        .fill_empty = fills_empty_measures != 0}));
    });
}

int32_t PX_RebeamRegion(const EREGION* given, const PXMetre* metre) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        const auto region = RegionOfPlugIn(given);
        if (!region) return 0;
        std::optional<TIMESIG> beats;
        if (metre) {
            beats.emplace();
            beats->beats = metre->beats, beats->beatDur = metre->beat, beats->flags = metre->flags;
        }
        RebeamRegion(*region, beats);
        return 1;
    });
}

int32_t PX_UpdateLayout(int16_t measure, int16_t without_spacing) {
    return ServePlugIn(PlugInNeeds::kChanges, [&] {
        const StValue spacing(RecalcGlobals.respace, uint8_t(without_spacing ? 0 : RecalcGlobals.respace));
        recalc(curIUpage, std::max<int16_t>(FindPage(measure), 1), false, -1, true);
        return 1;
    });
}

int32_t PX_RedrawMusic() {
    return ServePlugIn(PlugInNeeds::kDocument, [] {
        UnpackGlobals();
        ShowWhatPlugInsChanged();
        return 1;
    });
}

const HostCalls kMeasureCalls([](TamsorFuncs& table) {
    table.PX_InsertMeasures = PX_InsertMeasures;
    table.PX_DeleteMeasures = PX_DeleteMeasures;
    table.PX_RebarRegion = PX_RebarRegion;
    table.PX_RebeamRegion = PX_RebeamRegion;
    table.PX_UpdateLayout = PX_UpdateLayout;
    table.PX_RedrawMusic = PX_RedrawMusic;
});
