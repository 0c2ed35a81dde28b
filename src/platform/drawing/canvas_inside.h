#pragma once

// For the platform room alone: how windows, widgets and printers hand out their canvas.

#include <QPainter>
#include <memory>
#include <vector>

#include "platform/drawing/canvas.h"

class QImage;

namespace platform {

struct Canvas::Inside {
    Inside() = default;
    // The painter stays the caller's; its transform and clip are where the canvas starts.
    explicit Inside(QPainter& painter);
    // Paints on the device while the canvas lives.
    explicit Inside(QPaintDevice& device);

    void fill(const QPainterPath& outline, Point origin, double scale, Color color);

    bool fill_dots(QPointF from, QPointF to, const Pen& pen);

    std::unique_ptr<QPainter> own;
    QPainter* painter = nullptr;  // nothing when the canvas only measures

    // Followed here too, since a measuring canvas has no painter.
    struct State {
        QTransform transform;
        bool smooth = true;
    };
    State state;
    std::vector<State> saved;
};

// In a widget's paintEvent:  QPainter painter(this);  Canvas canvas = canvas_over(painter);
inline Canvas canvas_over(QPainter& painter) { return Canvas(std::make_unique<Canvas::Inside>(painter)); }
inline Canvas canvas_over(QPaintDevice& device) { return Canvas(std::make_unique<Canvas::Inside>(device)); }

QImage& picture_of(Image& image);
const QImage& picture_of(const Image& image);

}  // namespace platform
