#include "engine/text/text_ruler.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/active_font.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/records/text_symbols.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/inserts.h"
#include "engine/text/styled_text.h"

namespace {

// Sizes at different zooms differ in their last bits, which would break lines elsewhere.
float without_noise(float size) {
    constexpr float kSteps = 4096;
    return std::round(size * kSteps) / kSteps;
}

int32_t high_and_low(int16_t high, int16_t low) { return high * 65536 + uint16_t(low); }

}  // namespace

TextLook TextLook::of(const TEXTSTYLE_LISTELEM& element) {
    const GState& s = GState::CurGState;
    const TEXTSTYLE& style = element.style;
    ACTIVEFONT font;
    font.SetFont(style.font);
    const auto size_x = [&] { return without_noise(s.HFLOATtoEFLOAT_X(font.dots())); };
    const float size_y = without_noise(s.HFLOATtoEFLOAT_Y(font.dots()));
    const CFontMetrics* metrics = &font.RealizeFont();
    TextLook look{.style = element.id,
                  .font = style.font,
                  .color = style.color,
                  .metrics = metrics,
                  .size = size_x(),
                  .shows = font.shows()};
    look.tracking = look.size * float(style.tracking) / 1000;
    look.raise = float(style.baselineShift + style.superscript);

    const OVPU ascent = OVPU(metrics->ascent(size_y));
    const OVPU height = OVPU(metrics->ascent(size_y) + metrics->descent(size_y) + metrics->leading(size_y));
    look.ascent = ascent + style.superscript;
    look.descent = height - ascent - style.superscript;

    if (const NewInsertSymInfo* symbol = FindInsertSymbol(element.insert.tag)) {
        look.before = look.size * float(high_and_low(symbol->beforeHigh, symbol->beforeLow)) / 1000;
        look.after = look.size * float(high_and_low(symbol->afterHigh, symbol->afterLow)) / 1000;
        look.raise += size_y * float(symbol->raise) / 100;
        look.font = {symbol->fontID, int16_t(scaled(style.font.size, symbol->sizePercent, 100)),
                     uint16_t(symbol->effects | (style.font.effects & (kFontAbsolute | kFontHidden)))};
        font.SetFont(look.font);
        look.metrics = &font.RealizeFont();
        look.size = size_x();
    }
    return look;
}

float TextLook::width_of(char16_t code) const {
    if (code == u'\r') return 0;
    if (code == u'\t') return float(TABSPACES) * (metrics->GetCharWidth(u' ', size) + tracking);
    return before + metrics->GetCharWidth(code, size) + after + tracking;
}

const TextLook& TextRuler::look(int32_t run) {
    const int16_t style = text_.runs()[run].style;
    const auto found = std::ranges::find(looks_, style, &TextLook::style);
    if (found != looks_.end()) return *found;
    return looks_.emplace_back(TextLook::of(*text_.styles().FindStylePtr(style)));
}

void TextRuler::begin_at(int32_t index) {
    first_ = index;
    edges_.resize(1);
    run_ = -1;
}

double TextRuler::x(int32_t index) {
    if (size_t(index - first_) >= edges_.size()) measure_up_to(index);
    return edges_[size_t(index - first_)];
}

void TextRuler::measure_up_to(int32_t index) {
    const std::u16string_view characters = text_.characters();
    int32_t at = first_ + int32_t(edges_.size()) - 1;
    double x = edges_.back();
    while (at < index) {
        if (run_ < 0 || at >= run_end_) {
            run_ = text_.runs().FindStyleRun(at, false);
            run_end_ = text_.runs().GetRunEnd(run_, text_.length(), false);
        }
        const TextLook& style = look(run_);
        const bool kerns = style.metrics->IsKerningAvailable();
        const int32_t run_start = text_.runs()[run_].start;
        for (const int32_t end = std::min(index, run_end_); at < end; ++at) {
            if (style.shows) {
                const char16_t code = characters[size_t(at)];
                x += style.width_of(code);
                // As the text is drawn: in pieces between tabs, each in one style.
                if (kerns && at > run_start && at > first_ && code != u'\t' &&
                    characters[size_t(at) - 1] != u'\t')
                    x += style.metrics->GetKerning(characters[size_t(at) - 1], code, style.size);
            }
            edges_.push_back(x);
        }
    }
}

TextRuler::Height TextRuler::height(int32_t from, int32_t to) {
    Height most;
    const STYLE_RUN_LIST& runs = text_.runs();
    int32_t run = runs.FindStyleRun(from, false);
    for (bool first = true; run >= 0 && run < runs.count() && (first || runs[run].start < to); ++run) {
        const TextLook& style = look(run);
        most = first ? Height{style.ascent, style.descent}
                     : Height{std::max(most.ascent, style.ascent), std::max(most.descent, style.descent)};
        first = false;
    }
    return most;
}
