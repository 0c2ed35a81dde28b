#include "platform/drawing/canvas.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <QRawFont>

#include "platform/drawing/fonts.h"
#include "platform/drawing/images.h"
#include "platform/drawing/path.h"
#include "platform/files/resources.h"
#include "support/bench.h"

namespace {

constexpr int kThings = 2000, kWidth = 1000, kHeight = 800;
constexpr double kEm = 24;
constexpr uint8_t kCodes[] = {207, 250, 106, 35, 206, 38};

QPointF place_of(int i) { return {20 + (i % 60) * 15.7, 40 + i / 60 * 21.3}; }

template <class Draw>
void on_canvas(Draw draw) {
    static platform::Image image(kWidth, kHeight);
    image.fill(platform::kWhite);
    platform::Canvas canvas(image);
    for (int i = 0; i < kThings; ++i) draw(canvas, i, platform::Point{place_of(i).x(), place_of(i).y()});
}

template <class Draw>
void on_painter(Draw draw) {
    static QImage image(kWidth, kHeight, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    for (int i = 0; i < kThings; ++i) draw(painter, i, place_of(i));
}

std::vector<QPainterPath> outlines() {
    const std::string_view file = platform::resource(platform::kFontResources, platform::kMusicFont);
    const QRawFont font(QByteArray(file.data(), qsizetype(file.size())), kEm, QFont::PreferNoHinting);
    std::vector<QPainterPath> all;
    for (uint8_t code : kCodes)
        all.push_back(font.pathForGlyph(font.glyphIndexesForString(QChar(0xF000 + code))[0]));
    return all;
}

}  // namespace

BENCHES {
    bench::compare(
        "canvas: 2000 music glyphs",
        [] {
            on_canvas([font = platform::Font(platform::kMusicFamily, kEm)](platform::Canvas& canvas, int i,
                                                                           platform::Point at) {
                canvas.glyph(font, font.glyph(platform::kMusicPage + kCodes[i % std::size(kCodes)]), at);
            });
        },
        [] {
            static const std::vector<QPainterPath> glyphs = outlines();
            on_painter([](QPainter& painter, int i, QPointF at) {
                painter.setTransform(QTransform::fromTranslate(at.x(), at.y()));
                painter.fillPath(glyphs[i % std::size(kCodes)], Qt::black);
            });
        },
        1.5);
    bench::compare(
        "canvas: 2000 lines and curves",
        [] {
            on_canvas([](platform::Canvas& canvas, int, platform::Point at) {
                canvas.line(at, {at.x + 40, at.y}, {.width = 1.3});
                canvas.fill(platform::Path()
                                .move_to(at.x, at.y)
                                .cubic_to(at.x + 5, at.y - 8, at.x + 30, at.y - 8, at.x + 40, at.y)
                                .cubic_to(at.x + 30, at.y - 6, at.x + 5, at.y - 6, at.x, at.y)
                                .close(),
                            platform::kBlack);
            });
        },
        [] {
            on_painter([](QPainter& painter, int, QPointF at) {
                painter.setPen(QPen(Qt::black, 1.3, Qt::SolidLine, Qt::FlatCap));
                painter.drawLine(at, at + QPointF(40, 0));
                QPainterPath path(at);
                path.cubicTo(at + QPointF(5, -8), at + QPointF(30, -8), at + QPointF(40, 0));
                path.cubicTo(at + QPointF(30, -6), at + QPointF(5, -6), at);
                painter.fillPath(path, Qt::black);
            });
        },
        1.5);
}
