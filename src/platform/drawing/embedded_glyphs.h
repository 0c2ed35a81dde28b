#pragma once

// For the platform room alone. In a PDF, characters are set as text: the file holds each shape once, and its
// words can be searched.

#include <QPainter>
#include <string_view>

#include "platform/drawing/fonts.h"

namespace platform {

// Both answer false, and paint nothing, on other devices and for what no font has.
bool embed_glyph(QPainter& painter, const Font& font, uint32_t glyph, QPointF origin, QColor color);
bool embed_text(QPainter& painter, const Font& font, std::u16string_view text, QPointF origin, QColor color);

}  // namespace platform
