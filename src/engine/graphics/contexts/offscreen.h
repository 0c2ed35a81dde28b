#pragma once

#include "engine/graphics/contexts/paint.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "platform/drawing/images.h"

// A picture of a part of the device, to be kept and shown again. Windows don't flicker without one.
//
//     EOFFSCREEN preview(120, 80);
//     { const EOFFSCREEN::Drawing drawing(preview, 100); draw_fretboard(); }
//     preview.CopyImage(canvas);
class EOFFSCREEN {
public:
    // What is drawn at a place of the device within the bounds shows. Transparent at first.
    explicit EOFFSCREEN(const EHRECT& bounds);
    EOFFSCREEN(DUNIT width, DUNIT height) : EOFFSCREEN(EHRECT{0, 0, height, width}) {}

    // Sends all drawing into the picture while it lives; scale as in PaintScope.
    class Drawing {
    public:
        explicit Drawing(EOFFSCREEN& target, float percent = 0);

    private:
        struct Moved : platform::Canvas {
            explicit Moved(EOFFSCREEN& target);
        };
        Moved canvas_;
        PaintScope paint_;
    };

    const EHRECT& bounds() const { return bounds_; }
    const platform::Image& image() const { return image_; }

    // All of it, or the part in a rectangle, to its own place.
    void CopyImage(platform::Canvas& to) const { CopyImage(to, bounds_); }
    void CopyImage(platform::Canvas& to, const EHRECT& part) const;
    // What begins at `from` into the upper left of a rectangle, as far as both reach.
    void CopyImage(platform::Canvas& to, const EHRECT& place, EHPOINT from) const;

private:
    EHRECT bounds_;
    platform::Image image_;
};
