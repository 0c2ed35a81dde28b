#include "engine/graphics/contexts/context.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/text_run.h"
#include "engine/graphics/paths/polycurves.h"
#include "engine/store/options/option_variables.h"

static bool paints() { return !GState::CurGState.bounds_only; }

// The box around two corners, `out` wider on each side.
static void cover(float x1, float y1, float x2, float y2, float out) {
    if (!IsOrvenaObjectUpdateable()) return;
    if (!(out > 0)) out = 0;
    const EFRECT r(x1, y1, x2, y2);
    UpdateOrvenaObject(r.top + out, r.left - out, r.bottom - out, r.right + out);
}

void EGraphicsContext::ResetGraphicsContext() {
    ResetOrvenaPen();
    font.ResetFont();
    stroke_ = 0;
}

// ---- lines

void EGraphicsContext::EGC_Line(EFLOAT x1, EFLOAT y1, EFLOAT x2, EFLOAT y2) {
    if (paints()) EGCH_Line(x1, y1, x2, y2);
    cover(x1, y1, x2, y2, pen.width / 2);
}

void EGraphicsContext::EGC_MoveTo(EFLOAT x, EFLOAT y) {
    if (paints()) EGCH_MoveTo(x, y);
}

void EGraphicsContext::EGC_LineTo(EFLOAT x, EFLOAT y) {
    if (paints()) EGCH_LineTo(x, y);
    cover(x, y, x, y, pen.width / 2);
}

void EGraphicsContext::EGC_VerticalLine(EFLOAT x, EFLOAT y1, EFLOAT y2, EPEN_VMODE mode) {
    if (paints()) EGCH_VerticalLine(x, y1, y2, mode);
    cover(x, y1, x, y2, pen.width / 2);
}

void EGraphicsContext::EGC_Stem(EFLOAT x, EFLOAT y1, EFLOAT y2, EPEN_VMODE mode) {
    if (paints()) EGCH_Stem(x, y1, y2, mode);
    cover(x, y1, x, y2, pen.width / 2);
}

// ---- shapes

void EGraphicsContext::EGC_Beam(EFLOAT x1, EFLOAT y1, EFLOAT x2, EFLOAT y2, EFLOAT thickness,
                                EPEN_VMODE start, EPEN_VMODE end) {
    if (paints()) EGCH_Beam(x1, y1, x2, y2, thickness, start, end);
    cover(x1, std::max<float>(y1, y2), x2, std::min<float>(y1, y2) - thickness, 0);
}

void EGraphicsContext::EGC_Rectangle(const EFRECT& r, EFLOAT line, bool fill, int16_t shade) {
    if (paints()) EGCH_Rectangle(r, line, fill, shade);
    cover(r.left, r.top, r.right, r.bottom, line / 2);
}

void EGraphicsContext::EGC_Ellipse(EFLOAT centre_x, EFLOAT centre_y, EFLOAT width, EFLOAT height, EFLOAT line,
                                   bool fill, int16_t shade) {
    if (paints()) EGCH_Ellipse(centre_x, centre_y, width, height, line, fill, shade);
    cover(centre_x - width / 2, centre_y - height / 2, centre_x + width / 2, centre_y + height / 2, line / 2);
}

void EGraphicsContext::EGC_Polygon(EFLOAT centre_x, EFLOAT centre_y, EFLOAT width, EFLOAT height, int sides,
                                   EFLOAT line, bool fill, int16_t shade) {
    if (sides <= 0 || !(width > 0)) return;
    if (paints()) {
        std::vector<DPOINT> corners;
        for (int i = 0; i < sides; ++i) {
            const double angle = std::numbers::pi * 2 * i / sides;
            corners.push_back(
                {centre_x - std::sin(angle) * width / 2, centre_y + std::cos(angle) * height / 2});
        }
        const SAVEPEN saved(*this);
        pen.scale = kPenWithDocument;
        pen.width = line;
        if (fill) EGCH_Polyline(corners, true, shade, true);
        if (line != 0) EGCH_Polyline(corners, false, 0, true);
    }
    cover(centre_x - width / 2, centre_y - height / 2, centre_x + width / 2, centre_y + height / 2, line);
}

void EGraphicsContext::EGC_Polyline(std::span<const DPOINT> points, bool fill, int16_t shade, bool close) {
    if (paints()) EGCH_Polyline(points, fill, shade, close);
}

void EGraphicsContext::EGC_Slur(const FSlur& slur) {
    if (paints()) EGCH_Slur(slur);
}

void EGraphicsContext::EGC_Curve(const DPOINT* four_points) {
    if (paints()) EGCH_Curve(four_points);
    UpdateOrvenaObjectBezier(four_points);
}

void EGraphicsContext::EGC_PolyCurve(const POLYCURVE& curve, bool fill, int16_t shade, bool close) {
    EGC_MultiPolyCurve(MULTIPOLYCURVE(curve), fill, shade, close);
}

void EGraphicsContext::EGC_MultiPolyCurve(const MULTIPOLYCURVE& curve, bool fill, int16_t shade, bool close) {
    if (curve.GetSize() == 0) return;
    if (paints()) EGCH_MultiPolyCurve(curve, fill, shade, close);
    if (!IsOrvenaObjectUpdateable()) return;
    const EDRECT r = curve.GetCoveredBox();
    cover(float(r.left), float(r.top), float(r.right), float(r.bottom), pen.width);
}

// ---- characters and texts

namespace {

// Hidden text is lighter than the rest.
class TextColor {
public:
    explicit TextColor(const ACTIVEFONT& font) {
        if (font.requested().effects & kFontHidden)
            SetTrueOrvenaColor(LightenColor(OrvenaColor(), HiddenTextShade::GetShade()));
    }

private:
    SAVECOLOR saved_;
};

EFRECT moved(const EFRECT& r, float x, float y) {
    return EFRECT(r.left + x, r.top + y, r.right + x, r.bottom + y);
}

}  // namespace

