#pragma once

#include <cstdint>
#include <type_traits>

#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"

namespace transport {

inline constexpr int32_t kPlaybackOptionsEdit = text_id(4600, 34);

// Changes an option of the current document as one step. False, and no step, when it has that value.
template <class Value>
bool store_option(Value& option, std::type_identity_t<Value> value, int32_t step = kPlaybackOptionsEdit) {
    if (option == value) return false;
    Edit edit(step);
    option = value;
    PackGlobals();
    edit.end();
    return true;
}

}  // namespace transport
