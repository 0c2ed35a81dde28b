#pragma once

#include <functional>

#include "platform/controls/control.h"

namespace platform {

struct Menu;

struct PopupEntry {
    std::string text = {};
    bool line = false;  // between groups; it counts, but can't be chosen
    bool enabled = true;
    bool marked = false;
    bool bold = false;
    bool italic = false;
    bool underlined = false;
};

// One of several entries, which count from 1. Its value is the chosen one, 0 while there is none. Numbers
// that no entry has are ignored.
class PopupControl : public Control {
public:
    virtual int count() const = 0;
    virtual PopupEntry entry(int number) const = 0;
    virtual void set_entry(int number, const PopupEntry& entry) = 0;
    virtual void append(const PopupEntry& entry) = 0;
    // The value stays the same number, as far as entries are left.
    virtual void erase(int first, int last) = 0;

    // From now on it shows this in the place of the chosen entry, cut to fit.
    virtual void set_caption(const std::string& text, bool italic) = 0;
    // It opens this menu instead of its entries; null ends that. `chosen` gets the item's command, and
    // answers whether the form is to be told.
    virtual void set_menu(Menu* menu, std::function<bool(int32_t)> chosen) = 0;

    bool has(int number) const { return number >= 1 && number <= count(); }
    int least() const override { return count() > 0; }
    int most() const override { return count(); }

protected:
    using Control::Control;
};

}  // namespace platform
