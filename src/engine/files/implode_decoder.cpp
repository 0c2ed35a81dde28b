#include "engine/files/implode_decoder.h"

#include <algorithm>

// A prefix code by the lengths of its symbols: shorter codes count up from 0, symbols of one length in order.
// Its bits come inverted, the first one first.
struct ImplodeDecoder::Code {
    static constexpr int kLongest = 13;

    // Each byte stands for as many symbols as its high half says, and one more; its low half is their length.
    constexpr explicit Code(std::span<const uint8_t> lengths) {
        std::array<uint8_t, 256> length_of{};
        int symbols_known = 0;
        for (const uint8_t run : lengths)
            for (int i = 0; i <= run >> 4; ++i) length_of[symbols_known++] = run & 15;
        int place = 0;
        for (int length = 1; length <= kLongest; ++length)
            for (int symbol = 0; symbol < symbols_known; ++symbol)
                if (length_of[symbol] == length) {
                    symbols[place++] = static_cast<uint8_t>(symbol);
                    ++count[length];
                }
    }

    std::array<uint16_t, kLongest + 1> count{};
    std::array<uint8_t, 256> symbols{};
};

namespace {

constexpr uint8_t kLiteralLengths[] = {
    11, 124, 8,  7,  28, 7,  188, 13,  76,  4,   10,  8,   12, 10, 12, 10, 8,  23, 8,  9,  7,  6,  7,  8,  7,
    6,  55,  8,  23, 24, 12, 11,  7,   9,   11,  12,  6,   7,  22, 5,  7,  24, 6,  11, 9,  6,  7,  22, 7,  11,
    38, 7,   9,  8,  25, 11, 8,   11,  9,   12,  8,   12,  5,  38, 5,  38, 5,  11, 7,  5,  6,  21, 6,  10, 53,
    8,  7,   24, 10, 27, 44, 253, 253, 253, 252, 252, 252, 13, 12, 45, 12, 45, 12, 61, 12, 45, 44, 173};
constexpr uint8_t kCopyLengths[] = {2, 35, 36, 53, 38, 23};
constexpr uint8_t kDistanceLengths[] = {2, 20, 53, 230, 247, 151, 248};

// How many bytes a copy takes: by symbol, the least number and the further bits that add to it.
constexpr int kLeastCopy[] = {3, 2, 4, 5, 6, 7, 8, 9, 10, 12, 16, 24, 40, 72, 136, 264};
constexpr int kCopyBits[] = {0, 0, 0, 0, 0, 0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8};
constexpr int kEndOfStream = 519;
constexpr int kShortCopyDistanceBits = 2;  // for copies of two bytes

}  // namespace

// Without input left the answer is 0 and the stream damaged.
int ImplodeDecoder::take_bits(int count) {
    while (bit_count_ < count) {
        if (bytes_.empty()) bytes_ = input_();
        if (bytes_.empty()) {
            state_ = State::kDamaged;
            return 0;
        }
        bits_ |= static_cast<uint32_t>(bytes_.front()) << bit_count_;
        bytes_ = bytes_.subspan(1);
        bit_count_ += 8;
    }
    const int value = static_cast<int>(bits_ & ((1u << count) - 1));
    bits_ >>= count;
    bit_count_ -= count;
    return value;
}

int ImplodeDecoder::take_symbol(const Code& code) {
    int value = 0, first = 0, place = 0;
    for (int length = 1; length <= Code::kLongest; ++length) {
        value |= take_bits(1) ^ 1;
        const int count = code.count[length];
        if (value < first + count) return code.symbols[place + value - first];
        place += count;
        first = (first + count) << 1;
        value <<= 1;
    }
    state_ = State::kDamaged;
    return 0;
}

void ImplodeDecoder::start() {
    const int literals = take_bits(8);
    distance_bits_ = take_bits(8);
    coded_literals_ = literals == 1;
    if (state_ == State::kStart)
        state_ =
            literals <= 1 && distance_bits_ >= 4 && distance_bits_ <= 6 ? State::kDecoding : State::kDamaged;
}

// A literal becomes a copy of length 0 whose byte already stands in the window.
void ImplodeDecoder::decode_next() {
    static constexpr Code kLiteral(kLiteralLengths), kCopy(kCopyLengths), kDistance(kDistanceLengths);
    if (take_bits(1) == 0) {
        const int literal = coded_literals_ ? take_symbol(kLiteral) : take_bits(8);
        if (state_ == State::kDecoding) window_[written_++ % kWindow] = static_cast<uint8_t>(literal);
        return;
    }
    const int symbol = take_symbol(kCopy);
    const int length = kLeastCopy[symbol] + take_bits(kCopyBits[symbol]);
    if (state_ != State::kDecoding) return;
    if (length == kEndOfStream) {
        state_ = State::kComplete;
        return;
    }
    const int low_bits = length == 2 ? kShortCopyDistanceBits : distance_bits_;
    const int high = take_symbol(kDistance);
    copy_distance_ = static_cast<size_t>((high << low_bits) + take_bits(low_bits) + 1);
    if (copy_distance_ > written_) state_ = State::kDamaged;
    if (state_ == State::kDecoding) copy_left_ = length;
}

size_t ImplodeDecoder::read(uint8_t* to, size_t count) {
    if (state_ == State::kStart) start();
    size_t done = 0;
    while (done < count && state_ == State::kDecoding) {
        if (copy_left_ == 0) {
            const size_t before = written_;
            decode_next();
            if (written_ != before) to[done++] = window_[before % kWindow];
            continue;
        }
        const uint8_t byte = window_[(written_ - copy_distance_) % kWindow];
        window_[written_++ % kWindow] = to[done++] = byte;
        --copy_left_;
    }
    return done;
}
