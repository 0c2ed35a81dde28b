#include "engine/graphics/display/overlay.h"

#include <algorithm>

#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/canvas_context.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/icons.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/fonts.h"
#include "platform/drawing/path.h"

ECOLOR HighlightColor() { return {0xA800, 0xCC00, 0xFF00}; }

// ---- items

OverlayItem OverlayItem::frame(const EFRECT& r, const ECOLOR& color, float width) {
    return {
        .kind = kFrame, .from = {r.left, r.top}, .to = {r.right, r.bottom}, .color = color, .dots = width};
}

OverlayItem OverlayItem::fill(const EFRECT& r, const ECOLOR& color, bool below_music) {
    OverlayItem item = frame(r, color);
    item.kind = kFill;
    item.below_music = below_music;
    return item;
}

OverlayItem OverlayItem::line(FPOINT from, FPOINT to, const ECOLOR& color, float width) {
    return {.kind = kLine, .from = from, .to = to, .color = color, .dots = width};
}

OverlayItem OverlayItem::handle_at(FPOINT place, bool selected, Handle shape, float size) {
    return {.kind = kHandle, .handle = shape, .selected = selected, .from = place, .to = place, .dots = size};
}

OverlayItem OverlayItem::text_at(FPOINT baseline, std::string text, const ECOLOR& color, float size) {
    return {.kind = kText,
            .from = baseline,
            .to = baseline,
            .color = color,
            .dots = size,
            .text = std::move(text)};
}

OverlayItem OverlayItem::drawing(const EFRECT& r, float dots, const ECOLOR& color,
                                 std::function<void()> draw) {
    OverlayItem item = frame(r, color, dots);
    item.kind = kDrawing;
    item.draw = std::make_shared<const std::function<void()>>(std::move(draw));
    return item;
}

// ---- owners

OverlayItems::OverlayItems(Overlay& overlay) : overlay_(&overlay) { overlay.owners_.push_back(this); }

OverlayItems::~OverlayItems() {
    clear();
    if (overlay_) std::erase(overlay_->owners_, this);
}

void OverlayItems::set(std::vector<OverlayItem> items) {
    items_.swap(items);
    if (!overlay_) return;
    // Hundreds of handles are set at each step of a drag, and most stand where they stood.
    const auto differ = [this](const std::vector<OverlayItem>& some, const std::vector<OverlayItem>& others) {
        for (size_t i = 0; i < some.size(); ++i) {
            if (i < others.size() && some[i] == others[i]) continue;
            if (std::ranges::find(others, some[i]) == others.end()) overlay_->invalidate(some[i]);
        }
    };
    differ(items, items_);
    differ(items_, items);
}

void OverlayItems::add(OverlayItem item) {
    items_.push_back(std::move(item));
    if (overlay_) overlay_->invalidate(items_.back());
}

// The bounds count the document's scaling in; places on the page don't.
void OverlayItems::add_highlight(const EBOUNDRECT& bounds, HILITE_TYPE type, const ECOLOR& color) {
    EBOUNDRECT r = bounds;
    if (type == kHiliteNone || !NormalizeBoundRect(r)) return;
    ScaleRect(r, 10000, rounded(100 * GState::CurGState.document_scaling));
    const EFRECT place = r;
    if (type == kHiliteFrame) return add(OverlayItem::frame(place, color, 2));
    if (type == kHiliteFill) return add(OverlayItem::fill(place, HighlightColor(), true));
    ECOLOR veil = color;
    veil.alpha = 0x5555;
    add(OverlayItem::fill(place, veil));
}

// ---- the overlay

Overlay::~Overlay() {
    for (OverlayItems* owner : owners_) owner->overlay_ = nullptr;
}

void Overlay::invalidate(const OverlayItem& item) const {
    float around = item.dots + 1;
    if (item.kind == OverlayItem::kText) around = item.dots * float(item.text.size() + 1);
    changed_(EFRECT(item.from.x, item.from.y, item.to.x, item.to.y), around);
}

static platform::Rect square(platform::Point centre, double half) {
    return {centre.x - half, centre.y - half, centre.x + half, centre.y + half};
}

// A black border with a white inside, black within when it is selected.
static void paint_handle(platform::Canvas& canvas, const OverlayItem& item, platform::Point at) {
    const platform::Canvas::Scope scope(canvas);
    double half = item.dots / 2;
    if (item.handle == OverlayItem::kDiamond) {
        canvas.translate(at.x, at.y);
        canvas.rotate(45);
        at = {0, 0};
        half /= 1.414;
    }
    canvas.fill_rectangle(square(at, half), platform::kBlack);
    if (item.handle == OverlayItem::kSolid) return;
    canvas.fill_rectangle(square(at, half - 1), platform::kWhite);
    if (item.selected) canvas.fill_rectangle(square(at, half - 2), platform::kBlack);
}

static void paint_drawing(const OverlayItem& item) {
    const SAVECOLOR color;
    const SAVEPEN pen;
    const SAVEFONT font;
    SetTrueOrvenaColor(item.color);
    (*item.draw)();
}

void Overlay::paint(bool below_music) const {
    EGraphicsContextHard& context = HardContext();
    platform::Canvas& canvas = context.canvas();
    for (const OverlayItems* owner : owners_) {
        for (const OverlayItem& item : owner->items_) {
            if (item.below_music != below_music) continue;
            const platform::Point from = context.place(item.from.x, item.from.y);
            const platform::Point to = context.place(item.to.x, item.to.y);
            const platform::Color color = on_canvas(item.color);
            platform::Pen pen{.color = color, .width = item.dots};
            if (item.dashed) pen.dashes = {4, 4};
            switch (item.kind) {
                case OverlayItem::kFrame:
                    canvas.stroke_rectangle({from.x, from.y, to.x, to.y}, pen);
                    break;
                case OverlayItem::kFill:
                    canvas.fill_rectangle({from.x, from.y, to.x, to.y}, color);
                    break;
                case OverlayItem::kLine:
                    canvas.line(from, to, pen);
                    break;
                case OverlayItem::kHandle:
                    paint_handle(canvas, item, from);
                    break;
                case OverlayItem::kIcon:
                    Draw32x32Icon(DUNIT(from.x - item.dots / 2), DUNIT(from.y + item.dots / 2), item.icon);
                    break;
                case OverlayItem::kDrawing:
                    paint_drawing(item);
                    break;
                case OverlayItem::kText:
                    canvas.text(platform::Font(platform::kSansFamily, item.dots), to_utf16(item.text), from,
                                color);
                    break;
            }
        }
    }
}
