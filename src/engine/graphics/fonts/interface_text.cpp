#include "engine/graphics/fonts/interface_text.h"

#include <string>

#include "engine/utility/texts/trim_string.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"

static double width_of(std::string_view text) { return platform::window_font().width(to_utf16(text)); }

TmxTextMetrics TmxTextMetrics::GetTmxTextMetrics() {
    const platform::Font& font = platform::window_font();
    return {font.ascent() + font.descent(), font.ascent(), font.descent(), font.leading()};
}

bool TSL_GetTextExtentPoint(std::string_view text, TSL_SIZE& size) {
    size = {};
    const std::u16string characters = to_utf16(text);
    if (to_utf8(characters) != text) return false;
    size = {platform::window_font().width(characters), TmxTextMetrics::GetTmxTextMetrics().height};
    return true;
}

// Takes characters out of the middle until the rest fits.
static std::string cut_in_middle(std::string_view text, double width) {
    std::u16string left(to_utf16(text)), right;
    right = left.substr(left.size() / 2);
    left.resize(left.size() / 2);
    const auto is_low_half = [](char16_t c) { return (c & 0xFC00) == 0xDC00; };
    while (!left.empty() || !right.empty()) {
        if (width_of(to_utf8(left + u'…' + right)) <= width) break;
        if (left.size() >= right.size()) {
            const bool pair = is_low_half(left.back());
            left.resize(left.size() - (pair && left.size() > 1 ? 2 : 1));
        } else {
            right.erase(0, right.size() > 1 && is_low_half(right[1]) ? 2 : 1);
        }
    }
    return to_utf8(left + u'…' + right);
}

void TSL_DrawText(platform::Canvas& canvas, double x, double y, std::string_view text, TSL_DT_YALIGN align,
                  platform::Color color) {
    const platform::Font& font = platform::window_font();
    canvas.text(font, to_utf16(text), {x, align == kTextOnBaseline ? y : y + font.ascent()}, color);
}

void TSL_DrawText(platform::Canvas& canvas, std::string_view text, const platform::Rect& rect,
                  TSL_DT_XALIGN x_align, TSL_DT_YALIGN y_align, TSL_DT_TRUNCATE truncate,
                  platform::Color color) {
    std::string shown(text);
    if (truncate == kTextCutAtEnd) TrimString(shown, rect.width() + 1, width_of);
    if (truncate == kTextCutInMiddle && width_of(text) > rect.width())
        shown = cut_in_middle(text, rect.width());

    const double room = x_align == kTextLeft ? 0 : rect.width() - width_of(shown);
    const double x = rect.left + (x_align == kTextMiddle ? room / 2 : room);
    double y = rect.top;
    if (y_align == kTextHalfway) y += (rect.height() - TmxTextMetrics::GetTmxTextMetrics().height) / 2;
    TSL_DrawText(canvas, x, y, shown, y_align == kTextOnBaseline ? kTextOnBaseline : kTextBelowTop, color);
}
