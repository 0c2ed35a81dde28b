#pragma once

#include <functional>

#include "app/dialogs/handle.h"

namespace platform {
struct Event;
}

// Something outside a modal dialog that gets the typed keys before tools and menus do: a number field of a
// window, a text on the page. One at most is current, in the whole program.
class Target {
public:
    // Any of these may be left out.
    struct Callbacks {
        std::function<void(bool on)> activate = {};  // shows or hides its caret
        std::function<void(bool on)> become_current = {};
        std::function<bool(const platform::Event&)> key = {};  // true: handled
        std::function<bool()> validate = {};                   // false: it won't let go of the keys
        std::function<void()> take_back = {};                  // what was typed, so that it can let go
    };

    Target(void* object, WindowRef window, Callbacks callbacks);
    ~Target();  // is current no more, without being asked or told
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;

    void* GetTargetedObject() const { return object_; }
    WindowRef GetOwningWindow() const { return window_; }

    // Where Tab and Shift+Tab lead. They must live as long as they are named here.
    Target* next = nullptr;
    Target* previous = nullptr;

    void Activate() { set_active(true); }
    void Deactivate() { set_active(false); }
    bool DoKeyEvent(const platform::Event& key) const { return callbacks_.key && callbacks_.key(key); }
    bool IsValid() const { return !callbacks_.validate || callbacks_.validate(); }
    void TakeBack() const;

private:
    friend struct TargetHandler;
    void set_active(bool active);
    void tell_current(bool current) const;

    void* object_;
    WindowRef window_;
    Callbacks callbacks_;
    bool active_ = false;
};

struct TargetHandler {
    static Target* GetCurrentTarget();
    // False when the current one won't let go.
    static bool SetCurrentTarget(Target* target);
    static bool UnTarget() { return SetCurrentTarget(nullptr); }
    // Whether it would let go or not: what it refuses is taken back, once the person was told.
    static void EndTyping();
    // With its window; it stays the current one.
    static void ActivateTarget(bool on);
    // Tab moves on to a neighbour. Return and Enter end the typing unless the target handles them.
    static bool DoKeyEvent(const platform::Event& key);
    static bool TargetInFloatingWindow();
};
