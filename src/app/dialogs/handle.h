#pragma once

#include <cstdint>

namespace platform {
class Control;
class Form;
class Window;
}  // namespace platform

using ControlRef = platform::Control*;
using WindowRef = platform::Window*;

// Names a dialog. It can outlive the dialog: whatever is asked with it then does nothing and answers 0,
// false or none, as with the null handle.
struct EDLG {
    uint32_t ticket = 0;  // of its form

    constexpr EDLG() = default;
    // The dialog that this window shows; the null handle for any other window.
    EDLG(WindowRef window);
    explicit EDLG(const platform::Form& form);

    // Its items; null when the dialog is gone.
    platform::Form* form() const;
    // The window that it fills; null for items that are a part of something bigger.
    WindowRef window() const;

    explicit operator bool() const { return form() != nullptr; }
    bool operator==(const EDLG&) const = default;
};

inline constexpr EDLG kNullEDLG;
