#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "app/dialogs/handle.h"

namespace platform {
class Canvas;
struct Rect;
}  // namespace platform

// A row of tiles in a "drawn" item of a dialog. A click or the arrow keys choose one.
struct ChoiceTiles {
    int count = 0;
    int chosen = 0;
    std::function<void(platform::Canvas& canvas, const platform::Rect& tile, int index)> engrave;
    std::function<void(int index)> on_choice;
    std::function<std::string(int index)> name = {};  // for screen readers
    std::function<void()> on_double_click = {};
};
void ShowChoiceTiles(EDLG dialog, int16_t item, ChoiceTiles tiles);
