#pragma once

#include <type_traits>

// Packed words of records: flags by mask, numbers by their first bit and width.
//
//     set_bits(measure.flags2, kBackwardRepeat, true);
//     get_field<4, 4>(word);          bits 4 to 7 as a number from 0 up
//     get_signed_field<8, 4>(word);   the same as a number from -8 to 7
//     set_field<4, 4>(word, 5);       the other bits stay; what doesn't fit is cut off
template <class Word, class Mask>
constexpr void set_bits(Word& word, Mask mask, bool on) {
    word = Word(on ? word | Word(mask) : word & Word(~Word(mask)));
}

template <int first, int width, class Word>
constexpr int get_field(Word word) {
    return int((std::make_unsigned_t<Word>(word) >> first) & ((1u << width) - 1));
}

template <int first, int width, class Word>
constexpr int get_signed_field(Word word) {
    const int value = get_field<first, width>(word);
    return value >> (width - 1) ? value - (1 << width) : value;
}

template <int first, int width, class Word>
constexpr void set_field(Word& word, int value) {
    const auto mask = std::make_unsigned_t<Word>(((1u << width) - 1) << first);
    word = Word((word & ~mask) | ((std::make_unsigned_t<Word>(value) << first) & mask));
}
