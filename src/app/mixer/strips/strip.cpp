#include "app/mixer/strips/strip.h"

#include <utility>

#include "app/dialogs/items/items.h"
#include "platform/controls/docked.h"
#include "platform/controls/drawn.h"

Strip::Strip(int16_t dialog) : form_(platform::Form::read(dialog)) {
    platform::settle_in_dock(*form_);
    platform::stand_close(*form_);
    form_->on_act = [this](platform::Control& item, platform::Act act) {
        if (act == platform::Act::pressed) press(item.number());
    };
}

void Strip::show_button(int16_t item, const ListCell& looks) const {
    platform::Control& button = *form_->item(item);
    platform::set_icon(button, looks.icon);
    button.set_hint(looks.text);
}

void Strip::fill(int16_t item, std::unique_ptr<platform::View> view) const {
    item_as<platform::DrawnControl>(dialog(), item)->set_view(std::move(view));
}