float EGraphicsContext::EGC_CharWidth(uint16_t character) {
    return font.shows() ? font.CharWidth(character) : 0;
}

EFRECT EGraphicsContext::EGC_GetCharBoundingRect(uint16_t character, EFLOAT x, EFLOAT y) {
    return moved(font.CharBox(character), x, y);
}

float EGraphicsContext::EGC_Char(uint16_t character, EFLOAT x, EFLOAT y, bool measure, EPEN_VMODE mode,
                                 EFLOAT width) {
    if (character == 0 || !font.shows()) return x;
    const float start = mode == kPenLeftOf ? x - width : float(x);
    return EGC_RotatedChar(character, {start, y}, EROTATION(), measure).x;
}

FPOINT EGraphicsContext::EGC_RotatedChar(uint16_t character, FPOINT at, const EROTATION& rotation,
                                         bool measure) {
    if (character == 0 || !font.shows()) return at;
    if (!measure) {
        if (paints()) {
            const TextColor color(font);
            EGCH_Char(character, at, rotation);
        }
        if (IsOrvenaObjectUpdateable())
            UpdateOrvenaObjectTurned(moved(font.CharBox(character), at.x, at.y), at, rotation);
    }
    const FPOINT advance = rotation.CalcXYComponents(font.CharWidth(character));
    return {at.x + advance.x, at.y + advance.y};
}

float EGraphicsContext::EGC_Flag(uint16_t character, EFLOAT x, EFLOAT y, bool up, EFLOAT stem, EFLOAT dx,
                                 EFLOAT dy, bool measure) {
    const auto with_font = [](float v) { return EFLOAT(ScaledWithFonts(to_ofix(v))); };
    return EGC_Char(character, x + stem - with_font(dx), y - with_font(dy), measure,
                    up ? kPenLeftOf : kPenCentred, ScaledWithFonts(DefStemWidth));
}

float EGraphicsContext::GetStroke() {
    const ORVENAFONT& noteheads = OrvenaFonts[kFontNoteheads];
    if (stroke_ == 0 || stroke_font_ != noteheads) {
        const float size = float(noteheads.size * kOvpuPerPoint.value);
        stroke_ = MetricsOf(noteheads).GetCharWidth(MusicSymbols[kSymbolQuarterHead], size);
        stroke_font_ = noteheads;
    }
    const GState& s = GState::CurGState;
    return s.document_scaling == 0 ? stroke_ : stroke_ * s.font_scaling / s.document_scaling;
}

// ---- texts

static void cover_text(const ACTIVEFONT& font, const TextRun& run, FPOINT at, const EROTATION& rotation) {
    if (!IsOrvenaObjectUpdateable() || run.characters().empty()) return;
    const GState& s = GState::CurGState;
    EFRECT all;
    if (CharacterSetOf(font.GetRequestedFontID()).names_glyphs()) {
        all = font.CharBox(run.characters().front().codes[0]);
        for (const GlyphRun::Character& c : run.characters()) {
            const EFRECT r = moved(font.CharBox(c.codes[0]), s.HFLOATtoEFLOAT_X(c.x), 0);
            all = EFRECT(std::min(all.left, r.left), std::max(all.top, r.top), std::max(all.right, r.right),
                         std::min(all.bottom, r.bottom));
        }
    } else {
        const ACTIVEFONT::Metrics m = font.metrics();
        all = EFRECT(0, m.ascent, s.HFLOATtoEFLOAT_X(float(run.width())), -m.descent);
    }
    UpdateOrvenaObjectTurned(moved(all, at.x, at.y), at, rotation);
}

float EGraphicsContext::EGC_String(std::string_view text, EFLOAT x, EFLOAT y, bool measure,
                                   TextSpacing spacing) {
    const CharacterSet& set = CharacterSetOf(font.GetRequestedFontID());
    if (set.has_two_bytes())
        return EGC_StringWide(set.to_unicode(text), x, y, measure, kTextUnicode, spacing);
    const std::u16string codes(reinterpret_cast<const unsigned char*>(text.data()),
                               reinterpret_cast<const unsigned char*>(text.data()) + text.size());
    return EGC_StringWide(codes, x, y, measure, kTextOfFont, spacing);
}

float EGraphicsContext::EGC_StringWide(std::u16string_view text, EFLOAT x, EFLOAT y, bool measure,
                                       EGC_TEXT_ENCODING encoding, TextSpacing spacing) {
    return EGC_RotatedStringWide(text, {x, y}, EROTATION(), measure, encoding, spacing).x;
}

FPOINT EGraphicsContext::EGC_RotatedStringWide(std::u16string_view text, FPOINT at, const EROTATION& rotation,
                                               bool measure, EGC_TEXT_ENCODING encoding,
                                               TextSpacing spacing) {
    if (text.empty() || !font.shows()) return at;
    const TextRun run(font, text, encoding, spacing);
    if (!measure) {
        if (paints()) {
            const TextColor color(font);
            EGCH_StringWide(run, at, rotation);
        }
        cover_text(font, run, at, rotation);
    }
    const FPOINT advance = rotation.CalcXYComponents(GState::CurGState.HFLOATtoEFLOAT_X(float(run.width())));
    return {at.x + advance.x, at.y + advance.y};
}

OVPU EGraphicsContext::EGC_StringBoundRect(std::string_view text, OVPU x, OVPU y) {
    const MeasureScope measure;
    return EGC_StringOVPU(text, x, y);
}
