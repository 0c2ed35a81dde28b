// Plug-ins begin and end steps, and run the program's commands.
#include <algorithm>

#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/shell/commands/commands.h"
#include "app/shell/commands/menu_bar.h"
#include "app/shell/playback_asks.h"
#include "engine/store/undo/edits.h"

namespace {

constexpr Command kCommandsBetweenSteps[] = {command("undo"), command("redo"), command("save"),
                                             command("svas"), command("rvrt"), command("clos"),
                                             command("quit")};

// As the item looks when its menu opens. A command that stands in no menu goes by its rule.
bool can_be_chosen(Command code) {
    if (platform::Menu* menu = platform::menu(platform::place_of(code).menu)) {
        AdjustMenus(*menu);
        const platform::MenuItem* item = menu->find(code);
        return item && item->enabled && !item->hidden;
    }
    const CommandRule* rule = RuleOf(code);
    return rule && (!rule->offered || rule->offered()) && (!rule->enabled || rule->enabled()) &&
           (rule->during_playback || !GetPlaybackIsActive());
}

}  // namespace

uint32_t PX_StartTamsorEdit(const char* name) {
    return ServePlugIn(PlugInNeeds::kDocument, [&]() -> uint32_t {
        if (!name) return 0;
        StartPlugInStep(0, name);
        return GetCurrentUndoID();
    });
}
int32_t PX_EndTamsorEdit() {
    return ServePlugIn(PlugInNeeds::kNothing, [] { return int32_t(EndPlugInStep()); });
}
uint32_t PX_CancelTamsorEdit() {
    return ServePlugIn(PlugInNeeds::kNothing,
                       [] { return CancelPlugInStep() ? std::max(GetCurrentUndoID(), 1u) : 0; });
}

int32_t PX_ExecuteMenuItem(uint32_t code) {
    return ServePlugIn(PlugInNeeds::kNothing, [&] {
        // The tool for regions that older plug-ins know has become the selection tool.
        const auto wanted = Command(code == uint32_t(command("TOEd")) ? command("TOSe") : code);
        ReopenToolForPlugIn();
        if (std::ranges::count(kCommandsBetweenSteps, wanted)) EndAllPlugInSteps();
        return int32_t(wanted > 0 && can_be_chosen(wanted) && DoMenuCommand(wanted));
    });
}

const HostCalls kStepCalls([](TamsorFuncs& table) {
    table.PX_StartTamsorEdit = PX_StartTamsorEdit;
    table.PX_EndTamsorEdit = PX_EndTamsorEdit;
    table.PX_CancelTamsorEdit = PX_CancelTamsorEdit;
    table.PX_ExecuteMenuItem = PX_ExecuteMenuItem;
});
