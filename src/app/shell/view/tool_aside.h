#pragma once

#include <optional>

#include "app/shell/current_tool.h"
#include "app/shell/music_view.h"

namespace shell {

// Suspends the tool until the end of the scope, if it is open in this view.
class ToolAside {
public:
    explicit ToolAside(const MusicView& view) {
        if (view.active() && GetOpenedToolID() != TTID_None) suspended_.emplace();
    }

private:
    std::optional<StSuspendTool> suspended_;
};

}  // namespace shell
