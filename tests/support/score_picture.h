#pragma once

#include <string>

class EPage;

namespace support {

// Draws the current document and saves the picture as build/check/pictures/NAME.png. The page then tells what lies
// where. As long as documents have no pages, all music stands in one line.
void draw_page(EPage& page, int16_t number, float percent, const std::string& name);

}  // namespace support
