#include "app/settings/pages/adjusted_ranges.h"
#include "app/settings/pages/asks.h"
#include "app/tools/selection_table.h"

void UpdateSelectedSystemHandles() {
    constexpr int16_t kSystemHandleTag = 223;
    SELTABLE& table = SelectTable();
    table.deselect();
    for (SELECTIONS& handle : table.all())
        handle.active = handle.tag == kSystemHandleTag && handle.cmper2 == 0 &&
                        handle.cmper1 >= AdjustSysStart && handle.cmper1 <= AdjustSysEnd;
    table.sel_update();
}
