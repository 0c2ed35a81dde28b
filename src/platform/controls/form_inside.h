#pragma once

// For the platform room alone: how a form holds its items.

#include <QPointer>
#include <QStackedLayout>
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
    std::string help;
    std::vector<int16_t> menus;
    std::vector<std::unique_ptr<Control>> items;  // in the order of the file; some have no number
    Control* focused = nullptr;
    Point size_before;
    QVBoxLayout* pages = nullptr;  // where the items of other files are added

    struct Page {
        int16_t after;  // the highest number before it came
        QPointer<QWidget> holder;
        std::string help;
    };
    std::vector<Page> added;
    QStackedLayout* stack = nullptr;  // within `pages`, for those of a sheet
    size_t items_before_pages = 0;
};

// Makes the items of a file below `holder`, numbered on from `after`, and lays them out.
void lay_out(Form& form, const FormSpec& spec, QWidget& holder, int16_t after);

// Gives each item without a key of its own a free letter of its words: Alt and this letter reach it.
// Pages of a sheet other than this one are never seen with it, so their letters are free.
void give_keys(Form& form, const QWidget* page = nullptr);

// New words for an item, which keep the key of the old ones where they hold its letter.
QString with_key_of(const QString& old_words, std::string_view words);

// Sees the keys and the focus of this widget of an item and of those in it.
void watch(Form& form, QWidget& widget);

// Gives the keys to an item, or to none. False when the item can't have them or a person must stay.
bool move_focus(Form& form, Control* to);

}  // namespace platform
