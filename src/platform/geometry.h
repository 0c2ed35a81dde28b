#pragma once

#include <cstdint>

namespace platform {

// Places on a canvas, in a window or on the screen. y grows downwards.
struct Point {
    double x = 0, y = 0;
    bool operator==(const Point&) const = default;
};

struct Rect {
    double left = 0, top = 0, right = 0, bottom = 0;
    double width() const { return right - left; }
    double height() const { return bottom - top; }
    bool empty() const { return right <= left || bottom <= top; }
    bool contains(Point p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }
    bool operator==(const Rect&) const = default;
};

// x' = xx * x + yx * y + dx, y' = xy * x + yy * y + dy.
struct Transform {
    double xx = 1, xy = 0, yx = 0, yy = 1, dx = 0, dy = 0;
    Point operator()(Point p) const { return {xx * p.x + yx * p.y + dx, xy * p.x + yy * p.y + dy}; }
    bool operator==(const Transform&) const = default;
};

struct Color {
    uint8_t red = 0, green = 0, blue = 0, alpha = 255;
    bool operator==(const Color&) const = default;
};

inline constexpr Color kBlack{0, 0, 0};
inline constexpr Color kWhite{255, 255, 255};

}  // namespace platform
