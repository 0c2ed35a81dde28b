#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/geometry.h"

namespace platform {

// A picture of dots with alpha. Copies share their dots until one of them is painted on.
class Image {
public:
    // More dots than this are refused: a small file can claim any size.
    static constexpr int64_t kMostDots = int64_t{1} << 28;

    Image();
    // Transparent. Empty when a side isn't positive or the whole would exceed kMostDots.
    Image(int width, int height);
    Image(const Image&);
    Image(Image&&) noexcept;
    Image& operator=(const Image&);
    Image& operator=(Image&&) noexcept;
    ~Image();

    // PNG, JPEG, BMP, GIF, SVG and whatever else the machine decodes; nothing when it can't.
    static std::optional<Image> decode(std::span<const std::byte> file);
    static std::optional<Image> load(const std::string& path);

    bool empty() const;
    int width() const;
    int height() const;

    // As the file tells it; 72 when it doesn't. A fax has fewer down than across.
    double dots_per_inch() const;
    double dots_per_inch_down() const;
    void set_dots_per_inch(double dots) { set_dots_per_inch(dots, dots); }
    void set_dots_per_inch(double across, double down);

    Color dot(int x, int y) const;
    void fill(Color color);
    Image scaled(int width, int height) const;

    // `format` is a file name's extension: "png", "jpg", "bmp", "tif". Empty when that can't be written.
    std::vector<std::byte> encode(const std::string& format) const;
    bool save(const std::string& path) const;

    struct Inside;
    const Inside& inside() const { return *inside_; }
    Inside& inside() { return *inside_; }

private:
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
