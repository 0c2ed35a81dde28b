#pragma once

namespace platform {
struct Event;
}

namespace transport {

bool is_plain_space(const platform::Event& key);
// False for the repeats of a space bar that is held.
bool is_new_press(const platform::Event& space);
// The space bar is held for a click, so its release starts nothing.
void spend_space_on_click();

}  // namespace transport
