#include "app/tools/shape_editor/shape_pane.h"

#include "app/settings/choosers/paper_paint.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/pen.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/reports/asks.h"
#include "engine/utility/texts/unicode.h"
#include "platform/event.h"

namespace {

constexpr OVPU kStaffTop = 48;  // so that the origin lies on the middle line

// On its way from a place within the item to one in the document.
FPOINT place_of(EHPOINT from_origin) {
    const GState& state = GState::CurGState;
    return {state.HUNITtoEFLOAT_X(from_origin.h), -state.HUNITtoEFLOAT_Y(from_origin.v)};
}

}  // namespace

ShapePane::Area::Area(EHPOINT origin) { GState::CurGState.SetDeviceUpperLeft(origin.h, origin.v); }

ShapePane::ShapePane(const EGraphicsPath& path, bool is_arrowhead)
    : is_arrowhead_(is_arrowhead), editor_(path) {}

void ShapePane::Init(EDLG dialog, int16_t item) {
    control_ = CreateDlgDisplayWnd(dialog, item, procedure, this);
    with_editor([](ShapeEditor& editor) { editor.Refresh(); });
}

// ---- painting

void ShapePane::draw_behind() const {
    EHRECT item;
    GetCntlClientRect(control_, item);
    const ERECT r = GState::CurGState.EHRECTtoERECT(item);
    EGraphicsContext& context = GetGraphicsContext();
    if (ShowGrid && GridLines > 0) {
        const OVPU arm = std::max(GState::CurGState.HUNITtoOVPU_X(1), OVPU(1));
        const auto first = [](OVPU from) { return GridLines * (from / GridLines); };
        for (OVPU y = first(r.bottom); y < r.top; y += GridLines)
            for (OVPU x = first(r.left); x < r.right; x += GridLines) {
                context.EGC_Line({x - arm, y}, {x + arm, y});
                context.EGC_Line({x, y - arm}, {x, y + arm});
            }
    }
    if (ShowStaff) {
        for (int line = 0; line < 5; ++line) {
            const OVPU y = kStaffTop - kStaffSpace * line;
            context.EGC_Line({r.left, y}, {r.right, y});
        }
        context.EGC_Line({0, kStaffTop}, {0, -kStaffTop});
    }
    if (is_arrowhead_) context.EGC_Line({r.left, 0}, {0, 0});
}

std::vector<OverlayItem> ShapePane::handles_and_caret() {
    std::vector<OverlayItem> items;
    if (ShowOrigin) items.push_back(OverlayItem::handle_at({0, 0}, false, OverlayItem::kDiamond));
    for (const SELECTIONS& handle : editor_.handles().active()) {
        if (handle.shape == kInvisibleHandle) continue;
        const bool is_small = handle.shape == kSmallHandle;
        items.push_back(OverlayItem::handle_at(place_of(handle.handle), handle.selected,
                                               is_small ? OverlayItem::kSolid : OverlayItem::kSquare,
                                               float(GetSelectionHandleWidth()) - (is_small ? 2 : 0)));
    }
    if (const auto caret = editor_.caret()) {
        const FPOINT foot{EFLOAT(caret->foot.x), EFLOAT(caret->foot.y)};
        items.push_back(OverlayItem::line(foot, {foot.x, foot.y + EFLOAT(caret->height)}, ECOLOR_BLACK));
    }
    if (const auto band = editor_.band()) {
        const ERECT r = GState::CurGState.EHRECTtoERECT(*band);
        items.push_back(OverlayItem::frame({EFLOAT(r.left), EFLOAT(r.top), EFLOAT(r.right), EFLOAT(r.bottom)},
                                           HighlightColor()));
    }
    return items;
}

void ShapePane::paint(platform::Canvas& canvas) {
    const PaperPaint paint(canvas, float(kPercent));
    const Area area(origin_);
    {
        const SAVEPEN pen;
        const SAVECOLOR color;
        SetTrueOrvenaColor(HighlightColor());
        GetGraphicsContext().CreateOrvenaPen(kPenWithDocument, OVPU(1));
        draw_behind();
    }
    editor_.path().ProcessPath(0, 0, true);
    marks_.set(handles_and_caret());
    overlay_.paint_above_music();
}

// ---- mouse and keys

void ShapePane::press(const platform::Event& event, EHPOINT at, bool again) {
    last_ = at;
    moves_paper_ = editor_.tool() == kShapeHandTool || (event.option() && event.command());
    if (!moves_paper_)
        with_editor([&](ShapeEditor& editor) { editor.Press({at, event.shift(), event.option(), again}); });
    TmxCntlCaptureMouse(control_, nullptr, nullptr);
    on_change(), Redraw();
}

void ShapePane::drag(EHPOINT at) {
    if (moves_paper_) {
        origin_.h += at.h - last_.h, origin_.v += at.v - last_.v;
        on_change();
    } else {
        with_editor([&](ShapeEditor& editor) { editor.Drag(at); });
    }
    last_ = at;
    Redraw();
}

void ShapePane::release() {
    if (!moves_paper_) with_editor([](ShapeEditor& editor) { editor.Release(); });
    moves_paper_ = false;
    on_change(), Redraw();
}

bool ShapePane::key(const platform::Event& event) {
    const bool taken = with_editor([&](ShapeEditor& editor) { return editor.Key(event.key); });
    if (taken) on_change(), Redraw();
    return taken;
}

bool ShapePane::type(char32_t character) {
    constexpr char32_t kFirstLetter = 32;
    if (editor_.tool() != kShapeTextTool || (character < kFirstLetter && character != '\r')) return false;
    std::string missing;
    const std::string bytes =
        ToDocumentText(to_utf8(std::u16string(1, char16_t(character))), editor_.TypingFont().id, &missing);
    if (!missing.empty() || bytes.empty()) return true;
    const bool typed = with_editor([&](ShapeEditor& editor) { return editor.Type(uint8_t(bytes[0])); });
    if (typed) on_change(), Redraw();
    return typed;
}

intptr_t ShapePane::procedure(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                              void* data) {
    ShapePane& pane = *static_cast<ShapePane*>(data);
    EHPOINT at;
    switch (message) {
        case WM_GETDLGCODE:
            return kWantsAllKeys;
        case WM_SIZE: {
            EHRECT item;
            if (GetCntlClientRect(control, item)) pane.origin_ = {item.bottom / 2, item.right / 4};
            return pane.on_change(), 0;
        }
        case WM_PAINT:
            return pane.paint(paint_canvas(lParam)), 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            GET_WM_MOUSE_PNT(wParam, lParam, &at);
            pane.press(*reinterpret_cast<const platform::Event*>(wParam), at, message == WM_LBUTTONDBLCLK);
            return 0;
        case WM_MOUSEMOVE:
            GET_WM_MOUSE_PNT(wParam, lParam, &at);
            return pane.drag(at), 0;
        case WM_LBUTTONUP:
            return pane.release(), 0;
        case WM_KEYDOWN:
            return pane.key(*reinterpret_cast<const platform::Event*>(lParam));
        case WM_CHAR:
            return pane.type(char32_t(wParam));
        default:
            return DefCntlProc(control, message, wParam, lParam);
    }
}
