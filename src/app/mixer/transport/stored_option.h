#pragma once

#include <cstdint>
#include <type_traits>

#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

namespace transport {

// Changes an option of the current document as one step. False, and no step, when it has that value.
template <class Value>
bool store_option(Value& option, std::type_identity_t<Value> value, int32_t step = kUndoPlaybackOptions) {
    if (option == value) return false;
    Edit edit(step);
    option = value;
    PackGlobals();
    edit.end();
    return true;
}

}  // namespace transport
