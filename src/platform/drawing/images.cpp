#include "platform/drawing/images.h"

#include <QBuffer>
#include <QFile>
#include <QFileInfo>
#include <QImage>
#include <QImageReader>
#include <QImageWriter>
#include <algorithm>
#include <cmath>

#include "platform/drawing/canvas_inside.h"
#include "platform/drawing/tiff_resolution.h"

namespace platform {

struct Image::Inside {
    QImage picture;
};

namespace {

constexpr double kInchesPerMeter = 1 / 0.0254;
constexpr QImage::Format kDots = QImage::Format_ARGB32_Premultiplied;
constexpr int kMostMegabytes = int(Image::kMostDots * sizeof(QRgb) >> 20);

bool acceptable(QSize size) {
    return size.width() > 0 && size.height() > 0 && int64_t{size.width()} * size.height() <= Image::kMostDots;
}

// Files hold whole dots per metre; 72 to the inch must come back as 72, not as 72.009.
double per_inch(int per_meter) {
    const double dots = std::round(per_meter / kInchesPerMeter * 10) / 10;
    return dots > 0 ? dots : 72;
}
int per_meter(double per_inch) { return int(std::lround(std::clamp(per_inch, 1.0, 1e6) * kInchesPerMeter)); }

std::optional<Image> read(QIODevice& device) {
    // The toolkit gives a TIFF without a resolution that of the screen, and others only the one across.
    const bool is_tiff = device.peek(2) == "II" || device.peek(2) == "MM";
    const DotsPerInch resolution = is_tiff ? tiff_resolution(device).value_or(DotsPerInch()) : DotsPerInch();
    device.seek(0);
    QImageReader::setAllocationLimit(kMostMegabytes);
    QImageReader reader(&device);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    if (reader.size().isValid() && !acceptable(reader.size())) return {};
    QImage picture = reader.read();
    if (!acceptable(picture.size())) return {};
    Image image;
    picture_of(image) = std::move(picture).convertToFormat(kDots);
    if (is_tiff) image.set_dots_per_inch(resolution.across, resolution.down);
    return image;
}

}  // namespace

QImage& picture_of(Image& image) { return image.inside().picture; }
const QImage& picture_of(const Image& image) { return image.inside().picture; }

Image::Image() : inside_(std::make_unique<Inside>()) {}

Image::Image(int width, int height) : Image() {
    if (!acceptable({width, height})) return;
    inside_->picture = QImage(width, height, kDots);
    inside_->picture.fill(Qt::transparent);
    set_dots_per_inch(72);
}

Image::Image(const Image& other) : inside_(std::make_unique<Inside>(*other.inside_)) {}
Image::Image(Image&& other) noexcept : Image() { std::swap(inside_, other.inside_); }
Image& Image::operator=(const Image& other) {
    *inside_ = *other.inside_;
    return *this;
}
Image& Image::operator=(Image&& other) noexcept {
    std::swap(inside_, other.inside_);
    return *this;
}
Image::~Image() = default;

std::optional<Image> Image::decode(std::span<const std::byte> file) {
    QByteArray bytes = QByteArray::fromRawData(reinterpret_cast<const char*>(file.data()), file.size());
    QBuffer buffer(&bytes);
    return buffer.open(QIODevice::ReadOnly) ? read(buffer) : std::nullopt;
}

std::optional<Image> Image::load(const std::string& path) {
    QFile file(QFile::decodeName(path.c_str()));
    return file.open(QIODevice::ReadOnly) ? read(file) : std::nullopt;
}

bool Image::empty() const { return inside_->picture.isNull(); }
int Image::width() const { return inside_->picture.width(); }
int Image::height() const { return inside_->picture.height(); }

double Image::dots_per_inch() const { return per_inch(inside_->picture.dotsPerMeterX()); }
double Image::dots_per_inch_down() const { return per_inch(inside_->picture.dotsPerMeterY()); }

void Image::set_dots_per_inch(double across, double down) {
    inside_->picture.setDotsPerMeterX(per_meter(across));
    inside_->picture.setDotsPerMeterY(per_meter(down));
}

Color Image::dot(int x, int y) const {
    if (!inside_->picture.valid(x, y)) return {0, 0, 0, 0};
    const QRgb dot = inside_->picture.pixel(x, y);
    return {uint8_t(qRed(dot)), uint8_t(qGreen(dot)), uint8_t(qBlue(dot)), uint8_t(qAlpha(dot))};
}

void Image::fill(Color c) { inside_->picture.fill(QColor(c.red, c.green, c.blue, c.alpha)); }

Image Image::scaled(int width, int height) const {
    Image image;
    if (acceptable({width, height}))
        image.inside_->picture =
            inside_->picture.scaled(width, height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return image;
}

std::vector<std::byte> Image::encode(const std::string& format) const {
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QImageWriter writer(&buffer, format.c_str());
    if (!writer.write(inside_->picture)) return {};
    const auto* bytes = reinterpret_cast<const std::byte*>(buffer.data().constData());
    return {bytes, bytes + buffer.data().size()};
}

bool Image::save(const std::string& path) const {
    return QImageWriter(QFile::decodeName(path.c_str())).write(inside_->picture);
}

}  // namespace platform
