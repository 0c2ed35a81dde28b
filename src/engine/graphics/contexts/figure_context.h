#pragma once

#include "engine/graphics/contexts/context.h"
#include "engine/graphics/paths/figure.h"

struct GlyphRun;

// All drawing comes down to lines, figures and runs of characters; a device paints these three. So paper,
// screen and PostScript can't differ in what they show.
class EGraphicsContextFigures : public EGraphicsContext {
protected:
    // With the pen and in the current colour.
    virtual void draw(FPOINT from, FPOINT to, EPEN_VMODE mode) = 0;
    virtual void draw(const Figure& figure, FigureStyle style) = 0;
    virtual void draw(const GlyphRun& text, FPOINT at, const EROTATION& rotation) = 0;

    void EGCH_MoveTo(float x, float y) override { pen_place_ = {x, y}; }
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
    FPOINT pen_place_;
    Figure figure_;  // only for its room, which it keeps from one drawing to the next
};
