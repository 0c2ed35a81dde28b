#pragma once

#include <string_view>

#include "app/dialogs/handle.h"

struct ORVENAFONT;
class TEXT_STYLE_MASK;

// What the care of documents needs of the rooms above.

// ---- app/settings, see choosers/font_dialog.h
bool FontDialog(WindowRef parent, ORVENAFONT* font, std::string_view sample, bool size_editable,
                bool effects_editable);
bool MultipleFontDialog(WindowRef parent, ORVENAFONT* font, std::string_view sample,
                        const TEXT_STYLE_MASK* same, TEXT_STYLE_MASK* chosen, bool keep_mixed,
                        bool size_editable, bool effects_editable);

// ---- app/devices
bool AllowMultipleAudioTracks();
