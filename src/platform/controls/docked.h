#pragma once

#include <string_view>

// For forms that are docked to the main window.

namespace platform {

class Control;
class Form;
class Window;

// Alt and a letter reach none of its items: those keys belong to the menus and the tools. A click into one of
// its fields selects what stands there, unless the field had the keys already.
void settle_in_dock(Form& form);

// Little room between its items and around them.
void stand_close(Form& form);

// Makes a palette a slim bar for the upper or the lower edge: its items stand close, and a grip at its left
// takes the place of its title.
void make_bar(Window& palette);

// An SVG file of resources/icons, 16 dots high and sharp at any scale; "currentColor" is the colour of words.
void set_icon(Control& button, std::string_view file);
void set_entry_icon(Control& popup, int entry, std::string_view file);

}  // namespace platform
