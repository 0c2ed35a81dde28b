#include "platform/canvas.h"

#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <QRawFont>

#include "platform/fonts.h"
#include "platform/images.h"
#include "platform/resources.h"
#include "support/bench.h"

namespace {

constexpr int kGlyphs = 2000, kWidth = 1000, kHeight = 800;
constexpr double kEm = 24;
constexpr uint8_t kCodes[] = {207, 250, 106, 35, 206, 38};

QPointF place_of(int i) { return {20 + (i % 60) * 15.7, 40 + i / 60 * 21.3}; }

}  // namespace

BENCHES {
    bench::compare(
        "canvas: 2000 music glyphs",
        [] {
            static platform::Image image(kWidth, kHeight);
            static const platform::Font font(platform::kMusicFamily, kEm);
            image.fill(platform::kWhite);
            platform::Canvas canvas(image);
            for (int i = 0; i < kGlyphs; ++i) {
                const QPointF at = place_of(i);
                canvas.glyph(font, font.glyph(platform::kMusicPage + kCodes[i % std::size(kCodes)]),
                             {at.x(), at.y()});
            }
        },
        [] {
            static QImage image(kWidth, kHeight, QImage::Format_ARGB32_Premultiplied);
            static const std::vector<QPainterPath> outlines = [] {
                const std::string_view file =
                    platform::resource(platform::kFontResources, platform::kMusicFont);
                const QRawFont font(QByteArray(file.data(), qsizetype(file.size())), kEm,
                                    QFont::PreferNoHinting);
                std::vector<QPainterPath> all;
                for (uint8_t code : kCodes)
                    all.push_back(font.pathForGlyph(font.glyphIndexesForString(QChar(0xF000 + code))[0]));
                return all;
            }();
            image.fill(Qt::white);
            QPainter painter(&image);
            painter.setRenderHint(QPainter::Antialiasing);
            for (int i = 0; i < kGlyphs; ++i) {
                painter.setTransform(QTransform::fromTranslate(place_of(i).x(), place_of(i).y()));
                painter.fillPath(outlines[i % std::size(kCodes)], Qt::black);
            }
        });
}
