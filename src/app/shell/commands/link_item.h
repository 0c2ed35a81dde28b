#pragma once

#include <cstdint>
#include <string>

#include "app/dialogs/handle.h"

// Words in a "drawn" item that open a page when they are clicked. Without an address the item is hidden.
void ShowLinkItem(EDLG dialog, int16_t item, int32_t words, const std::string& address);
