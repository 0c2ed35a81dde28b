#pragma once

#include <cstdint>
#include <span>
#include <vector>

// A row of bits that can grow. Bit n is bit n % 16 of word n / 16, the lowest first, as stored records
// have it. Bits outside the row can't be changed and read as clear.
class BitVector {
public:
    BitVector() = default;
    explicit BitVector(int32_t bits, bool value = false) { Setup(bits, value); }

    // Starts anew with this many bits, all of this value.
    void Setup(int32_t bits, bool value);
    int32_t size() const { return bits_; }

    bool TestBit(int32_t bit) const;
    bool operator[](int32_t bit) const { return TestBit(bit); }
    bool operator==(int32_t bit) const { return TestBit(bit); }
    // Whether any bit from one end to the other, in either order, has this value.
    bool AnyBitSet(int32_t one_end, int32_t other_end, bool value) const;

    void ModifyBit(int32_t bit, bool value);
    void operator+=(int32_t bit) { ModifyBit(bit, true); }
    void operator-=(int32_t bit) { ModifyBit(bit, false); }
    void reset(bool value);

    // Bits that are new get the value.
    void Resize(int32_t bits, bool value);
    void AddOneBit(bool value) { Resize(bits_ + 1, value); }

    // Exchange with the words of a record; words that one side lacks are 0 in the record and stay in the row.
    void PackToArray(std::span<uint16_t> words) const;
    void SetFromArray(std::span<const uint16_t> words);

private:
    int32_t bits_ = 0;
    std::vector<uint16_t> words_;
};
