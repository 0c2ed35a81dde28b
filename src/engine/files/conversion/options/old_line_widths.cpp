#include "engine/files/conversion/options/old_line_widths.h"

#include "engine/records/piano_brace.h"
#include "engine/records/rounding.h"

namespace {

constexpr int kFractions = 10000;

// One of the three 32-bit numbers of a record of options, which have their high half first.
class WideNumber {
public:
    WideNumber(OTHERBLOCK& record, int index) : words_(&record.words[2 * index]) {}

    int32_t get() const { return int32_t(uint32_t{words_[0]} << 16 | words_[1]); }
    void set(int32_t value) {
        words_[0] = uint16_t(value >> 16);
        words_[1] = uint16_t(value);
    }
    void scale(int numerator, int denominator = 1) { set(scaled(get(), numerator, denominator)); }

private:
    uint16_t* words_;
};

}  // namespace

void Convert_ot_65(OTHERBLOCK& record) {
    WideNumber(record, 0).scale(256, kFractions);
    WideNumber(record, 1).scale(4);
    WideNumber(record, 2).scale(4);
}

void Convert_ot_64(OTHERBLOCK& record) {
    WideNumber(record, 0).scale(256, kFractions);
    WideNumber(record, 1).set(int32_t(PianoBrace().width) * kFractions);
    WideNumber(record, 2).scale(256, kFractions);
}
