#pragma once

#include <cstdint>
#include <string_view>

#include "platform/geometry.h"

namespace platform {

class Control;
class View;

// Does what a person would: for tests, also without a display. Every act waits in the event loop until it is
// its turn, so what a nested loop is to see can be queued before the loop starts. run_waiting() lets them
// happen.
namespace robot {

void click(const View& view, Point place, uint16_t modifiers = 0, int clicks = 1);
// Presses at the first place, moves to the second in a few steps and releases there.
void drag(const View& view, Point from, Point to, uint16_t modifiers = 0);
void move(const View& view, Point to, uint16_t modifiers = 0);
// The two ends of a drag that takes its time.
void press(const View& view, Point place, uint16_t modifiers = 0);
// The second press of a double click, which is held.
void click_and_press(const View& view, Point place);
void release(const View& view, Point place, uint16_t modifiers = 0);
void wheel(const View& view, Point place, double down, uint16_t modifiers = 0);

// On an item of a dialog.
void click(const Control& item, uint16_t modifiers = 0, int clicks = 1);
// As if it were dragged there from another program.
void drop_color(const Control& item, Color color);

// To whoever has the keys. Codes as in event.h.
void press_key(uint16_t key, uint16_t modifiers = 0);
void type(std::u32string_view text);
// As an input method does: shows unfinished text, and hands over finished text (UTF-8). Nothing happens where
// none is wanted.
void compose(std::string_view text);
void commit(std::string_view text);

// Picks the item of this command from the menu that is open, or else from the menu bar. Nothing happens when
// it is disabled.
void choose_command(int32_t command);
void close_menu();

}  // namespace robot
}  // namespace platform
