#pragma once

#include <cstdint>
#include <string_view>

#include "app/dialogs/handle.h"

struct ORVENAFONT;
struct TEXTSTYLE;
class TEXT_STYLE_MASK;

// Dialogs that ask for a font of the current document, or for one of its characters. All answer true on OK
// and change nothing on Cancel. A font that the document lacks enters it on OK. Without a `sample` they show
// a text of their own.

bool FontDialog(WindowRef parent, ORVENAFONT* font, std::string_view sample = {}, bool size_editable = true,
                bool effects_editable = true);
bool FontDialog(WindowRef parent, int16_t* font, int16_t* size, uint16_t* effects,
                std::string_view sample = {}, bool size_editable = true, bool effects_editable = true);

// For several texts at once. `same` has the attributes in which they agree; `chosen` gets those that are to
// be applied to all. With `keep_mixed` a person can also leave an effect alone in which they agree.
bool MultipleFontDialog(WindowRef parent, ORVENAFONT* font, std::string_view sample,
                        const TEXT_STYLE_MASK* same, TEXT_STYLE_MASK* chosen, bool keep_mixed,
                        bool size_editable = true, bool effects_editable = true);

// Either of them for a whole style: the second when a mask is given. `full_style` adds tracking, baseline
// shift and superscript to the first. Without `with_spacing` the second doesn't ask for them.
bool CommonFontDialog(WindowRef parent, TEXTSTYLE* style, std::string_view sample,
                      const TEXT_STYLE_MASK* same, TEXT_STYLE_MASK* chosen, bool full_style,
                      bool size_editable, bool effects_editable, bool keep_mixed, bool with_spacing = true);

bool SYMBOL_dialog(WindowRef parent, uint8_t* character, const ORVENAFONT& font);
bool SYMBOL_dialog(WindowRef parent, uint8_t* character, int16_t font, int16_t size, uint16_t effects);

// Whether the machine has it.
bool DoesFontExist(std::string_view name);
bool DoesFontExist(int16_t font);
