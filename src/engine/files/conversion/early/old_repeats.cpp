#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/record_moves.h"
#include "engine/records/tags.h"

namespace {

constexpr uint16_t high_byte(uint16_t word) { return uint16_t(int16_t(word) >> 8); }
constexpr uint16_t low_byte(uint16_t word) { return uint16_t(int8_t(word)); }

// Both ends of a bracket had an offset of one byte each. The second end has a record of its own.
template <class Split>
void split_records(int16_t tag, Split split) {
    for (eOtherKey key; key.SweepOthers(tag); key.inci = kAfterLastInci) {
        OTHERBLOCK record, second;
        LoadOther(tag, key.cmper, 0, &record);
        split(record.words, second.words);
        SaveOther(tag, key.cmper, 0, &record);
        SaveOther(tag, key.cmper, 1, &second);
    }
}

void split_offsets(uint16_t (&first)[6], uint16_t (&second)[6]) {
    for (const int offset : {3, 4}) {
        second[offset] = low_byte(first[offset]);
        first[offset] = high_byte(first[offset]);
    }
}

}  // namespace

void ConvertRepeats(Conversion&) {
    split_records(kBackwardRepeatTag, split_offsets);
    split_records(kEndingTag, [](auto& first, auto& second) {
        second[2] = first[2] & 0xFF;
        first[2] = first[2] >> 8;
        split_offsets(first, second);
    });
    conversion::change_details(kStemTag, [](auto& stem) { stem.words[4] = 0; });
}
