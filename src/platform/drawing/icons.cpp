#include "platform/drawing/icons.h"

#include <QSvgRenderer>

#include "platform/drawing/canvas_inside.h"

namespace platform {

void draw_icon(Canvas& canvas, std::string_view svg, const Rect& box, Color color) {
    QPainter* painter = canvas.inside().painter;
    if (!painter) return;
    QByteArray colored(svg.data(), qsizetype(svg.size()));
    colored.replace("currentColor", QColor(color.red, color.green, color.blue).name().toLatin1());
    const Canvas::Scope scope(canvas);
    QSvgRenderer(colored).render(painter, QRectF(box.left, box.top, box.width(), box.height()));
}

}  // namespace platform
