#include "engine/graphics/picture.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/picture_programs.h"
#include "engine/utility/texts/unicode.h"

namespace {

constexpr double kScreen = 72;  // dots per inch

int64_t memory_of(const platform::Image& image) {
    return int64_t{image.width()} * image.height() * int64_t{sizeof(uint32_t)};
}

OVPU side(double ovpu) { return OVPU(std::clamp(std::trunc(ovpu), 1., 32767.)); }
OVPU length_of(int dots, double per_inch) { return side(dots * kOvpuPerInch.value / per_inch); }

EPOINT size_of_eps(const EpsFile& eps) {
    constexpr double kPoint = kOvpuPerPoint.value;
    return {side((double(eps.right) - eps.left) * kPoint), side((double(eps.top) - eps.bottom) * kPoint)};
}

EPOINT size_of_pict(const platform::Image& image) {
    return {length_of(image.width(), std::max(image.dots_per_inch(), kScreen)),
            length_of(image.height(), std::max(image.dots_per_inch_down(), kScreen))};
}

// One that would be tiny is enlarged until a person can see it.
EPOINT size_of_tiff(const platform::Image& image) {
    constexpr OVPU kSmall = 71, kLeast = 18;
    const EPOINT size{length_of(image.width(), image.dots_per_inch()),
                      length_of(image.height(), image.dots_per_inch_down())};
    if (size.x > kSmall && size.y > kSmall) return size;
    const double by = double(kLeast.value) / std::min(size.x, size.y).value;
    return {side(size.x.value * by), side(size.y.value * by)};
}

}  // namespace

Picture::Picture(const platform::FilePath& path, EFILE_TYPE kind) {
    if (kind == kTiffFile) {
        path_ = path;
        if (image().empty())
            path_.clear();
        else
            size_ = size_of_tiff(image_);
    } else if ((kind == kPictFile || kind == kEpsFile) && !platform::read_file(path, file_)) {
        const std::span<const std::byte> bytes = std::as_bytes(std::span(file_));
        if (kind == kPictFile) {
            image_ = DecodePict(bytes);
            if (!image_.empty()) size_ = size_of_pict(image_);
            file_ = {};
        } else if (const std::optional<EpsFile> eps = ReadEps(bytes)) {
            eps_ = *eps;
            image_ = platform::Image::decode(eps_.preview).value_or(platform::Image());
            size_ = size_of_eps(eps_);
        }
    }
    width_ = image_.width(), height_ = image_.height();
}

const platform::Image& Picture::image() const {
    if (image_.empty() && !path_.empty()) image_ = platform::Image::load(path_).value_or(platform::Image());
    return image_;
}

void Picture::drop_whole() {
    if (!path_.empty()) image_ = {};
}

int64_t Picture::memory() const {
    int64_t sum = int64_t(file_.size()) + memory_of(image_) + memory_of(printed_) + memory_of(fitted_);
    for (const platform::Image& half : halves_) sum += memory_of(half);
    return sum;
}

bool Picture::prepare_for_paper() {
    if (eps_.program.empty()) return true;
    if (!std::exchange(has_run_, true)) printed_ = RunEps(eps_);
    return !printed_.empty();
}

// The smallest copy that still has a dot for each of the screen's. Each is half as wide as the one before.
const platform::Image& Picture::reduced_to(int width) const {
    size_t level = 0;
    while (width_ >> (level + 1) >= width && height_ >> (level + 1) > 0) ++level;
    if (level == 0) return image();
    if (halves_.size() < level) halves_.resize(level);
    platform::Image& copy = halves_[level - 1];
    if (copy.empty()) {
        const platform::Image* larger = nullptr;
        for (size_t i = 0; i + 1 < level; ++i)
            if (!halves_[i].empty()) larger = &halves_[i];
        copy = (larger ? *larger : image()).scaled(width_ >> level, height_ >> level);
    }
    return copy;
}

// One that is painted twice at a size has a copy of just that size, which is painted much faster.
const platform::Image& Picture::fitted_to(int width, int height) const {
    constexpr int64_t kMostDots = 1 << 22;
    const bool stays = width == last_width_ && height == last_height_;
    last_width_ = width, last_height_ = height;
    if (fitted_.width() == width && fitted_.height() == height) return fitted_;
    const platform::Image& reduced = reduced_to(width);
    if (!stays || int64_t{width} * height > kMostDots) return reduced;
    return fitted_ = reduced.scaled(width, height);
}

bool Picture::draw(const EFRECT& place) const {
    if (GetGraphicsContext().TakePicture(*this, place)) return true;
    EGraphicsContextHard& context = HardContext();
    if (!GState::CurGState.IsScreen()) return context.DrawImage(printed_.empty() ? image() : printed_, place);
    if (width_ == 0) return false;

    // On whole dots of the screen, so that its own need no blending, and equally large wherever it lies.
    const platform::Transform to_dots = context.canvas().transform();
    const platform::Point from = to_dots(context.place(place.left, place.top));
    const platform::Point to = to_dots(context.place(place.right, place.bottom));
    const int left = rounded(from.x), top = rounded(from.y);
    const int width = rounded(to.x - from.x), height = rounded(to.y - from.y);
    if (width <= 0 || height <= 0) return true;
    const auto x = [&](int dot) { return (dot - to_dots.dx) / to_dots.xx; };
    const auto y = [&](int dot) { return (dot - to_dots.dy) / to_dots.yy; };
    context.canvas().image(fitted_to(width, height), {x(left), y(top), x(left + width), y(top + height)});
    return true;
}

void DrawPictureFrame(const EFRECT& place, bool fill) {
    constexpr float kInside = 4;
    constexpr int16_t kWhite = 100;
    const SAVEPEN pen;
    const EFRECT frame(place.left + kInside, place.top - kInside, place.right - kInside,
                       place.bottom + kInside);
    GetGraphicsContext().EGC_Rectangle(frame, kOvpuPerPoint, fill, kWhite);
}

void DrawPicturePlaceholder(const std::string& name, const EFRECT& place) {
    constexpr int16_t kMeasured = 12;  // points
    constexpr OVPU kMargin = 12;
    DrawPictureFrame(place, true);
    const OVPU x = OVPU(place.left), y = OVPU(place.bottom);
    const OVPU width = OVPU(place.right) - x, height = OVPU(place.top) - y;
    EGraphicsContext& context = GetGraphicsContext();
    const SAVEFONT font;

    const std::u16string text = to_utf16(name);
    const auto width_of = [&](std::u16string_view s) {
        return OVPU(context.EGC_StringWide(s, 0, 0, true, kTextUnicode));
    };
    setfont({DefaultFont_SansSerif(), kMeasured, 0});
    const OVPU measured = width_of(text);
    const int fitting = measured > 0 ? (width - 2 * kMargin) * kMeasured / measured : kMeasured;
    const int size = std::min(fitting, height / kOvpuPerPoint);
    if (size <= 0) return;
    setfont({DefaultFont_SansSerif(), int16_t(size), 0});
    context.EGC_StringWide(text, x + (width - width_of(text)) / 2, y + height / 2 - width_of(u"-"), false,
                           kTextUnicode);
}
