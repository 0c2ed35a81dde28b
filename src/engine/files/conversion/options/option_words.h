#pragma once

#include "engine/store/options/option_places.h"

// Single options in the records of an older document, which lie where today's lie unless an act says otherwise.
namespace conversion {

// Without a record the option has the value of a new document, and stays so.
void set_option(const option_places::Word& place, int32_t value);
// Calls change(value) where there is a record, and stores what it answers.
template <class Change>
void change_option(const option_places::Word& place, Change change) {
    if (const std::optional<int32_t> value = place.load()) place.save(change(*value));
}

}  // namespace conversion
