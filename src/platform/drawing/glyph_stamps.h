#pragma once

// For the platform room alone.

#include <QPainter>

#include "platform/drawing/fonts.h"

namespace platform {

// Paints a glyph from a picture kept of it, which takes a fraction of the time that its outline does. The
// pictures lie a quarter of a dot apart, so that notes stand on their lines as exactly as the eye can tell.
// False where pictures won't do: on paper, turned, or large.
bool stamp_glyph(QPainter& painter, const Font::Face& face, uint32_t glyph, QPointF origin, double scale,
                 QColor color);

}  // namespace platform
