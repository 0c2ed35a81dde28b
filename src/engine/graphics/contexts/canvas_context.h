#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/paths/figure.h"
#include "platform/drawing/canvas.h"

struct GlyphRun;

// Paints on windows, images and printed pages, and notes what it paints in the display list that records.
//
// All drawing comes down to lines, figures and runs of characters. The Do... calls paint one of them and
// nothing else, for what is played back; they use pen and colour of the context, and take OVPU.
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
    void SetColor(const ECOLOR& color) override { DoSetHardColor(color); }

    // What erasing leaves.
    const ECOLOR& HardGetBackColor() const { return target_.back_color; }
    void DoHardSetBackColor(const ECOLOR& color) { target_.back_color = color; }

    // Whether lines have soft edges. Without, level and upright ones cover whole dots.
    bool GetShouldAntialias() const { return target_.smooth; }
    void SetShouldAntialias(bool smooth) { target_.smooth = smooth; }

    void Clip(const ERECT& rect) override;
    void RestoreClip() override;
    void DoClip(const EHRECT& rect);
    void DoRestoreClip();
    // The box outside of which nothing shows, in the document.
    EFRECT ClipBounds();

    // A picture stretched into a place of the document. False when it is empty.
    bool DrawImage(const platform::Image& image, const EFRECT& place);

    void DoLine(FPOINT from, FPOINT to, EPEN_VMODE mode);
    void DoFigure(const FigureView& figure, FigureStyle style);
    void DoText(const GlyphRun& text, FPOINT at, const EROTATION& rotation);

protected:
    void EGCH_MoveTo(float x, float y) override { target_.pen_place = {x, y}; }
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
    void EGCH_StringWide(const TextRun& text, FPOINT at, const EROTATION& rotation) override;

private:
    friend class PaintScope;

    // Paint and note in the display list: everything that is drawn passes here.
    void draw(FPOINT from, FPOINT to, EPEN_VMODE mode);
    void draw(const Figure& figure, FigureStyle style);
    void draw(const GlyphRun& text, FPOINT at, const EROTATION& rotation);

    platform::Pen device_pen() const;
    void begin_line() { canvas().set_smooth(target_.smooth && target_.soft); }
    void end_line() { canvas().set_smooth(target_.soft); }

    // What a PaintScope brings along and takes away again.
    struct Target {
        platform::Canvas* canvas = nullptr;  // none: drawing goes nowhere
        double dot = 1;                      // one real dot of the device, in units of the canvas
        ECOLOR back_color = ECOLOR_WHITE;
        bool smooth = true;  // of lines
        bool soft = true;    // of everything: as the canvas was when the scope began
        FPOINT pen_place;
        std::vector<std::unique_ptr<platform::Canvas::Scope>> clips;
    };
    Target target_;
    ECOLOR color_ = ECOLOR_BLACK;

    // Only for their room, which they keep from one drawing to the next.
    Figure figure_;
    platform::Path path_;
};

platform::Color on_canvas(const ECOLOR& color);

// The one that paints, whatever the current output is.
EGraphicsContextHard& HardContext();
