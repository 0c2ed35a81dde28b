#include "engine/graphics/picture_programs.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/eps_file.h"
#include "platform/child_process.h"

namespace {

constexpr double kMostDots = 1 << 26;

platform::Image picture_from(const platform::ChildTask& task) {
    const auto png = platform::run_child(task);
    return png ? platform::Image::decode(*png).value_or(platform::Image()) : platform::Image();
}

bool is_black(const platform::Image& image) {
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (image.dot(x, y) != platform::kBlack) return false;
    return true;
}

// Dots per inch, which stand in the extended head of the second version. The decoder doesn't pass them on.
void take_resolution(std::span<const std::byte> pict, platform::Image& image) {
    constexpr size_t kHeadAt = 526, kAcrossAt = 532, kDownAt = 536, kHeadEnd = 540;
    constexpr uint32_t kExtendedHead = 0x0C00FFFE;
    const auto number = [pict](size_t at) {
        uint32_t value = 0;
        for (size_t i = 0; i < 4; ++i) value = value << 8 | uint32_t(pict[at + i]);
        return value;
    };
    const bool tells = pict.size() >= kHeadEnd && number(kHeadAt) == kExtendedHead;
    constexpr double kFixed = 65536, kScreen = 72;
    image.set_dots_per_inch(tells ? number(kAcrossAt) / kFixed : kScreen,
                            tells ? number(kDownAt) / kFixed : kScreen);
}

}  // namespace

// Without limits a small file that claims many dots keeps the decoder busy. One that only draws comes back
// black.
platform::Image DecodePict(std::span<const std::byte> file) {
    platform::Image image = picture_from(
        {.command = {"gm", "convert", "-limit", "pixels", "64M", "-limit", "disk", "0", "pict:-", "png:-"},
         .input = file});
    if (is_black(image)) return {};
    take_resolution(file, image);
    return image;
}

platform::Image RunEps(const EpsFile& eps) {
    constexpr double kFinest = 600, kPointsInInch = 72;
    const double points =
        std::max(1., double(eps.right) - eps.left) * std::max(1., double(eps.top) - eps.bottom);
    const int dots_per_inch = int(std::clamp(kPointsInInch * std::sqrt(kMostDots / points), 1., kFinest));
    return picture_from(
        {.command = {"gs", "-q", "-dSAFER", "-dBATCH", "-dNOPAUSE", "-dEPSCrop", "-sDEVICE=pngalpha",
                     "-dTextAlphaBits=4", "-dGraphicsAlphaBits=4", "-r" + std::to_string(dots_per_inch),
                     "-sstdout=%stderr", "-sOutputFile=%stdout", "-"},
         .input = eps.program});
}
