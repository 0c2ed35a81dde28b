#pragma once

#include <memory>

#include "app/shell/current_tool.h"

// The base of every tool. A tool overrides the handlers of tool_receiver.h that it needs, and registers
// itself in its own file:
//
//     class MeasureTool : public TamsorTool {
//     public:
//         MeasureTool() : TamsorTool({.id = TTID_Measure, .menu = 419, .keeps_region = true}) {}
//     private:
//         bool DoMouseClickHandler(const TM_MOUSECLICK_DATA& click) override;
//     };
//     const RegisteredTool<MeasureTool> registered;
//
// A tool with palettes of its own is one object for all their buttons.
class TamsorTool : public ToolReceiver {
public:
    bool DoToolInit(TOOL_INIT_MODE mode) final;
    bool DoToolExit(TOOL_INIT_MODE mode) final;
    void DoMenuShowHide(bool show) final;

protected:
    explicit TamsorTool(const Traits& traits) : ToolReceiver(traits) {}

    // False refuses: the tool stays closed.
    virtual bool DoToolInitHandler(TOOL_INIT_MODE) { return true; }
    virtual bool DoToolExitHandler(TOOL_INIT_MODE) { return true; }

private:
    bool Dispatch(const std::function<bool()>& handler, bool needs_open_tool) final;
    bool Open(TOOL_INIT_MODE mode);
};

namespace tools {
// Of two tools with one id, the later one counts while it is there.
void Register(TamsorTool& tool);
void Unregister(TamsorTool& tool);
}  // namespace tools

// The one object of a tool's class. At namespace scope it is made before the program starts, so a tool's
// constructor does no more than name its traits.
template <class Tool>
class RegisteredTool {
public:
    RegisteredTool() { tools::Register(*tool_); }
    ~RegisteredTool() { tools::Unregister(*tool_); }

    Tool& operator*() const { return *tool_; }
    Tool* operator->() const { return tool_.get(); }

private:
    const std::unique_ptr<Tool> tool_ = std::make_unique<Tool>();
};
