#include <algorithm>
#include <vector>

#include "app/tools/edition.h"
#include "app/tools/tool.h"

namespace {

class NullTool : public TamsorTool {
public:
    NullTool() : TamsorTool({}) {}

private:
    bool DoToolExitHandler(TOOL_INIT_MODE) override { return false; }
};

// The latest first.
std::vector<TamsorTool*>& Registered() {
    static std::vector<TamsorTool*> tools;
    return tools;
}

TamsorTool* Find(TMXTOOLID id) {
    const TMXTOOLID parent = GetToolParent(id);
    const auto found = std::ranges::find(Registered(), parent == TTID_None ? id : parent, &TamsorTool::id);
    return found == Registered().end() ? nullptr : *found;
}

}  // namespace

void tools::Register(TamsorTool& tool) { Registered().insert(Registered().begin(), &tool); }

void tools::Unregister(TamsorTool& tool) { std::erase(Registered(), &tool); }

ToolReceiver& GetTamsorToolFromID(TMXTOOLID id) {
    static NullTool none;
    TamsorTool* tool = Find(id);
    return tool ? *tool : none;
}

bool IsToolOffered(TMXTOOLID id) {
    const TamsorTool* tool = Find(id);
    return tool && IsToolSupported(tool->id()) && (id == tool->id() || tool->OffersButton(id));
}
