#include "engine/files/conversion/options/option_words.h"

void conversion::set_option(const option_places::Word& place, int32_t value) {
    if (place.load()) place.save(value);
}
