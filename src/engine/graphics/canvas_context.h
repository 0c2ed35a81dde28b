#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/context.h"
#include "platform/canvas.h"

// Paints on windows, images and printed pages, and notes what it paints in the display list that records.
//
// The Do... calls paint alone, for what is played back. They take places and lengths in OVPU like the
// calls above them, and use pen, font and colour of the context.
class EGraphicsContextHard : public EGraphicsContext {
public:
    int32_t dots_per_inch_x = 72, dots_per_inch_y = 72;

    // Where drawing goes: to the innermost PaintScope, else nowhere.
    platform::Canvas& canvas();
    // The point of the canvas for a place in the document.
    platform::Point place(double x, double y) const;

    // The colour on the device. GetHardColor() can differ from OrvenaColor() while a list is played back.
    const ECOLOR& GetHardColor() const { return color_; }
    void DoSetHardColor(const ECOLOR& color) { color_ = color; }
    void SetColor(const ECOLOR& color) override;

    // What erasing leaves.
    const ECOLOR& HardGetBackColor() const { return target_.back_color; }
    void DoHardSetBackColor(const ECOLOR& color) { target_.back_color = color; }

    // Whether lines have soft edges. Without, level and upright ones cover whole dots.
    bool GetShouldAntialias() const { return target_.smooth; }

    void Clip(const ERECT& rect) override;
    void RestoreClip() override;
    void DoClip(const EHRECT& rect);
    void DoRestoreClip();
    // The box outside of which nothing shows, in the document.
    EFRECT ClipBounds();

    void DoMoveTo(float x, float y) { target_.pen_place = {x, y}; }
    void DoHardLineTo(float x, float y);
    void DoHardLine(float x1, float y1, float x2, float y2, EPEN_VMODE mode);
    void DoBeam(float x1, float y1, float x2, float y2, EPEN_VMODE start, EPEN_VMODE end, float thickness,
                float stem_width);
    void DoRectangle(const EFRECT& rect, bool fill, int16_t shade);
    void DoEllipse(float centre_x, float centre_y, float width, float height, bool fill, int16_t shade);
    void DoPolyline(std::span<const DPOINT> points, bool fill, int16_t shade, bool close);
    void DoCurve(const DPOINT* four_points);
    void DoSlur(const FSlur& slur);
    void DoMultiPolyCurve(const MULTIPOLYCURVE& curve, bool fill, int16_t shade, bool close);
    void DoChar(uint16_t character, FPOINT at, const EROTATION& rotation);
    void DoString(std::u16string_view text, FPOINT at, const EROTATION& rotation, EGC_TEXT_ENCODING encoding,
                  TextSpacing spacing);

protected:
    void EGCH_MoveTo(float x, float y) override;
    void EGCH_LineTo(float x, float y) override;
    void EGCH_Line(float x1, float y1, float x2, float y2) override;
    void EGCH_VerticalLine(float x, float y1, float y2, EPEN_VMODE mode) override;
    void EGCH_Beam(float x1, float y1, float x2, float y2, float thickness, EPEN_VMODE start,
                   EPEN_VMODE end) override;
    void EGCH_Rectangle(const EFRECT& rect, float line, bool fill, int16_t shade) override;
    void EGCH_Ellipse(float centre_x, float centre_y, float width, float height, float line, bool fill,
                      int16_t shade) override;
    void EGCH_Polyline(std::span<const DPOINT> points, bool fill, int16_t shade, bool close) override;
    void EGCH_Curve(const DPOINT* four_points) override;
    void EGCH_Slur(const FSlur& slur) override;
    void EGCH_MultiPolyCurve(const MULTIPOLYCURVE& curve, bool fill, int16_t shade, bool close) override;
    void EGCH_Char(uint16_t character, FPOINT at, const EROTATION& rotation) override;
    void EGCH_StringWide(std::u16string_view text, FPOINT at, const EROTATION& rotation,
                         EGC_TEXT_ENCODING encoding, TextSpacing spacing) override;

private:
    friend class PaintScope;
    friend class AntialiasScope;

    platform::Pen device_pen() const;
    void stroke(const platform::Path& path);
    void fill(const platform::Path& path, int16_t shade);
    void fill_and_stroke(const platform::Path& path, bool fill, int16_t shade);

    // What a PaintScope brings along and takes away again.
    struct Target {
        platform::Canvas* canvas = nullptr;  // none: drawing goes nowhere
        double dot = 1;                      // one real dot of the device, in units of the canvas
        ECOLOR back_color = ECOLOR_WHITE;
        bool smooth = true;
        FPOINT pen_place;
        std::vector<std::unique_ptr<platform::Canvas::Scope>> clips;
    };
    Target target_;
    ECOLOR color_ = ECOLOR_BLACK;
};

platform::Color on_canvas(const ECOLOR& color);

// The one that paints, whatever the current output is.
EGraphicsContextHard& HardContext();
