// Edit > Select Region.

#include "app/editing/current_region.h"
#include "app/editing/region_highlight.h"
#include "app/settings/select_region_dialog.h"
#include "app/shell/commands/commands.h"
#include "app/shell/current_tool.h"

namespace {

const ToolReceiver::Traits& chosen_tool_traits() { return GetTamsorToolFromID(GetChosenTool()).traits(); }

void select_typed_region() {
    TMXREGION region = GetCurrentRegion(false);
    if (region.IsOrvenaRegionEmpty()) region.start.list = region.end.list = GetViewStaffList();
    CurrentTool().DoRegionChangePrepare();
    if (SetSelectDialog(region, chosen_tool_traits().whole_measures)) SelectRegion(region);
    CurrentTool().DoRegionChangeDone();
}

const Commands kSelectRegionCommand{
    {.code = command("SelR"),
     .run = select_typed_region,
     .enabled = [] { return DocumentInFront() && chosen_tool_traits().shows_region; }},
};

}  // namespace
