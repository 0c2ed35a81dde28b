#include "app/dialogs/display.h"

#include "app/dialogs/caret.h"
#include "app/dialogs/focus.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/record.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/canvas.h"
#include "platform/event.h"
#include "platform/event_loop.h"
#include "platform/windows/cursors.h"
#include "platform/windows/look.h"
#include "platform/windows/view.h"

namespace {

using platform::Event;
using platform::EventKind;

ControlRef mouse_holder = nullptr;

intptr_t place_of(const Event& event) { return pack_words(int(event.point.x), int(event.point.y)); }

// Turns what happens to a painted item into messages to its procedure.
class DisplayView : public platform::View {
public:
    DisplayView(platform::DrawnControl& control, DisplayProcedure procedure, void* data, ECNTL_CLASSID kind)
        : class_id(kind), control_(control), procedure_(procedure), data_(data) {}
    ~DisplayView() override {
        if (mouse_holder == &control_) mouse_holder = nullptr;
        ForgetCaret(&control_);
    }

    intptr_t send(unsigned message, intptr_t wParam, intptr_t lParam) {
        warned_ |= message == MAC_SPECIFIC && wParam == MC_PRE_DESTROY;
        return procedure_ ? procedure_(&control_, message, wParam, lParam, data_) : 0;
    }

    void end(Farewell farewell) {
        if (farewell == Farewell::told) {
            if (!warned_) send(MAC_SPECIFIC, MC_PRE_DESTROY, 0);
            send(WM_DESTROY, 0, 0);
        }
        procedure_ = nullptr;
    }

    void resized(double width, double height) override {
        send(WM_SIZE, 0, pack_words(int(width), int(height)));
    }

    void paint(platform::Canvas& canvas, const platform::Rect&) override {
        for (const unsigned message : {WM_ERASEBKGND, WM_PAINT}) {
            const platform::Canvas::Scope scope(canvas);
            send(message, 0, reinterpret_cast<intptr_t>(&canvas));
        }
        DrawCaret(&control_, canvas);
        if (control_.enabled()) return;
        platform::Color veil = platform::look().panel;
        veil.alpha = 150;
        canvas.fill_rectangle(bounds(), veil);
    }

    void mouse(const Event& event) override {
        TMXDLGSTUFF* dialog = FindTmxDlgStuff(GetCntlParent(&control_));
        if (!dialog) return;
        const DialogUse use(*dialog);
        if (event.kind == EventKind::mouse_down) press(event);
        if (event.kind == EventKind::mouse_move && !event.button) show_cursor(*dialog, event);
    }

    ECNTL_CLASSID class_id;

private:
    void press(const Event& event) {
        if (send(WM_GETDLGCODE, 0, 0) & kWantsAllKeys) {
            control_.set_takes_focus(true);
            if (!control_.take_focus()) return;
        }
        const auto address = reinterpret_cast<intptr_t>(&event);
        intptr_t place = place_of(event);
        send(event.clicks > 1 ? WM_LBUTTONDBLCLK : WM_LBUTTONDOWN, address, place);
        if (mouse_holder == &control_) {
            platform::track_mouse([&](const Event& moved) {
                place = place_of(moved);
                if (moved.kind == EventKind::mouse_move) send(WM_MOUSEMOVE, moved.modifiers, place);
            });
        }
        send(WM_LBUTTONUP, address, place);
    }

    void show_cursor(TMXDLGSTUFF& dialog, const Event& event) {
        const platform::Rect own = control_.bounds();
        const intptr_t place = pack_words(int(own.left + event.point.x), int(own.top + event.point.y));
        if (!CallDlgProc(&dialog, WM_SETCURSOR, reinterpret_cast<intptr_t>(&control_), place))
            SetMacCursor(platform::kArrowCursor);
    }

    platform::DrawnControl& control_;
    DisplayProcedure procedure_;
    void* data_;
    bool warned_ = false;  // of its end
};

class UserItemView : public platform::View {
public:
    UserItemView(ControlRef control, UserItemProcedure paint) : control_(control), paint_(std::move(paint)) {}

    void paint(platform::Canvas& canvas, const platform::Rect&) override {
        paint_(canvas, device_rect(bounds()));
    }

    void mouse(const Event& event) override {
        if (event.kind != EventKind::mouse_down) return;
        Event in_dialog = event;
        in_dialog.point = control_->form().from_screen(event.screen);
        SendDlgMessage(GetCntlParent(control_), WM_LBUTTONDOWN, reinterpret_cast<intptr_t>(&in_dialog),
                       place_of(in_dialog));
    }

private:
    ControlRef control_;
    UserItemProcedure paint_;
};

DisplayView* display_of(ControlRef control) {
    const auto* drawn = dynamic_cast<platform::DrawnControl*>(control);
    return drawn ? dynamic_cast<DisplayView*>(drawn->view()) : nullptr;
}

}  // namespace

