#pragma once

#include <functional>

namespace platform {

class Window;
struct Event;

// While it lives it sees each mouse and key event before the window that it is for, in whichever loop, and
// answers true to keep it from there. The window is null for the menu bar, open menus and alerts.
class InputGate {
public:
    using Keeps = std::function<bool(const Window* window, bool in_content, const Event& event)>;
    explicit InputGate(Keeps keeps);
    ~InputGate();
    InputGate(const InputGate&) = delete;
    InputGate& operator=(const InputGate&) = delete;

    const Keeps keeps;

private:
    const InputGate* before_;
};

}  // namespace platform
