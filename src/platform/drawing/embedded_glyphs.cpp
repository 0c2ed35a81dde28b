#include "platform/drawing/embedded_glyphs.h"

#include <QGlyphRun>
#include <QPaintEngine>
#include <map>

#include "platform/drawing/fonts_inside.h"

namespace platform {

namespace {

constexpr size_t kMostSizedFonts = 200;

bool writes_pdf(const QPainter& painter) { return painter.paintEngine()->type() == QPaintEngine::Pdf; }

// A font of the right size spares the file a transform around each glyph.
const QRawFont& sized_font(const Font& font) {
    static auto& fonts = *new std::map<std::pair<const Font::Face*, double>, QRawFont>;
    if (fonts.size() > kMostSizedFonts) fonts.clear();
    const auto [found, is_new] = fonts.try_emplace({&font.face(), font.size()}, font.face().raw);
    if (is_new) found->second.setPixelSize(font.size());
    return found->second;
}

}  // namespace

bool embed_glyph(QPainter& painter, const Font& font, uint32_t glyph, QPointF origin, QColor color) {
    if (!writes_pdf(painter) || !glyph || font.size() < 1) return false;
    const QPointF place;
    QGlyphRun run;
    run.setRawFont(sized_font(font));
    run.setRawData(&glyph, &place, 1);
    painter.setPen(color);
    painter.drawGlyphRun(origin, run);
    return true;
}

bool embed_text(QPainter& painter, const Font& font, std::u16string_view text, QPointF origin, QColor color) {
    if (!writes_pdf(painter)) return false;
    const Font::Face::Shaped shaped = font.face().shape(text);
    for (const QGlyphRun& run : shaped.runs)
        if (run.glyphIndexes().contains(0u)) return false;
    const double scale = font.size() / font.face().em;
    painter.save();
    painter.setTransform(QTransform(scale, 0, 0, scale, origin.x(), origin.y()), true);
    painter.setPen(color);
    for (const QGlyphRun& run : shaped.runs) painter.drawGlyphRun({0, -shaped.baseline}, run);
    painter.restore();
    return true;
}

}  // namespace platform
