#include "platform/windows/input_gate.h"

#include <utility>

#include "platform/windows/input_gate_inside.h"
#include "platform/windows/windows_inside.h"

namespace platform {

namespace {

const InputGate* standing_gate = nullptr;

}  // namespace

InputGate::InputGate(Keeps asked) : keeps(std::move(asked)), before_(std::exchange(standing_gate, this)) {}
InputGate::~InputGate() { standing_gate = before_; }

bool gate_keeps(const QWidget& target, const Event& event) {
    if (!standing_gate) return false;
    for (const Window* window : windows())
        if (const QWidget* frame = frame_of(*window); frame && frame->isAncestorOf(&target))
            return standing_gate->keeps(window, window->inside().pane->isAncestorOf(&target), event);
    return standing_gate->keeps(nullptr, false, event);
}

}  // namespace platform
