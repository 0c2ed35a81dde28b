#include "platform/drawing/canvas.h"

#include <QImage>
#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/drawing/canvas_inside.h"
#include "platform/drawing/embedded_glyphs.h"
#include "platform/drawing/fonts_inside.h"
#include "platform/drawing/glyph_stamps.h"
#include "platform/drawing/images.h"
#include "platform/drawing/path.h"

namespace platform {

namespace {

constexpr double kEverywhere = 1e9;

QColor color_of(Color c) { return QColor(c.red, c.green, c.blue, c.alpha); }
QRectF rect_of(const Rect& r) { return QRectF(QPointF(r.left, r.top), QPointF(r.right, r.bottom)); }

QPainterPath path_of(const Path& path, FillRule rule) {
    QPainterPath result;
    result.reserve(int(path.points().size() + path.verbs().size()));
    result.setFillRule(rule == FillRule::winding ? Qt::WindingFill : Qt::OddEvenFill);
    const Point* at = path.points().data();
    for (Path::Verb verb : path.verbs()) {
        switch (verb) {
            case Path::Verb::move:
                result.moveTo(at->x, at->y);
                break;
            case Path::Verb::line:
                result.lineTo(at->x, at->y);
                break;
            case Path::Verb::cubic:
                result.cubicTo(at[0].x, at[0].y, at[1].x, at[1].y, at[2].x, at[2].y);
                break;
            case Path::Verb::close:
                result.closeSubpath();
                break;
        }
        at += verb == Path::Verb::cubic ? 3 : verb == Path::Verb::close ? 0 : 1;
    }
    return result;
}

QPen pen_of(const Pen& pen) {
    constexpr Qt::PenCapStyle caps[] = {Qt::FlatCap, Qt::RoundCap, Qt::SquareCap};
    constexpr Qt::PenJoinStyle joins[] = {Qt::SvgMiterJoin, Qt::RoundJoin, Qt::BevelJoin};
    QPen result(color_of(pen.color), pen.width, Qt::SolidLine, caps[int(pen.cap)], joins[int(pen.join)]);
    result.setMiterLimit(10);
    if (!pen.dashes.empty()) {
        // The toolkit counts dashes in pen widths, wants a gap after each dash, and draws no round dot for a
        // dash of length 0.
        const double unit = pen.width > 0 ? pen.width : 1;
        QList<qreal> dashes;
        for (double length : pen.dashes) dashes.push_back(std::max(length / unit, 0.001));
        if (dashes.size() % 2) dashes += QList<qreal>(dashes);
        result.setDashPattern(dashes);
        result.setDashOffset(pen.dash_start / unit);
    }
    return result;
}

}  // namespace

Canvas::Inside::Inside(QPainter& painter) : painter(&painter) {
    state.transform = painter.transform();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
}

Canvas::Inside::Inside(QPaintDevice& device) : own(std::make_unique<QPainter>(&device)) {
    if (!own->isActive()) return;
    painter = own.get();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
}

Canvas::Canvas() : inside_(std::make_unique<Inside>()) {}
Canvas::Canvas(std::unique_ptr<Inside> inside) : inside_(std::move(inside)) {}
Canvas::Canvas(Image& image)
    : inside_(image.empty() ? std::make_unique<Inside>() : std::make_unique<Inside>(picture_of(image))) {}
Canvas::~Canvas() = default;

bool Canvas::paints() const { return inside_->painter; }
double Canvas::dots_per_inch() const { return paints() ? inside_->painter->device()->logicalDpiY() : 72; }

void Canvas::save() {
    inside_->saved.push_back(inside_->state);
    if (paints()) inside_->painter->save();
}

void Canvas::restore() {
    inside_->state = inside_->saved.back();
    inside_->saved.pop_back();
    if (paints()) inside_->painter->restore();
}

void Canvas::translate(double dx, double dy) { transform({1, 0, 0, 1, dx, dy}); }
void Canvas::scale(double x, double y) { transform({x, 0, 0, y, 0, 0}); }

void Canvas::rotate(double degrees) {
    QTransform turn;
    turn.rotate(degrees);  // exact at the right angles
    transform({turn.m11(), turn.m12(), turn.m21(), turn.m22(), 0, 0});
}

void Canvas::transform(const Transform& t) {
    QTransform& all = inside_->state.transform;
    all = QTransform(t.xx, t.xy, t.yx, t.yy, t.dx, t.dy) * all;
    if (paints()) inside_->painter->setTransform(all);
}

Transform Canvas::transform() const {
    const QTransform& t = inside_->state.transform;
    return {t.m11(), t.m12(), t.m21(), t.m22(), t.dx(), t.dy()};
}

void Canvas::clip(const Rect& rect) {
    if (paints()) inside_->painter->setClipRect(rect_of(rect), Qt::IntersectClip);
}

void Canvas::clip(const Path& path, FillRule rule) {
    if (paints()) inside_->painter->setClipPath(path_of(path, rule), Qt::IntersectClip);
}

Rect Canvas::clip_bounds() const {
    if (!paints()) return {-kEverywhere, -kEverywhere, kEverywhere, kEverywhere};
    const QPainter& painter = *inside_->painter;
    QRectF box = painter.hasClipping()
                     ? painter.clipBoundingRect()
                     : inside_->state.transform.inverted().mapRect(QRectF(painter.viewport()));
    return {box.left(), box.top(), box.right(), box.bottom()};
}

void Canvas::set_smooth(bool smooth) {
    inside_->state.smooth = smooth;
    if (paints()) inside_->painter->setRenderHint(QPainter::Antialiasing, smooth);
}

bool Canvas::smooth() const { return inside_->state.smooth; }

void Canvas::fill(const Path& path, Color color, FillRule rule) {
    if (paints()) inside_->painter->fillPath(path_of(path, rule), color_of(color));
}

static bool is_rectangle(const Path& path) {
    constexpr Path::Verb kSides[] = {Path::Verb::move, Path::Verb::line, Path::Verb::line, Path::Verb::line,
                                     Path::Verb::close};
    if (!std::ranges::equal(path.verbs(), kSides)) return false;
    const Point *a = path.points().data(), *b = a + 1, *c = a + 2, *d = a + 3;
    return (a->x == b->x && b->y == c->y && c->x == d->x && d->y == a->y) ||
           (a->y == b->y && b->x == c->x && c->y == d->y && d->x == a->x);
}

void Canvas::stroke(const Path& path, const Pen& pen) {
    if (!paints()) return;
    if (smooth() || !pen.dashes.empty() || !is_rectangle(path)) {
        inside_->painter->strokePath(path_of(path, FillRule::winding), pen_of(pen));
        return;
    }
    Pen side = pen;
    side.cap = Cap::square;
    for (size_t i = 0; i < 4; ++i) line(path.points()[i], path.points()[(i + 1) % 4], side);
}

// Fills the whole dots that a level or upright line covers best. False when it is neither, or dashed.
bool Canvas::Inside::fill_dots(QPointF from, QPointF to, const Pen& pen) {
    const QTransform to_dots = painter->deviceTransform();
    const QPointF a = to_dots.map(from), b = to_dots.map(to);
    const bool level = std::abs(a.y() - b.y()) < 0.01, upright = std::abs(a.x() - b.x()) < 0.01;
    if (level == upright || !pen.dashes.empty()) return false;

    const double scale = std::sqrt(std::abs(to_dots.determinant()));
    const double width = std::max(1.0, std::round(pen.width * scale));
    const double longer = pen.cap == Cap::flat ? 0 : width / 2;
    const auto [start, end] = level ? std::minmax({a.x(), b.x()}) : std::minmax({a.y(), b.y()});
    const double first = std::round(start - longer), length = std::max(1.0, std::round(end + longer) - first);
    const double side = std::round((level ? a.y() : a.x()) - width / 2);
    const QRectF dots = level ? QRectF(first, side, length, width) : QRectF(side, first, width, length);
    painter->fillRect(to_dots.inverted().mapRect(dots), color_of(pen.color));
    return true;
}

void Canvas::line(Point from, Point to, const Pen& pen) {
    if (!paints()) return;
    QPainter& painter = *inside_->painter;
    if (!smooth() && inside_->fill_dots({from.x, from.y}, {to.x, to.y}, pen)) return;
    painter.setPen(pen_of(pen));
    painter.drawLine(QPointF(from.x, from.y), QPointF(to.x, to.y));
}

void Canvas::fill_rectangle(const Rect& rect, Color color) {
    if (paints()) inside_->painter->fillRect(rect_of(rect), color_of(color));
}

void Canvas::stroke_rectangle(const Rect& rect, const Pen& pen) { stroke(Path().add_rectangle(rect), pen); }
void Canvas::fill_ellipse(const Rect& box, Color color) { fill(Path().add_ellipse(box), color); }
void Canvas::stroke_ellipse(const Rect& box, const Pen& pen) { stroke(Path().add_ellipse(box), pen); }

void Canvas::Inside::fill(const QPainterPath& outline, Point origin, double scale, Color color) {
    painter->setTransform(QTransform(scale, 0, 0, scale, origin.x, origin.y) * state.transform);
    painter->fillPath(outline, color_of(color));
    painter->setTransform(state.transform);
}

void Canvas::glyph(const Font& font, uint32_t glyph, Point origin, Color color) {
    if (!paints()) return;
    const Font::Face& face = font.face();
    const double scale = font.size() / face.em;
    if (stamp_glyph(*inside_->painter, face, glyph, {origin.x, origin.y}, scale, color_of(color))) return;
    if (embed_glyph(*inside_->painter, font, glyph, {origin.x, origin.y}, color_of(color))) return;
    inside_->fill(face.glyph(glyph).outline, origin, scale, color);
}

double Canvas::text(const Font& font, std::u16string_view text, Point origin, Color color) {
    if (text.empty()) return 0;
    const Font::Face& face = font.face();
    const Font::Face::Line& line = face.line(text);
    if (paints() && !embed_text(*inside_->painter, font, text, {origin.x, origin.y}, color_of(color)))
        inside_->fill(line.outline, origin, font.size() / face.em, color);
    return line.width * font.size() / face.em;
}

void Canvas::image(const Image& image, const Rect& to) {
    this->image(image, to, {0, 0, double(image.width()), double(image.height())});
}

void Canvas::image(const Image& image, const Rect& to, const Rect& from) {
    if (paints() && !image.empty())
        inside_->painter->drawImage(rect_of(to), picture_of(image), rect_of(from));
}

}  // namespace platform
