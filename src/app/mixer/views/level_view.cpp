#include "app/mixer/views/level_view.h"

#include <algorithm>
#include <cmath>

#include "app/dialogs/context_menu.h"
#include "platform/event.h"
#include "platform/windows/look.h"

using platform::command;
using platform::Event;
using platform::EventKind;

LevelView::LevelView(MixLevel level) : level(level) { refresh(); }

void LevelView::refresh() {
    const int value = level.value();
    on_ = value == kMixedPlayValue ? kMixedPlayValue : level.on();
    if (value >= 0) value_ = value;
    invalidate();
}

platform::Color LevelView::shade(platform::Color color) const {
    constexpr uint8_t kHalf = 110;
    if (on_ == 0 || !applies()) color.alpha = kHalf;
    return color;
}

void LevelView::move_to(int value) {
    value = std::clamp(value, 0, level.most());
    if (!applies() || (value == value_ && on_ == 1)) return;
    level.set_value(value);
    refresh();
    show_hint(hint({}));
}

void LevelView::mouse(const Event& event) {
    if (event.kind == EventKind::mouse_down && event.control()) return choose_whether_sent(event.point);
    if (event.kind == EventKind::mouse_down && applies()) {
        drag_.emplace(level.undo_name());
        if (!begin_drag(event.point)) drag_->end(), drag_.reset();
    } else if (event.kind == EventKind::mouse_move && drag_) {
        move_to(value_at(event.point));
    } else if (event.kind == EventKind::mouse_up && drag_) {
        drag_->end(), drag_.reset();
    }
    invalidate();
}

bool LevelView::key(const Event& key) {
    constexpr int kPage = 10;
    if (key.kind == EventKind::key_up || key.command() || key.option()) return false;
    switch (key.key) {
        case platform::kRightKey:
        case platform::kUpKey:
            return move_to(value_ + 1), true;
        case platform::kLeftKey:
        case platform::kDownKey:
            return move_to(value_ - 1), true;
        case platform::kPageUpKey:
            return move_to(value_ + kPage), true;
        case platform::kPageDownKey:
            return move_to(value_ - kPage), true;
        case platform::kHomeKey:
            return move_to(0), true;
        case platform::kEndKey:
            return move_to(level.most()), true;
        default:
            return false;
    }
}

bool LevelView::wheel(const Event& turn) {
    constexpr double kNotch = 4;
    if (turn.kind != EventKind::wheel || !turn.wheel_down) return false;
    const double steps = -turn.wheel_down * kNotch;
    move_to(value_ + int(steps < 0 ? std::floor(steps) : std::ceil(steps)));
    return true;
}

void LevelView::choose_whether_sent(platform::Point place) {
    const bool is_volume = level.which == kVolumeController;
    const platform::Command sends = is_volume ? command("xVlS") : command("xPnS"),
                            rests = is_volume ? command("xVlN") : command("xPnN");
    UTamsorContextMenu menu;
    if (!menu.ITamsorContextMenu(*this, place, is_volume ? 18046 : 18047)) return;
    const int16_t on = level.on();
    for (const platform::Command item : {sends, rests}) menu.SetItemEnabled(item, on != kNoPlayValue);
    if (on != kNoPlayValue) menu.CheckItem(on ? sends : rests, true);
    const platform::Command chosen = menu.DoTamsorContextMenu();
    if (chosen == sends || chosen == rests) level.set_on(chosen == sends), refresh();
}
