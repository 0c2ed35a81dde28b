#pragma once

#include <string_view>

// For forms that are docked to the main window.

namespace platform {

class Control;
class Form;
class Window;

// Alt and a letter reach none of its items: those keys belong to the menus and the tools.
void take_keys_away(Form& form);

// Makes a palette a slim bar for the upper or the lower edge: its items stand close, and a grip at its left
// takes the place of its title.
void make_bar(Window& palette);

// An SVG file of resources/icons, 16 dots high and sharp at any scale; "currentColor" is the colour of words.
void set_icon(Control& button, std::string_view file);
void set_entry_icon(Control& popup, int entry, std::string_view file);

}  // namespace platform
