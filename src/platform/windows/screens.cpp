#include "platform/windows/screens.h"

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>

#include "platform/geometry_inside.h"

namespace platform {

namespace {

double shared_area(const Rect& a, const Rect& b) {
    const double width = std::min(a.right, b.right) - std::max(a.left, b.left);
    const double height = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
    return std::max(width, 0.0) * std::max(height, 0.0);
}

}  // namespace

std::vector<Screen> screens() {
    std::vector<Screen> all;
    for (const QScreen* screen : QGuiApplication::screens()) {
        const Screen ours = {rect_of(screen->geometry()), rect_of(screen->availableGeometry()),
                             screen->logicalDotsPerInch()};
        all.insert(screen == QGuiApplication::primaryScreen() ? all.begin() : all.end(), ours);
    }
    // While monitors are changed there may be none for a moment.
    if (all.empty()) all.push_back({{0, 0, 1280, 800}, {0, 0, 1280, 800}});
    return all;
}

Screen screen_of(const Rect& rect) {
    const std::vector<Screen> all = screens();
    return *std::ranges::max_element(all, {},
                                     [&](const Screen& screen) { return shared_area(screen.whole, rect); });
}

Rect place_inside(const Rect& outer, const Rect& inner, double across, double down) {
    const double left = outer.left + (outer.width() - inner.width()) * across;
    const double top = outer.top + (outer.height() - inner.height()) * down;
    return {left, top, left + inner.width(), top + inner.height()};
}

}  // namespace platform
