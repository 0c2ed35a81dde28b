#include "engine/engraving/signs/enclosures.h"

#include <algorithm>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/characters.h"
#include "engine/score/marks/enclosure.h"

namespace {

constexpr int16_t kWhite = 100;

// From the baseline: how high and how deep the characters reach.
std::pair<OVPU, OVPU> ink_heights(std::string_view text) {
    const ACTIVEFONT& font = GetGraphicsContext().font;
    float top = 0, bottom = 0;
    uint16_t code = 0;
    for (int32_t i = 0; size_t(i) < text.size();) {
        i = std::max(HardNextChar(text, i, font.GetRequestedFontID(), code), i + 1);
        const EFRECT box = font.CharBox(code);
        top = std::max(top, box.top), bottom = std::min(bottom, box.bottom);
    }
    return {OVPU(top), OVPU(bottom)};
}

}  // namespace

ERECT DrawEnclosure(const ENCLSPEC& enclosure, const ERECT& text, SignMode mode) {
    const EnclosureShape shape = enclosure.shape();
    if (shape == kNoEnclosure) return text;
    OVPU width(2 * enclosure.horzMargin), height(2 * enclosure.vertMargin);
    if (!(enclosure.flags & kEnclosureFixedSize))
        width += text.right - text.left, height += text.top - text.bottom;
    if (enclosure.flags & (kEnclosureNotNarrow | kEnclosureEqualSides)) width = std::max(width, height);
    if (enclosure.flags & kEnclosureEqualSides) height = width;
    const OVPU x = (text.left + text.right) / 2 + OVPU(enclosure.horzOffset);
    const OVPU y = (text.top + text.bottom) / 2 + OVPU(enclosure.vertOffset);
    const ERECT box{x - width / 2, y + height / 2, x + width / 2, y - height / 2};
    if (mode == kMeasureSign) return box;

    const SAVEPEN pen;
    EGraphicsContext& context = GetGraphicsContext();
    const OFIX line(enclosure.lineWidth);
    const bool opaque = enclosure.flags & kEnclosureOpaque;
    context.CreateOrvenaPen(kPenWithDocument, line);
    if (shape == kEnclosedInRectangle)
        context.EGC_Rectangle(box, line, opaque, kWhite);
    else if (shape == kEnclosedInEllipse)
        context.EGC_Ellipse(x, y, width, height, line, opaque, kWhite);
    else
        context.EGC_Polygon(x, y, width, height, shape, line, opaque, kWhite);
    return box;
}

OVPU DrawEnclosedText(std::string_view text, EPOINT at, HRZALIGN align, const ENCLSPEC& enclosure) {
    EGraphicsContext& context = GetGraphicsContext();
    const OVPU width = context.EGC_StringWidthOVPU(text);
    const OVPU left = at.x - (align == kAlignRight ? width : align == kAlignCentre ? width / 2 : OVPU());
    if (enclosure.shape() != kNoEnclosure) {
        const auto [top, bottom] = ink_heights(text);
        DrawEnclosure(enclosure, {left, at.y + top, left + width, at.y + bottom}, kDrawSign);
    }
    context.EGC_StringOVPU(text, left, at.y);
    return width;
}
