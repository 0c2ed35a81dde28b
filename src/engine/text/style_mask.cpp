#include "engine/text/style_mask.h"

#include <algorithm>

namespace {

constexpr int kFirstEffect = kStyleBold;
constexpr TextStyleBit kFace[] = {kStyleBold, kStyleItalic, kStyleUnderline, kStyleStrikeout};
constexpr uint16_t kEffects =
    kFontBold | kFontItalic | kFontUnderline | kFontStrikeout | kFontAbsolute | kFontHidden;

}  // namespace

void TEXT_STYLE_MASK::SetAllEFXFaceBits(bool on) {
    for (const TextStyleBit bit : kFace) set(bit, on);
}

bool TEXT_STYLE_MASK::AreAllEFXFaceBitsOn() const {
    return std::ranges::all_of(kFace, [this](TextStyleBit bit) { return test(bit); });
}

void TEXT_STYLE_MASK::SetAllOrvenaFontBits(bool on) {
    for (const TextStyleBit bit : {kStyleFont, kStyleSize, kStyleAbsolute, kStyleHidden}) set(bit, on);
    SetAllEFXFaceBits(on);
}

uint16_t TEXT_STYLE_MASK::GetEFXBits() const { return to_ulong() >> kFirstEffect & kEffects; }

void TEXT_STYLE_MASK::ApplyStyle(TEXTSTYLE& target, const TEXTSTYLE& source, APPLY_STYLE_MODE mode) const {
    if (mode == kAddToSize) {
        if (test(kStyleSize))
            target.font.size =
                int16_t(std::clamp(target.font.size + source.font.size, 1, int(kLargestFontSize)));
        return;
    }
    const auto copy = [this](TextStyleBit bit, auto& to, const auto& from) {
        if (test(bit)) to = from;
    };
    copy(kStyleFont, target.font.id, source.font.id);
    copy(kStyleSize, target.font.size, source.font.size);
    copy(kStyleColor, target.color, source.color);
    copy(kStyleTracking, target.tracking, source.tracking);
    copy(kStyleBaselineShift, target.baselineShift, source.baselineShift);
    copy(kStyleSuperscript, target.superscript, source.superscript);
    const uint16_t effects = GetEFXBits();
    target.font.effects = uint16_t((target.font.effects & ~effects) | (source.font.effects & effects));
}

void TEXT_STYLE_MASK::DiffStyles(const ORVENAFONT& a, const ORVENAFONT& b, bool value) {
    if (a.id != b.id) set(kStyleFont, value);
    if (a.size != b.size) set(kStyleSize, value);
    const unsigned different = a.effects ^ b.effects;
    for (int bit = kFirstEffect; bit <= kStyleHidden; ++bit)
        if (different >> (bit - kFirstEffect) & 1) set(size_t(bit), value);
}

void TEXT_STYLE_MASK::DiffStyles(const TEXTSTYLE& a, const TEXTSTYLE& b, bool value) {
    DiffStyles(a.font, b.font, value);
    if (a.color != b.color) set(kStyleColor, value);
    if (a.tracking != b.tracking) set(kStyleTracking, value);
    if (a.baselineShift != b.baselineShift) set(kStyleBaselineShift, value);
    if (a.superscript != b.superscript) set(kStyleSuperscript, value);
}
