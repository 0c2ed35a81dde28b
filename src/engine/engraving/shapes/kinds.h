#pragma once

#include <memory>

#include "engine/engraving/shapes/draw_context.h"

// An empty context for a segment of any kind; null for kinds that aren't drawn.
std::unique_ptr<SSDRAWCONTEXT> NewSSDrawContext(const ShapeSegment& segment);
// One that has found where the segment lies; null when it can't be shown.
std::unique_ptr<SSDRAWCONTEXT> ResolveSmartShapeContext(const ShapeSegment& segment);

// One for each family of kinds, each in its file.
namespace engraving {
std::unique_ptr<SSDRAWCONTEXT> new_slur(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_hairpin(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_octave_line(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_trill(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_line(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_custom_line(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_glissando(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_tab_slide(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_bend_hat(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_bend_curve(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_hyphens(const ShapeSegment& segment);
std::unique_ptr<SSDRAWCONTEXT> new_word_extension(const ShapeSegment& segment);
}  // namespace engraving
