#include "engine/graphics/icons.h"

#include <span>
#include <string>
#include <unordered_map>

#include "engine/graphics/contexts/canvas_context.h"
#include "platform/drawing/images.h"
#include "platform/files/resources.h"

static const platform::Image& picture_of(int32_t icon) {
    static std::unordered_map<int32_t, platform::Image> all;
    const auto [found, is_new] = all.try_emplace(icon);
    if (is_new) {
        const std::string_view file = platform::resource("icons/" + std::to_string(icon) + ".png");
        if (auto image = platform::Image::decode(std::as_bytes(std::span(file)))) found->second = *image;
    }
    return found->second;
}

bool Draw32x32Icon(DUNIT x, DUNIT y, int32_t icon) {
    constexpr double kSide = 32;
    const platform::Image& picture = picture_of(icon);
    if (picture.empty()) return false;
    HardContext().canvas().image(picture,
                                 {double(x.value), y.value - kSide, x.value + kSide, double(y.value)});
    return true;
}
