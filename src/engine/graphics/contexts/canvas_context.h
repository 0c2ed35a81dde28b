#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/contexts/figure_context.h"
#include "platform/drawing/canvas.h"

// Paints on windows, images and printed pages, and notes what it paints in the display list that records.
//
// The Do... calls paint a line, a figure or a run of characters and nothing else, for what is played back;
// they use pen and colour of the context, and take OVPU.
class EGraphicsContextHard : public EGraphicsContextFigures {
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

    // A picture stretched into a place of the document. False when it is empty.
    bool DrawImage(const platform::Image& image, const EFRECT& place);

    void DoLine(FPOINT from, FPOINT to, EPEN_VMODE mode);
    void DoFigure(const FigureView& figure, FigureStyle style);
    void DoText(const GlyphRun& text, FPOINT at, const EROTATION& rotation);

protected:
    // Paint, and note in the display list.
    void draw(FPOINT from, FPOINT to, EPEN_VMODE mode) override;
    void draw(const Figure& figure, FigureStyle style) override;
    void draw(const GlyphRun& text, FPOINT at, const EROTATION& rotation) override;

private:
    friend class PaintScope;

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
        std::vector<std::unique_ptr<platform::Canvas::Scope>> clips;
    };
    Target target_;
    ECOLOR color_ = ECOLOR_BLACK;

    platform::Path path_;  // only for its room, which it keeps from one drawing to the next
};

platform::Color on_canvas(const ECOLOR& color);

// The one that paints, whatever the current output is.
EGraphicsContextHard& HardContext();
