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

std::span<const std::byte> bytes_of(const std::string& file) { return std::as_bytes(std::span(file)); }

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

Picture::Picture(std::string file, EFILE_TYPE kind) {
    if (kind == kTiffFile) {
        image_ = platform::Image::decode(bytes_of(file)).value_or(platform::Image());
        if (!image_.empty()) size_ = size_of_tiff(image_);
    } else if (kind == kPictFile) {
        image_ = DecodePict(bytes_of(file));
        if (!image_.empty()) size_ = size_of_pict(image_);
    } else if (kind == kEpsFile) {
        file_ = std::move(file);
        const std::optional<EpsFile> eps = ReadEps(bytes_of(file_));
        if (!eps) return;
        eps_ = *eps;
        image_ = platform::Image::decode(eps_.preview).value_or(platform::Image());
        size_ = size_of_eps(eps_);
    }
}

int64_t Picture::memory() const {
    int64_t sum = int64_t(file_.size()) + memory_of(image_) + memory_of(printed_);
    for (const platform::Image& half : halves_) sum += memory_of(half);
    return sum;
}

bool Picture::prepare_for_paper() {
    if (eps_.program.empty()) return true;
    if (!std::exchange(has_run_, true)) printed_ = RunEps(eps_);
    return !printed_.empty();
}

// The smallest copy that still has a dot for each of the screen's.
const platform::Image& Picture::reduced_to(double dots) const {
    const platform::Image* copy = &image_;
    for (size_t i = 0; copy->width() / 2 >= dots && copy->height() > 1; ++i) {
        if (i == halves_.size()) halves_.push_back(copy->scaled(copy->width() / 2, copy->height() / 2));
        copy = &halves_[i];
    }
    return *copy;
}

bool Picture::draw(const EFRECT& place) const {
    if (GetGraphicsContext().TakePicture(*this, place)) return true;
    EGraphicsContextHard& context = HardContext();
    if (!GState::CurGState.IsScreen()) return context.DrawImage(printed_.empty() ? image_ : printed_, place);
    const double width = context.place(place.right, 0).x - context.place(place.left, 0).x;
    return context.DrawImage(reduced_to(std::abs(width * context.canvas().transform().xx)), place);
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
    const int fitting = measured > 0 ? width * kMeasured / measured : kMeasured;
    const int size = std::min(fitting, height / kOvpuPerPoint);
    if (size <= 0) return;
    setfont({DefaultFont_SansSerif(), int16_t(size), 0});
    context.EGC_StringWide(text, x + (width - width_of(text)) / 2, y + height / 2 - width_of(u"-"), false,
                           kTextUnicode);
}
