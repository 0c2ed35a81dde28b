#include "app/shell/palettes/palette.h"

#include <algorithm>
#include <string>

#include "app/shell/current_tool.h"
#include "platform/files/resources.h"

namespace {

// Takes the text up to the mark, and the mark, from the front.
std::string_view TakeUpTo(std::string_view& text, char mark) {
    const std::string_view front = text.substr(0, text.find(mark));
    text.remove_prefix(std::min(front.size() + 1, text.size()));
    return front;
}

ToolButton ReadButton(std::string_view line) {
    ToolButton button;
    button.tool = TMXTOOLID(std::stoi(std::string(TakeUpTo(line, '\t'))));
    for (const char letter : TakeUpTo(line, '\t')) button.command = button.command << 8 | letter;
    button.name = TakeUpTo(line, '\t');
    button.icon = line;
    return button;
}

}  // namespace

Palette Palette::Load(int16_t id) {
    std::string_view packed = platform::resource("palettes", id);
    Palette palette;
    palette.title = TakeUpTo(packed, '\n');
    while (!packed.empty()) palette.buttons.push_back(ReadButton(TakeUpTo(packed, '\n')));
    return palette;
}

void Palette::Arrange(const std::vector<TMXTOOLID>& order) {
    std::ranges::stable_sort(buttons, {},
                             [&](const ToolButton& b) { return std::ranges::find(order, b.tool); });
}

std::vector<TMXTOOLID> Palette::Order() const {
    std::vector<TMXTOOLID> order;
    for (const ToolButton& button : buttons) order.push_back(button.tool);
    return order;
}

ToolButton GetToolButton(TMXTOOLID tool) {
    for (const ToolButton& button : Palette::Load(PaletteOf(tool)).buttons)
        if (button.tool == tool) return button;
    return {};
}
