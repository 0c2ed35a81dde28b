#include "engine/utility/bit_vector.h"

#include <algorithm>

namespace {
constexpr int32_t kWordBits = 16;
constexpr uint16_t filled(bool value) { return value ? 0xFFFF : 0; }
constexpr uint16_t mask(int32_t bit) { return static_cast<uint16_t>(1u << bit % kWordBits); }
}  // namespace

void BitVector::Setup(int32_t bits, bool value) {
    bits_ = 0;
    words_.clear();
    Resize(bits, value);
}

bool BitVector::TestBit(int32_t bit) const {
    return bit >= 0 && bit < bits_ && (words_[bit / kWordBits] & mask(bit)) != 0;
}

bool BitVector::AnyBitSet(int32_t one_end, int32_t other_end, bool value) const {
    const int32_t last = std::min(std::max(one_end, other_end), bits_ - 1);
    for (int32_t bit = std::max(std::min(one_end, other_end), 0); bit <= last; ++bit) {
        if (TestBit(bit) == value) return true;
    }
    return false;
}

void BitVector::ModifyBit(int32_t bit, bool value) {
    if (bit < 0 || bit >= bits_) return;
    uint16_t& word = words_[bit / kWordBits];
    word = value ? word | mask(bit) : word & ~mask(bit);
}

void BitVector::reset(bool value) { std::ranges::fill(words_, filled(value)); }

void BitVector::Resize(int32_t bits, bool value) {
    bits = std::max(bits, 0);
    const int32_t old = bits_;
    words_.resize((static_cast<int64_t>(bits) + kWordBits - 1) / kWordBits, filled(value));
    bits_ = bits;
    // The old last word may hold anything behind its last bit.
    for (int32_t bit = old; bit < bits && bit % kWordBits != 0; ++bit) ModifyBit(bit, value);
}

void BitVector::PackToArray(std::span<uint16_t> words) const {
    const size_t both = std::min(words.size(), words_.size());
    std::ranges::fill(std::ranges::copy_n(words_.begin(), both, words.begin()).out, words.end(), 0);
}

void BitVector::SetFromArray(std::span<const uint16_t> words) {
    std::ranges::copy_n(words.begin(), std::min(words.size(), words_.size()), words_.begin());
}
