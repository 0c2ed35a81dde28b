// Texts in PostScript: strings in the page's fonts. Two-byte characters, and those that another font lends,
// are filled outlines.
#include <cmath>

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/text_run.h"
#include "engine/postscript/context.h"
#include "engine/postscript/fonts/standard_fonts.h"
#include "engine/postscript/page.h"
#include "engine/postscript/path_writing.h"

// Writes the characters of one run from a place on. All of them that lie as far apart as they are wide share
// a string.
class EGraphicsContextPostScript::TextWriter {
public:
    TextWriter(EGraphicsContextPostScript& context, const GlyphRun& run, double x, double y)
        : context_(context), text_(context.page_->drawing), run_(run), x_(x), y_(y) {}

    void write() {
        const PSFont& font = context_.page_->fonts.of(*run_.font);
        for (const GlyphRun::Character& c : run_.characters) {
            const double x = x_ + c.x * run_.stretch;
            const uint8_t code = uint8_t(c.codes[0]);
            if (!has_code(c))
                fill_outline(c, x);
            else if (font.needs_symbol(code))
                show(context_.page_->fonts.of(symbol()), *CodeInSymbol(code), x, c.advance);
            else
                show(font, code, x, c.advance);
        }
        close();
    }

private:
    static const CFontMetrics& symbol() {
        constexpr std::string_view kFamily = "Symbol";
        return CFontMetrics::of(kFamily, CharacterSet::of(kSymbolCharacterSet, kFamily), 0);
    }

    bool has_code(const GlyphRun::Character& c) const {
        const uint16_t high = c.codes[0] >> 8;
        return run_.encoding == kTextOfFont && (high == 0 || high == 0xFF) &&
               run_.font->GetGlyphIndex(c.codes[0]) != 0;
    }

    void show(const PSFont& font, uint8_t code, double x, double advance) {
        constexpr double kSameDots = 0.005;
        if (!open_ || !is_current(font)) {
            close();
            select(font);
            text_.begin(x, y_, "elw m").raw("(");
        } else if (std::abs(x - pen_) > kSameDots) {
            close();
            text_.begin(x - pen_, "0 rmoveto").raw("(");
        }
        open_ = true;
        text_.character(code);
        context_.page_->codes_of(font).set(code);
        pen_ = x + advance;
    }

    void close() {
        if (open_) text_.raw(") t\n");
        open_ = false;
    }

    bool is_current(const PSFont& font) const {
        return context_.written_.font == &font && context_.written_.font_size == run_.size;
    }

    void select(const PSFont& font) {
        if (is_current(font)) return;
        text_.line("/" + font.name(), "ff", run_.size, "scf stf");
        context_.written_.font = &font;
        context_.written_.font_size = run_.size;
    }

    void fill_outline(const GlyphRun::Character& c, double x) {
        close();
        const platform::Path path = run_.outline(c);
        if (path.empty()) return;
        write_path(text_, path.verbs(), path.points().data(), [&](platform::Point p) {
            return platform::Point{x + p.x, y_ - p.y};
        });
        text_.line("fill");
    }

    EGraphicsContextPostScript& context_;
    PSText& text_;
    const GlyphRun& run_;
    const double x_, y_;
    double pen_ = 0;  // where the interpreter is
    bool open_ = false;
};

void EGraphicsContextPostScript::draw(const GlyphRun& run, FPOINT at, const EROTATION& rotation) {
    if (!page_) return;
    const GState& s = GState::CurGState;
    double x = s.EDOUBLEtoHDOUBLE_X(at.x), y = s.EDOUBLEtoHDOUBLE_Y(at.y);
    const bool turned = !rotation.IsNullRotation();
    use_color(OrvenaColor());
    if (turned) {
        save();
        page_->drawing.line(x, y, "translate", rotation.GetDegrees(), "rotate");
        x = y = 0;
    }
    TextWriter(*this, run, x, y).write();
    for (const TextLine& line : run.drawn_lines()) {
        const double above = y + line.above;
        page_->drawing.line("gs", line.width, "w [] 0 setdash", x, above, "m", x + run.width(), above,
                            "L S gr");
    }
    if (turned) restore();
}
