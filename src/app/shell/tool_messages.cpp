#include "app/shell/tool_messages.h"

#include <cmath>

#include "app/shell/commands/key_state.h"

namespace {

template <class Message>
void TakeModifiers(Message& message, uint16_t modifiers) {
    message.option = modifiers & platform::kOption;
    message.shift = modifiers & platform::kShift;
    message.caps_lock = modifiers & platform::kCapsLock;
    if constexpr (requires { message.command; }) {
        message.command = modifiers & platform::kCommand;
        message.control = modifiers & platform::kControl;
    }
}

}  // namespace

TM_MENU_DATA::TM_MENU_DATA(int32_t code, bool with_keys) : code(code) {
    if (with_keys) TakeModifiers(*this, platform::held_modifiers());
}

TM_KEYDOWN_DATA::TM_KEYDOWN_DATA(const platform::Event& key)
    : virtual_key(GetVirtualKey(key)), base_key(KeyCodeToVirtKey(key.key)), event(key) {
    TakeModifiers(*this, key.modifiers);
}

TM_MOUSECLICK_DATA::TM_MOUSECLICK_DATA(const platform::Event& press)
    : point(ToEHPOINT(press.point)),
      double_click(press.clicks > 0 && press.clicks % 2 == 0),
      held_key(GetUnModifiedKeyDown()),
      held_key_code(platform::held_key()),
      event(press) {
    TakeModifiers(*this, press.modifiers);
}

EHPOINT ToEHPOINT(platform::Point place) { return {DUNIT(std::floor(place.y)), DUNIT(std::floor(place.x))}; }

platform::Point ToViewPoint(EHPOINT place) { return {double(place.h), double(place.v)}; }
