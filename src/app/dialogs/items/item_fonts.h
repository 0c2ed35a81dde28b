#pragma once

#include <cstdint>

#include "app/dialogs/handle.h"

namespace platform {
class Font;
}

// Other letters than the desktop's, as platform::text_style has them; the rows make room.

void SetDlgItemFont(EDLG dialog, int16_t item, const platform::Font& font);
void SetDlgFont(EDLG dialog, const platform::Font& font);
