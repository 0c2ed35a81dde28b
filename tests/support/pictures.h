#pragma once

#include <string>

#include "engine/records/graphic_id.h"
#include "engine/records/placed_graphic.h"
#include "platform/drawing/images.h"
#include "platform/files/files.h"

namespace support {

// A TIFF file of one colour; answers its path.
platform::FilePath write_tiff(const platform::FilePath& path, platform::Color color, int width = 60,
                              int height = 40);
// Of this size, for a program in PostScript.
platform::FilePath write_eps(const platform::FilePath& path, const std::string& program, int width = 60,
                             int height = 40);

// A PICT file of one colour, "255 0 0". Another program makes it.
std::string pict(int width, int height, const std::string& color);

// Stores a placed picture of the file. A record without alignment or pages gets those of a new one.
GraphicID place_picture(GraphicID id, const platform::FilePath& file, TGRAPHIC record, bool embed = false);

// How many dots of about this colour an image has.
int dots_of(const platform::Image& image, platform::Color color);

}  // namespace support
