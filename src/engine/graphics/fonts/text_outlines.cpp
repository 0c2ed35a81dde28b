#include "engine/graphics/fonts/text_outlines.h"

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/text_run.h"

platform::Path Text2Paths(std::u16string_view text, FPOINT at, const EROTATION& rotation, FPOINT* end) {
    EGraphicsContext& context = GetGraphicsContext();
    const TextRun run(context.font, text, kTextOfFont, {});
    const GlyphRun glyphs = run.glyphs();
    const platform::Font font = glyphs.font->font().with_size(glyphs.size);
    const platform::Point start = HardContext().place(at.x, at.y);
    const double cosine = rotation.GetCosTheta(kRotate), sine = rotation.GetSinTheta(kRotate);

    platform::Path path;
    for (const GlyphRun::Character& c : glyphs.characters)
        path.add(font.outline(glyphs.font->GetGlyphIndex(c.codes[0])),
                 {cosine, -sine, sine, cosine, start.x + c.x * cosine, start.y - c.x * sine});
    if (end) *end = context.EGC_RotatedStringWide(text, at, rotation, true);
    return path;
}
