#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/records/tools.h"

struct ToolButton {
    TMXTOOLID tool = TTID_None;
    int32_t command = 0;    // of the menu item that chooses the same; 0: none
    std::string_view name;  // "Short name: what to do with it."
    std::string_view icon;  // SVG

    std::string_view short_name() const { return name.substr(0, name.find(':')); }
};

// A file of resources/palettes: all its buttons, whether their tools are offered or not.
struct Palette {
    std::string_view title;
    std::vector<ToolButton> buttons;

    // Empty when there is no such palette.
    static Palette Load(int16_t id);

    // These tools' buttons come first, in this order; tools that aren't here are passed over.
    void Arrange(const std::vector<TMXTOOLID>& order);
    std::vector<TMXTOOLID> Order() const;
};

// Empty for one that is on no palette.
ToolButton GetToolButton(TMXTOOLID tool);
// The whole name of a tool or a button.
inline std::string_view GetToolName(TMXTOOLID tool) { return GetToolButton(tool).name; }
