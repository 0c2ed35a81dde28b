#include "platform/windows/window_places.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/windows/main_window.h"
#include "platform/windows/screens.h"
#include "platform/windows/windows.h"
#include "platform/windows/windows_inside.h"

using namespace platform;

namespace {

std::array<bool, kLastPalette + 1> first_shown;
bool shown_before = false;

// Whether a visible document has its corner so near that the titles would cover each other.
bool taken(Point corner, const Window& except) {
    constexpr double kNear = 5;
    return std::ranges::any_of(windows(), [&](const Window* window) {
        if (window == &except || !window->is_document() || !window->visible()) return false;
        const Rect frame = window->frame();
        return std::abs(frame.left - corner.x) <= kNear && std::abs(frame.top - corner.y) <= kNear;
    });
}

}  // namespace

void CenterWindow(Window& window, const Window* relative) {
    const Rect beside = relative ? relative->frame() : MainWindow::the()->document_area();
    window.set_frame(place_inside(screen_of(beside).usable, window.frame(), 1.0 / 2, 1.0 / 3));
}

Rect StaggerWindow(Window& window, const Rect& wished) {
    const Rect area = MainWindow::the()->document_area();
    const Rect base = wished.empty() ? area : wished;
    Rect place = base;
    for (int row = 0; row < 4; ++row) {
        for (int step = 0; step < 4; ++step) {
            const Point corner = {base.left + 6 * (row + step), base.top + 8 * row + 16 * step};
            if (taken(corner, window)) continue;
            const double dx = corner.x - base.left, dy = corner.y - base.top;
            place = {corner.x, corner.y, std::min(base.right + dx, area.right),
                     std::min(base.bottom + dy, area.bottom)};
            window.set_frame(place);
            return window.frame();
        }
    }
    window.set_frame(place);
    return window.frame();
}

void SetInitialFloatingWindowState(int kind, bool shown) {
    if (kind >= kFirstPalette && kind <= kLastPalette) first_shown[size_t(kind)] = shown;
}

void TSLM_ShowFloatingWindows() {
    if (!std::exchange(shown_before, true))
        for (int kind = kFirstPalette; kind <= kLastPalette; ++kind)
            if (Window* palette = first_shown[size_t(kind)] ? window_of_kind(int16_t(kind)) : nullptr)
                palette->show();
    set_palettes_in_sight(true);
}

void TSLM_HideFloatingWindows() { set_palettes_in_sight(false); }

bool DisposeAllDocumentWindows() {
    while (Window* front = front_document()) {
        const size_t before = windows().size();
        if (!front->close() && windows().size() == before) return false;
    }
    return true;
}
