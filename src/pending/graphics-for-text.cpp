#include "engine/graphics/asks.h"

// Stored texts aren't laid out yet: shapes show without theirs.
EFRECT draw_shape_text(const ShapeText& text) { return EFRECT(text.at.x, text.at.y, text.at.x, text.at.y); }
