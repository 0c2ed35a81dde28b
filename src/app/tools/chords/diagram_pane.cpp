#include "app/tools/chords/diagram_pane.h"

#include <algorithm>

#include "app/settings/choosers/paper_paint.h"

void DiagramPane::Init(EDLG dialog, int16_t item, int32_t percent) {
    control_ = CreateDlgDisplayWnd(dialog, item, procedure, this);
    SetPercent(percent);
}

void DiagramPane::SetPercent(int32_t percent) {
    percent_ = std::max(percent, 1);
    ResetOrigin();
}

void DiagramPane::ResetOrigin() {
    EHRECT place;
    if (!GetCntlClientRect(control_, place)) return;
    origin_ = {place.bottom / 6, place.right / 2};
    Redraw();
}

void DiagramPane::paint(platform::Canvas& canvas) {
    const PaperPaint paint(canvas, float(percent_));
    const GrafGlobals at_origin;
    GState::CurGState.SetDeviceUpperLeft(origin_.h, origin_.v);
    draw();
}

void DiagramPane::mouse(unsigned message, EHPOINT at) {
    const auto place = [&]() -> FPOINT {
        const GrafGlobals at_origin;
        const ESCALING scaling{float(percent_)};
        const GState& state = GState::CurGState;
        return {state.HUNITtoEFLOAT_X(at.h - origin_.h), -state.HUNITtoEFLOAT_Y(at.v - origin_.v)};
    }();
    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK) {
        state_ = press(place) ? kEdits : kDragsPaper;
        TmxCntlCaptureMouse(control_, nullptr, nullptr);
    } else if (message == WM_LBUTTONUP) {
        if (std::exchange(state_, kIdle) == kEdits) release();
    } else if (state_ == kEdits) {
        drag(place);
    } else if (state_ == kDragsPaper) {
        origin_.h += at.h - last_.h, origin_.v += at.v - last_.v;
        Redraw();
    }
    last_ = at;
}

intptr_t DiagramPane::procedure(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                                void* data) {
    DiagramPane& pane = *static_cast<DiagramPane*>(data);
    switch (message) {
        case WM_PAINT:
            return pane.paint(paint_canvas(lParam)), 0;
        case WM_SIZE:
            return pane.ResetOrigin(), 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_MOUSEMOVE:
        case WM_LBUTTONUP: {
            EHPOINT at;
            GET_WM_MOUSE_PNT(wParam, lParam, &at);
            return pane.mouse(message, at), 0;
        }
        default:
            return DefCntlProc(control, message, wParam, lParam);
    }
}
