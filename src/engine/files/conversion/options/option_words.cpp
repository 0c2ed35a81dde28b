#include "engine/files/conversion/options/option_words.h"

#include <algorithm>

#include "engine/store/tables/others.h"

namespace conversion {

void set_option(const option_places::Word& place, int32_t value) {
    if (place.load()) place.save(value);
}

int32_t take_option(const option_places::Word& place) {
    const int32_t value = place.load().value_or(0);
    set_option(place, 0);
    return value;
}

void write_options(int16_t tag, std::initializer_list<int> words, uint16_t cmper) {
    OTHERBLOCK record;
    std::ranges::transform(words, record.words, [](int word) { return uint16_t(word); });
    SaveOther(tag, cmper, 0, &record);
}

void delete_options(std::initializer_list<int16_t> tags) {
    for (const int16_t tag : tags) DeleteOthersMultiple(tag, kOptionsCmper);
}

}  // namespace conversion
