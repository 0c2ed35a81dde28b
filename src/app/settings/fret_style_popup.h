#pragma once

#include <cstdint>

class UPopupValueMenu;

// The document's fret styles by their names; each entry stands for its number.
void BuildStylePopup(UPopupValueMenu& popup, uint16_t chosen);
