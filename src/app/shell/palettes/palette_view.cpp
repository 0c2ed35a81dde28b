#include "app/shell/palettes/palette_view.h"

#include <algorithm>
#include <utility>

#include "app/shell/current_tool.h"
#include "app/shell/playback_asks.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/score/frames/layers.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/icons.h"
#include "platform/drawing/path.h"
#include "platform/event_loop.h"
#include "platform/windows/look.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

constexpr double kMargin = 5;  // around all buttons
constexpr double kCorner = 6;
constexpr uint8_t kHoverAlpha = 28;

bool IsClassic() { return gToolBarStyle == kClassicToolBar; }
double CellSize() { return IsClassic() ? 24 : 32; }

Rect Inset(const Rect& r, double by) { return {r.left + by, r.top + by, r.right - by, r.bottom - by}; }

Path Rounded(const Rect& r) {
    constexpr double c = kCorner, k = kCorner * 0.448;  // control points of a quarter circle
    Path path;
    path.move_to(r.left + c, r.top).line_to(r.right - c, r.top);
    path.cubic_to(r.right - k, r.top, r.right, r.top + k, r.right, r.top + c).line_to(r.right, r.bottom - c);
    path.cubic_to(r.right, r.bottom - k, r.right - k, r.bottom, r.right - c, r.bottom)
        .line_to(r.left + c, r.bottom);
    path.cubic_to(r.left + k, r.bottom, r.left, r.bottom - k, r.left, r.bottom - c)
        .line_to(r.left, r.top + c);
    return path.cubic_to(r.left, r.top + k, r.left + k, r.top, r.left + c, r.top).close();
}

Color InkOf(TMXTOOLID tool) {
    if (IsClassic() && IsSimpleTool(tool)) {
        const Color layer = on_canvas(GetOrvenaItemColor(ECOLOR_ITEM(ECI_LAYER_1 + GetCurrentLayer())));
        if (layer != kBlack) return layer;
    }
    return look().text;
}

}  // namespace

PaletteView::PaletteView(Palette palette, int columns) : palette_(std::move(palette)), columns_(columns) {
    set_wished_size(columns * CellSize() + 2 * kMargin, CellSize());
}

bool PaletteView::Shows(TMXTOOLID tool) const { return IsToolOffered(tool); }
bool PaletteView::Allows(TMXTOOLID tool) const {
    return GetPlaybackIsActive() ? IsOn(tool) : IsToolAllowedForCurrentVoicing(tool);
}
bool PaletteView::IsOn(TMXTOOLID tool) const { return IsToolShownAsOn(tool); }
void PaletteView::Choose(TMXTOOLID tool, uint16_t modifiers, bool double_click) {
    ClickTool(tool, modifiers, double_click);
}

void PaletteView::Refresh() {
    shown_ = palette_.buttons;
    std::erase_if(shown_, [this](const ToolButton& button) { return !Shows(button.tool); });
    if (focused_ >= count()) focused_ = kNoCell;
    set_smallest_size(CellSize() + 2 * kMargin, CellSize());
    if (on_height) on_height(std::max(rows(), 1) * CellSize() + kMargin);
    invalidate();
}

void PaletteView::resized(double width, double) {
    const int columns = std::max(1, int((width - 2 * kMargin) / CellSize()));
    if (std::exchange(columns_, columns) != columns) Refresh();
}

// ---- places

Rect PaletteView::Cell(int cell) const {
    const double left = kMargin + cell % columns_ * CellSize(), top = cell / columns_ * CellSize();
    return {left, top, left + CellSize(), top + CellSize()};
}

int PaletteView::CellAt(Point place) const {
    for (int cell = 0; cell < count(); ++cell)
        if (Cell(cell).contains(place)) return cell;
    return kNoCell;
}

Rect PaletteView::CellOf(TMXTOOLID tool) const {
    const auto found = std::ranges::find(shown_, tool, &ToolButton::tool);
    return found == shown_.end() ? Rect() : Cell(int(found - shown_.begin()));
}

