#pragma once

#include <initializer_list>

#include "engine/store/options/option_places.h"

// Options in the records of an older document, which lie where today's lie unless an act says otherwise.
namespace conversion {

// Without a record the option has the value of a new document, and stays so.
void set_option(const option_places::Word& place, int32_t value);
// Calls change(value) where there is a record, and stores what it answers.
template <class Change>
void change_option(const option_places::Word& place, Change change) {
    if (const std::optional<int32_t> value = place.load()) place.save(change(*value));
}
// What it was before; 0 without a record.
int32_t take_option(const option_places::Word& place);

// A record as a whole.
void write_options(int16_t tag, std::initializer_list<int> words, uint16_t cmper = kOptionsCmper);
void delete_options(std::initializer_list<int16_t> tags);

}  // namespace conversion
