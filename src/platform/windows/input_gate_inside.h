#pragma once

// For the platform room alone.

class QWidget;

namespace platform {

struct Event;

// Asks the InputGate, if one stands.
bool gate_keeps(const QWidget& target, const Event& event);

}  // namespace platform
