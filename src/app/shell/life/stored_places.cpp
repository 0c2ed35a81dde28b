#include "app/shell/life/stored_places.h"

#include <algorithm>

#include "app/shell/life/preferences.h"
#include "platform/windows/main_window.h"
#include "platform/windows/windows.h"

using platform::Rect;

namespace {

constexpr uint32_t kKeptWindowType = 12;
constexpr uint32_t kRectSize = 8;

Rect first_document;  // from the corner of the documents' area

std::string bytes_of(const Rect& r) {
    std::string block;
    for (const double edge : {r.top, r.left, r.bottom, r.right})
        PutNumberInBlock(block, block.size(), int32_t(edge));
    return block;
}

Rect rect_in(std::string_view block) {
    const auto edge = [block](size_t place) { return double(NumberInBlock(block, place)); };
    return {edge(2), edge(0), edge(6), edge(4)};
}

Rect moved(const Rect& r, double right, double down) {
    return {r.left + right, r.top + down, r.right + right, r.bottom + down};
}

std::optional<std::string> get_front_document() {
    const platform::Window* front = platform::front_document();
    if (!front || front->filling()) return {};
    const Rect area = platform::MainWindow::the()->document_area();
    return bytes_of(first_document = moved(front->frame(), -area.left, -area.top));
}

const PreferenceBlocks kStoredPlaces{
    {.number = 265,
     .headed = true,
     .size = kRectSize,
     .get = get_front_document,
     .set = [](std::string_view block) { first_document = rect_in(block); }}};

}  // namespace

Rect GetDefaultDocWindowPosition() {
    constexpr double kSmallest = 200, kOverhang = 8;
    if (first_document.empty()) return {};
    const Rect area = platform::MainWindow::the()->document_area();
    Rect r = moved(first_document, area.left, area.top);
    r.right = std::max(r.right, r.left + kSmallest), r.bottom = std::max(r.bottom, r.top + kSmallest);
    const bool fits = area.contains({r.left + kOverhang, r.top + kOverhang}) &&
                      area.contains({r.right - kOverhang, r.bottom - kOverhang});
    return fits ? r : Rect();
}

void SaveWinPos(KeptWindow window, const Rect& frame) {
    SavePreferenceEntries({{kKeptWindowType, window, bytes_of(frame)}});
}

bool LoadWinPos(KeptWindow window, Rect& frame) {
    const std::string block = LoadPreferenceEntry(kKeptWindowType, window);
    if (block.size() != kRectSize) return false;
    frame = rect_in(block);
    return true;
}
