// Plug-ins select music, bring it into sight, and have it played.
#include "app/editing/current_region.h"
#include "app/mixer/transport/click_play.h"
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/plug_in.h"
#include "app/settings/choosers/listen_dialogs.h"
#include "app/shell/current_view.h"
#include "app/shell/view_positions.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"

int32_t PX_SetCurERegionMac(const EREGION* given) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        const auto region = RegionOfPlugIn(given);
        if (region) SetCurrentRegion(*region);
        return int32_t(region.has_value());
    });
}

int32_t PX_GetCurERegions(void*, EREGION* selection, EREGION* score) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        const RegionsForPlugIn regions = PXMI_GetRegions();
        if (selection) *selection = regions.selection;
        if (score) *score = regions.score;
        return int32_t(regions.is_any_selected());
    });
}

int32_t PX_ScrollTo(int16_t measure, int16_t staff) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        if (!MSPEC::Exist(measure)) return 0;
        if (staff > 0)
            MoveToMeasure(staff, measure);
        else if (GetTmxView() == kPageView)
            SetPageScrollVal(FindPage(measure), kScrollAndRedraw);
        else
            SetMeasureScrollVal(measure, kScrollAndRedraw);
        return 1;
    });
}

int32_t PX_Playback(int16_t first_measure, int16_t last_measure, int16_t staff, uint16_t list) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        if (!MSPEC::Exist(first_measure) || last_measure < 0) return 0;
        const bool plays_all = !last_measure || last_measure >= CountMeasures();
        PLAY_now(staff, first_measure, plays_all ? int16_t(0) : int16_t(last_measure + 1), list, false);
        return 1;
    });
}

int32_t PX_ListenToMidi(void*, PXMidiMessage* message) {
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        const auto heard = message ? ListenMIDIEvent(nullptr) : std::nullopt;
        if (heard) *message = {heard->virtChan, heard->status, {heard->data1, heard->data2}};
        return int32_t(heard.has_value());
    });
}

const HostCalls kViewCalls([](TamsorFuncs& table) {
    table.PX_SetCurERegionMac = PX_SetCurERegionMac;
    table.PX_GetCurERegions = PX_GetCurERegions;
    table.PX_ScrollTo = PX_ScrollTo;
    table.PX_Playback = PX_Playback;
    table.PX_ListenToMidi = PX_ListenToMidi;
});
