// Plug-ins tell how far their work is.
#include <algorithm>
#include <memory>
#include <vector>

#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/plug_in.h"
#include "app/shell/message_bar.h"
#include "engine/utility/abort.h"

namespace {

std::vector<std::unique_ptr<PROGRESSDATA>> reports;

auto find_report(void* handle) {
    return std::ranges::find_if(reports, [&](const auto& report) { return report.get() == handle; });
}

}  // namespace

void plugins::end_reports() { reports.clear(); }

void* PX_StartMassEdit(const EREGION* given, int32_t count) {
    return ServePlugIn(PlugInNeeds::kChanges, [&]() -> void* {
        const auto region = RegionOfPlugIn(given);
        if (given && !region) return nullptr;
        reports.push_back(std::make_unique<PROGRESSDATA>());
        reports.back()->StartMassEdit(region ? &*region : nullptr, count);
        return reports.back().get();
    });
}

int32_t PX_MassEditProgress(void* handle, int16_t work, int16_t staff, int16_t measure, int16_t layer) {
    if (!handle) return 1;
    return ServePlugIn(PlugInNeeds::kDocument, [&] {
        const auto report = find_report(handle);
        return int32_t(report != reports.end() &&
                       (*report)->EditProgress(kAbortByKeys, work, staff, measure, layer, true));
    });
}

int32_t PX_EndMassEdit(void* handle, int16_t cancel) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        const auto report = find_report(handle);
        if (report == reports.end()) return 0;
        (*report)->EndMassEdit(!cancel);
        reports.erase(report);
        if (cancel) CancelPlugInStep();
        return 1;
    });
}

const HostCalls kProgressCalls([](TamsorFuncs& table) {
    table.PX_StartMassEdit = PX_StartMassEdit;
    table.PX_MassEditProgress = PX_MassEditProgress;
    table.PX_EndMassEdit = PX_EndMassEdit;
});