std::vector<SpokenPart> PaletteView::spoken_parts() const {
    std::vector<SpokenPart> parts;
    for (int cell = 0; cell < count(); ++cell) {
        const ToolButton& button = shown_[size_t(cell)];
        const bool allowed = Allows(button.tool);
        parts.push_back(
            {std::string(button.short_name()), Cell(cell), allowed, allowed && IsOn(button.tool)});
    }
    return parts;
}

std::string PaletteView::hint(Point place) {
    const int cell = CellAt(place);
    return std::string(cell == kNoCell ? "" : shown_[cell].short_name());
}

// ---- painting

void PaletteView::paint(Canvas& canvas, const Rect&) {
    for (int cell = 0; cell < count(); ++cell) PaintButton(canvas, cell);
}

void PaletteView::PaintButton(Canvas& canvas, int cell) const {
    const ToolButton& button = shown_[cell];
    const bool allowed = Allows(button.tool);
    const bool on = allowed && IsOn(button.tool);
    const Path face = Rounded(Inset(Cell(cell), 1));
    if (on) canvas.fill(face, look().accent);
    if (allowed && cell == hovered_) {
        Color veil = look().text;
        veil.alpha = kHoverAlpha;
        canvas.fill(face, veil);
    }
    if (cell == focused_) canvas.stroke(face, {.color = on ? look().text : look().accent, .width = 2});
    draw_icon(canvas, button.icon, Inset(Cell(cell), CellSize() / 8),
              on        ? look().on_accent
              : allowed ? InkOf(button.tool)
                        : look().line);
}

// ---- the mouse

void PaletteView::Hover(int cell) {
    if (std::exchange(hovered_, cell) != cell) invalidate();
}

void PaletteView::mouse(const Event& event) {
    const int cell = event.kind == EventKind::mouse_leave ? kNoCell : CellAt(event.point);
    Hover(cell);
    if (event.kind != EventKind::mouse_down || cell == kNoCell || event.control()) return;
    if (event.shift()) return DragToExchange(cell);
    if (focused_ != kNoCell) focused_ = cell;
    Choose(shown_[cell].tool, event.modifiers, TM_MOUSECLICK_DATA(event).double_click);
}

void PaletteView::DragToExchange(int cell) {
    const TMXTOOLID taken = shown_[cell].tool;
    if (!track_mouse([this](const Event& moved) { Hover(CellAt(moved.point)); }) || hovered_ == kNoCell)
        return;
    const auto button_of = [this](TMXTOOLID tool) {
        return std::ranges::find(palette_.buttons, tool, &ToolButton::tool);
    };
    std::iter_swap(button_of(taken), button_of(shown_[hovered_].tool));
    Refresh();
}

// ---- the keys

void PaletteView::focus_changed(bool has_it) {
    const auto on =
        std::ranges::find_if(shown_, [this](const ToolButton& button) { return IsOn(button.tool); });
    focused_ = !has_it || shown_.empty() ? kNoCell : on == shown_.end() ? 0 : int(on - shown_.begin());
    invalidate();
}

void PaletteView::LeaveKeysToDocument() {
    if (Window* document = front_document()) document->take_keys();
}

bool PaletteView::key(const Event& event) {
    if (focused_ == kNoCell || event.kind == EventKind::key_up || event.command() || event.option())
        return false;
    const auto walk = [this](int cells) {
        if (focused_ + cells >= 0 && focused_ + cells < count()) focused_ += cells;
        invalidate();
        tell_part(*this);
    };
    switch (event.key) {
        case kLeftKey:
        case kRightKey:
            walk(event.key == kLeftKey ? -1 : 1);
            return true;
        case kUpKey:
        case kDownKey:
            walk(event.key == kUpKey ? -columns_ : columns_);
            return true;
        case kSpaceKey:
        case kReturnKey:
        case kEnterKey:
            Choose(shown_[focused_].tool, kNoModifiers, false);
            tell_part(*this);
            [[fallthrough]];
        case kEscapeKey:
            LeaveKeysToDocument();
            return true;
        default:
            return false;
    }
}
