#include "engine/files/conversion/early/record_moves.h"

#include "engine/store/tables/details.h"

namespace conversion {

void move_details(int16_t from_tag, int16_t to_tag) {
    for (eDetailKey key; key.SweepDetails(from_tag); key.inci = kAfterLastInci) {
        const int16_t count = CountDetailIncis(from_tag, key.cmper1, key.cmper2);
        std::vector<DETAILBLOCK> records(static_cast<size_t>(count));
        LoadDetailsBlock(from_tag, key.cmper1, key.cmper2, 0, count, records.data());
        SaveAllDetails(to_tag, key.cmper1, key.cmper2, records.data(), count);
    }
    SweepDeleteDetails(from_tag);
}

}  // namespace conversion
