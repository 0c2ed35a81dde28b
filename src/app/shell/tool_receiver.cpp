#include "app/shell/tool_receiver.h"

#include "app/shell/current_tool.h"

bool ToolReceiver::IsButtonOn(TMXTOOLID button) const { return GetChosenTool(PaletteOf(button)) == button; }

bool ToolReceiver::Reset() {
    const bool closed = DoToolExit(kSuspendTool);
    return DoToolInit(kSuspendTool) && closed;
}
