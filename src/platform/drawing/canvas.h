#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/geometry.h"

namespace platform {

class Font;
class Image;
class Path;

enum class FillRule : uint8_t { winding, even_odd };
enum class Cap : uint8_t { flat, round, square };
enum class Join : uint8_t { miter, round, bevel };

struct Pen {
    Color color = kBlack;
    double width = 1;  // 0: the thinnest line that the device shows, at any scale
    Cap cap = Cap::flat;
    Join join = Join::miter;
    std::vector<double> dashes = {};  // lengths of dash, gap, dash ...; empty: solid
    double dash_start = 0;
};

// Paints on a window, an image or a printed page; the same calls on each. The unit is the device's dot
// until the canvas is scaled, the origin its top left corner, y grows downwards.
class Canvas {
public:
    // Paints nothing, for runs that only measure.
    Canvas();
    // Paints on the image while the canvas lives.
    explicit Canvas(Image& image);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    bool paints() const;
    // Dots per inch of the device: of the page when printing.
    double dots_per_inch() const;

    // Clip, transform and smoothing are put back when this ends:
    //     Canvas::Scope scope(canvas);
    //     canvas.rotate(90);
    class Scope {
    public:
        explicit Scope(Canvas& canvas) : canvas_(canvas) { canvas.save(); }
        ~Scope() { canvas_.restore(); }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        Canvas& canvas_;
    };

    void translate(double dx, double dy);
    void scale(double x, double y);
    void rotate(double degrees);  // clockwise as seen
    void transform(const Transform& inner);
    Transform transform() const;  // from canvas units to dots

    // Each clip narrows the ones before it.
    void clip(const Rect& rect);
    void clip(const Path& path, FillRule rule = FillRule::winding);
    // The box, in canvas units, outside of which nothing shows.
    Rect clip_bounds() const;

    // Without smoothing, level and upright lines cover whole dots, at least one.
    void set_smooth(bool smooth);
    bool smooth() const;

    void fill(const Path& path, Color color, FillRule rule = FillRule::winding);
    void stroke(const Path& path, const Pen& pen);

    void line(Point from, Point to, const Pen& pen);
    void fill_rectangle(const Rect& rect, Color color);
    void stroke_rectangle(const Rect& rect, const Pen& pen);
    void fill_ellipse(const Rect& box, Color color);
    void stroke_ellipse(const Rect& box, const Pen& pen);

    // A glyph with its origin at this place, on the baseline.
    void glyph(const Font& font, uint32_t glyph, Point origin, Color color = kBlack);
    // One line of text from this place on; answers its width.
    double text(const Font& font, std::u16string_view text, Point origin, Color color = kBlack);

    void image(const Image& image, const Rect& to);
    void image(const Image& image, const Rect& to, const Rect& from);  // `from` in the image's dots

    struct Inside;
    explicit Canvas(std::unique_ptr<Inside> inside);
    Inside& inside() const { return *inside_; }

private:
    void save();
    void restore();
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
