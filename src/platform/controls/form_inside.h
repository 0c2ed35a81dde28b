#pragma once

// For the platform room alone: how a form holds its items.

#include <QPointer>
#include <QVBoxLayout>
#include <memory>
#include <string>
#include <vector>

#include "platform/controls/form.h"

namespace platform {

struct FormSpec;

struct Form::Parts {
    uint32_t ticket;
    std::string title;
    std::vector<int16_t> menus;
    std::vector<std::unique_ptr<Control>> items;  // in the order of the file; some have no number
    Control* focused = nullptr;
    QVBoxLayout* pages = nullptr;  // where the items of other files are added

    struct Page {
        int16_t after;  // the highest number before it came
        QPointer<QWidget> holder;
    };
    std::vector<Page> added;
};

// Makes the items of a file below `holder`, numbered on from `after`, and lays them out.
void lay_out(Form& form, const FormSpec& spec, QWidget& holder, int16_t after);

// Gives each item without a key of its own a free letter of its words: Alt and this letter reach it.
void give_keys(Form& form);

// Sees the keys and the focus of this widget of an item and of those in it.
void watch(Form& form, QWidget& widget);

// Gives the keys to an item, or to none. False when it can't have them or a person must stay.
bool move_focus(Form& form, Control* to);

}  // namespace platform
