#include "app/dialogs/caret.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "app/dialogs/display.h"
#include "platform/controls/drawn.h"
#include "platform/drawing/canvas.h"
#include "platform/event_loop.h"

namespace {

struct Caret {
    ControlRef control = nullptr;
    CaretPoser* poser = nullptr;
    EHRECT rect;
    bool lit = false;
    platform::Timer blink{[this] {
        if (platform::program_is_in_front()) light(!lit);
    }};

    void light(bool on) {
        if (std::exchange(lit, on) == on) return;
        if (poser)
            on ? poser->PoseCaretOn() : poser->PoseCaretOff();
        else
            InvalidateCntlRect(control, &rect, false);
    }
};

std::unique_ptr<Caret> caret;

Caret& replace_caret() {
    DestroyCaret();
    return *(caret = std::make_unique<Caret>());
}

}  // namespace

void CreateCaret(ControlRef control, DUNIT width, DUNIT height) {
    if (!control) return;
    replace_caret().control = control;
    caret->rect = {0, 0, height, std::max(width, DUNIT(1))};
}

void CreateCaret(CaretPoser& poser) { replace_caret().poser = &poser; }

void ShowCaret() {
    if (!caret) return;
    if (const int milliseconds = platform::caret_blink_milliseconds()) caret->blink.repeat(milliseconds);
    caret->light(true);
}

void SetCaretPos(DUNIT left, DUNIT top) {
    if (!caret) return;
    const bool shown = caret->lit || caret->blink.running();
    caret->light(false);
    EHRECT& rect = caret->rect;
    rect = {top, left, top + rect.bottom - rect.top, left + rect.right - rect.left};
    if (shown) ShowCaret();
}

void DestroyCaret() {
    if (const std::unique_ptr<Caret> old = std::move(caret)) old->light(false);
}

void DrawCaret(ControlRef control, platform::Canvas& canvas) {
    if (!caret || caret->control != control || !caret->lit) return;
    const EHRECT& rect = caret->rect;
    canvas.fill_rectangle({double(rect.left), double(rect.top), double(rect.right), double(rect.bottom)},
                          platform::kBlack);
}

void ForgetCaret(ControlRef control) {
    if (caret && caret->control == control) caret.reset();
}