ControlRef CreateDlgDisplayWnd(EDLG dialog, int16_t item, DisplayProcedure procedure, void* data,
                               ECNTL_CLASSID class_id) {
    ControlRef control = GetDlgItem(dialog, item);
    auto* drawn = dynamic_cast<platform::DrawnControl*>(control);
    if (!drawn || !procedure) return control;
    auto made = std::make_unique<DisplayView>(*drawn, procedure, data, class_id);
    DisplayView& view = *made;
    drawn->set_view(std::move(made));
    view.send(WM_CREATE, 0, 0);
    drawn->set_takes_focus(view.send(WM_GETDLGCODE, 0, 0) & kWantsAllKeys);
    return control;
}

void end_displays(EDLG dialog, int16_t first, int16_t last, Farewell farewell) {
    for (int item = first; item <= last; ++item)
        if (DisplayView* display = display_of(GetDlgItem(dialog, int16_t(item)))) display->end(farewell);
}

void SetDialogUserItemProc(EDLG dialog, int16_t item, UserItemProcedure paint) {
    SetDlgItemView(dialog, item, std::make_unique<UserItemView>(GetDlgItem(dialog, item), std::move(paint)),
                   false);
}

void SetDlgItemView(EDLG dialog, int16_t item, std::unique_ptr<platform::View> view, bool takes_focus) {
    auto* drawn = item_as<platform::DrawnControl>(dialog, item);
    if (!drawn) return;
    drawn->set_view(std::move(view));
    drawn->set_takes_focus(takes_focus);
}

EHRECT device_rect(const platform::Rect& rect) {
    return {DUNIT(rect.top), DUNIT(rect.left), DUNIT(rect.bottom), DUNIT(rect.right)};
}

intptr_t DefCntlProc(ControlRef control, unsigned message, intptr_t, intptr_t lParam) {
    if (message != WM_ERASEBKGND || !control) return 0;
    const platform::Rect own = control->bounds();
    paint_canvas(lParam).fill_rectangle({0, 0, own.width(), own.height()}, platform::kWhite);
    return 1;
}

intptr_t SendCntlMessage(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam) {
    DisplayView* display = display_of(control);
    return display ? display->send(message, wParam, lParam) : 0;
}

intptr_t SendDlgItemMessage(EDLG dialog, int16_t item, unsigned message, intptr_t wParam, intptr_t lParam) {
    return SendCntlMessage(GetDlgItem(dialog, item), message, wParam, lParam);
}

void GET_WM_MOUSE_PNT(intptr_t, intptr_t lParam, EHPOINT* point) {
    *point = {DUNIT(high_word(lParam)), DUNIT(low_word(lParam))};
}

bool TmxCntlCaptureMouse(ControlRef control, ControlRef* previous, bool* held) {
    if (held && *held) return false;
    if (previous) *previous = mouse_holder;
    mouse_holder = control;
    if (held) *held = true;
    return true;
}

bool TmxCntlReleaseMouse(ControlRef previous, bool* held) {
    if (held && !*held) return false;
    mouse_holder = previous;
    if (held) *held = false;
    return true;
}

bool GetCntlClientRect(ControlRef control, EHRECT& rect) {
    if (!control) return false;
    const DisplayView* display = display_of(control);
    const platform::Rect own = display ? display->bounds() : control->bounds();
    rect = {0, 0, DUNIT(own.height()), DUNIT(own.width())};
    return true;
}

void InvalidateCntlRect(ControlRef control, const EHRECT* part, bool) {
    DisplayView* display = display_of(control);
    if (display && part)
        display->invalidate(
            {double(part->left), double(part->top), double(part->right), double(part->bottom)});
    else if (display)
        display->invalidate();
    else if (control)
        control->invalidate();
}

void UpdateControl(ControlRef control) {
    if (DisplayView* display = display_of(control))
        display->paint_now();
    else if (control)
        control->paint_now();
}

void RedrawControl(ControlRef control, bool erase) {
    InvalidateCntlRect(control, nullptr, erase);
    UpdateControl(control);
}

void UpdateDlgControl(EDLG dialog, int16_t item, bool erase, bool now) {
    ControlRef control = GetDlgItem(dialog, item);
    InvalidateCntlRect(control, nullptr, erase);
    if (now) UpdateControl(control);
}
