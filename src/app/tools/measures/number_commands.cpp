// Commands on measure numbers: those of the Measure menu, and of a number's context menu.

#include <algorithm>

#include "app/editing/current_region.h"
#include "app/shell/commands/commands.h"
#include "app/tools/measures/measure_handles.h"
#include "app/tools/measures/number_places.h"
#include "app/tools/regions/edit_select_tool.h"

namespace {

bool HasNumbers() { return !SelectedHandles(MeasureHandle::kNumber).empty(); }
bool HasRegionOrNumbers() { return IsRegionSelected() || HasNumbers(); }

void ShowNumbers() {
    if (IsRegionSelected())
        ShowMeasureNumbers(GetCurrentRegion(false));
    else
        ShowHideMeasNumb(kNumberForced);
}

CommandRule ShowCommand(Command code, NumberShown shown) {
    const auto all_are_so = [shown] {
        return HasNumbers() && std::ranges::all_of(SelectedHandles(MeasureHandle::kNumber),
                                                   [shown](const SELECTIONS& handle) {
                                                       return GetMeasNumbShow(handle) == shown;
                                                   });
    };
    return {.code = code,
            .run = [shown] { ShowHideMeasNumb(shown); },
            .enabled = HasNumbers,
            .checked = all_are_so};
}

const Commands kNumberCommands{
    {.code = command("MNSh"), .run = ShowNumbers, .enabled = HasRegionOrNumbers},
    {.code = command("MNHd"), .run = DoForceHideMeasNumberSelection, .enabled = HasNumbers},
    {.code = command("MNDf"),
     .run = [] { RestoreMeasureNumbers(GetCurrentRegion(false)); },
     .enabled = HasRegionOrNumbers},
    {.code = command("xMNr"), .run = DoForceResetMeasNumberSelections, .enabled = HasNumbers},
    ShowCommand(command("xMNg"), kNumberByRegion),
    ShowCommand(command("xMNs"), kNumberForced),
    {.code = command("xMNx"), .run = DoForceHideMeasNumberSelection, .enabled = HasNumbers},
};

}  // namespace
