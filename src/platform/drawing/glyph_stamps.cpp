#include "platform/drawing/glyph_stamps.h"

#include <QImage>
#include <QPaintEngine>
#include <cmath>
#include <unordered_map>

#include "platform/drawing/fonts_inside.h"

namespace platform {

namespace {

constexpr int kSteps = 4;              // places within a dot, along either side
constexpr int kLargest = 160;          // dots
constexpr qsizetype kRoom = 32 << 20;  // bytes of pictures before all are dropped

struct Key {
    const Font::Face* face;
    uint32_t glyph;
    float scale;
    QRgb color;
    int step;
    bool operator==(const Key&) const = default;
};

struct Hash {
    size_t operator()(const Key& key) const {
        size_t hash = reinterpret_cast<size_t>(key.face) >> 4;
        for (const size_t part :
             {size_t(key.glyph), std::hash<float>()(key.scale), size_t(key.color), size_t(key.step)})
            hash = (hash ^ part) * 0x9E3779B97F4A7C15u;
        return hash ^ hash >> 32;
    }
};

struct Stamp {
    QImage picture;  // null: the glyph shows nothing
    QPoint corner;   // from the dot that the origin lies in
};

Stamp make_stamp(const Font::Face::Glyph& glyph, double scale, QPointF within, QColor color) {
    const QTransform placed(scale, 0, 0, scale, within.x(), within.y());
    const QRect box = placed.mapRect(glyph.box).toAlignedRect().adjusted(-1, -1, 1, 1);
    if (glyph.box.isEmpty()) return {};
    Stamp stamp{QImage(box.size(), QImage::Format_ARGB32_Premultiplied), box.topLeft()};
    stamp.picture.fill(Qt::transparent);
    QPainter painter(&stamp.picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setTransform(placed * QTransform::fromTranslate(-box.left(), -box.top()));
    painter.fillPath(glyph.outline, color);
    return stamp;
}

}  // namespace

bool stamp_glyph(QPainter& painter, const Font::Face& face, uint32_t number, QPointF origin, double scale,
                 QColor color) {
    const QTransform& to_dots = painter.deviceTransform();
    if (to_dots.type() > QTransform::TxScale || to_dots.m11() != to_dots.m22() || to_dots.m11() <= 0)
        return false;
    if (!painter.testRenderHint(QPainter::Antialiasing) ||
        painter.paintEngine()->type() != QPaintEngine::Raster)
        return false;
    const Font::Face::Glyph& glyph = face.glyph(number);
    const double in_dots = scale * to_dots.m11();
    if (std::max(glyph.box.width(), glyph.box.height()) * std::abs(in_dots) > kLargest) return false;

    const QPointF at = to_dots.map(origin);
    const int x = int(std::floor(at.x() * kSteps + 0.5)), y = int(std::floor(at.y() * kSteps + 0.5));
    const QPoint dot(int(std::floor(double(x) / kSteps)), int(std::floor(double(y) / kSteps)));
    const int step_x = x - dot.x() * kSteps, step_y = y - dot.y() * kSteps;

    static std::unordered_map<Key, Stamp, Hash> stamps;
    static qsizetype used = 0;
    const auto [found, is_new] =
        stamps.try_emplace({&face, number, float(in_dots), color.rgba(), step_y * kSteps + step_x});
    if (is_new) {
        found->second = make_stamp(glyph, in_dots, {double(step_x) / kSteps, double(step_y) / kSteps}, color);
        used += found->second.picture.sizeInBytes() + qsizetype(sizeof(QImage)) * 8;
    }
    const Stamp& stamp = found->second;
    if (!stamp.picture.isNull()) {
        const QPoint corner = dot + stamp.corner;
        if (to_dots.type() <= QTransform::TxTranslate && to_dots.dx() == std::floor(to_dots.dx()) &&
            to_dots.dy() == std::floor(to_dots.dy())) {
            painter.drawImage(corner - QPoint(int(to_dots.dx()), int(to_dots.dy())), stamp.picture);
        } else {
            // Makes the painter's unit one dot, whatever the screen's own scale is.
            const QTransform before = painter.worldTransform();
            painter.setWorldTransform(to_dots.inverted() * before);
            painter.drawImage(corner, stamp.picture);
            painter.setWorldTransform(before);
        }
    }
    if (used > kRoom) {
        stamps.clear();
        used = 0;
    }
    return true;
}

}  // namespace platform
