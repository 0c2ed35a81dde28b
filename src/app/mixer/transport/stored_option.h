#pragma once

#include <cstdint>
#include <type_traits>

#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_steps.h"
#include "engine/utility/texts/texts.h"
#include "texts/4600-edits.h"

namespace transport {

// The last step has changed this option. It joins the step `before` it when that has done the same within the
// last second: what an arrow runs through while it is held is one act.
void join_held_changes(const void* option, uint32_t before, int32_t name);

// Changes an option of the current document as one step. False, and no step, when it has that value.
template <class Value>
bool store_option(Value& option, std::type_identity_t<Value> value, int32_t step = kUndoPlaybackOptions) {
    if (option == value) return false;
    const uint32_t before = GetCurrentOrvenaDocumentTransaction();
    Edit edit(step);
    option = value;
    PackGlobals();
    if (edit.end()) join_held_changes(&option, before, step);
    return true;
}

}  // namespace transport
