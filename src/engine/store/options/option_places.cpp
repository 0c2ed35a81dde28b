#include "engine/store/options/option_places.h"

#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace option_places {

constexpr int kWords = kOtherSize / 2;

// Words that the table doesn't name stay as they are.
void Word::save(int32_t value) const {
    if (form == kOneIfOff) value = value ? 2 : 1;
    if (form == kOneMore) ++value;
    OTHERBLOCK record;
    LoadOther(tag, cmper, place / kWords, &record);
    uint16_t* at = &record.words[place % kWords];
    if (is_wide) *at++ = uint16_t(value >> 16);
    *at = uint16_t(value);
    SaveOther(tag, cmper, place / kWords, &record);
}

std::optional<int32_t> Word::load() const {
    OTHERBLOCK record;
    if (form == kWritten || !LoadOther(tag, cmper, place / kWords, &record)) return {};
    const uint16_t* at = &record.words[place % kWords];
    const int32_t value = is_wide ? int32_t(uint32_t{at[0]} << 16 | at[1]) : int16_t(at[0]);
    if (value == 0 && keeps_at_zero) return {};
    if (form == kOneIfOff) return value != 1;
    return form == kOneMore ? value - 1 : value;
}

void Record::save(std::span<const std::byte> bytes) const {
    SaveArrayToOthers(tag, cmper, 0, bytes.data(), bytes.size());
}
void Record::load(std::span<std::byte> bytes) const {
    UnpackOtherBank(cmper, tag, bytes.data(), bytes.size());
}

}  // namespace option_places
