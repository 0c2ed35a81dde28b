#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

// Decodes the "implode" method of old documents: literals and copies from the last 4096 bytes.
class ImplodeDecoder {
public:
    // The next compressed bytes, none at the end; they stay valid until the next call.
    using Input = std::function<std::span<const uint8_t>()>;

    explicit ImplodeDecoder(Input input) : input_(std::move(input)) {}

    // Fewer bytes than asked for only when the stream ended, whether as it should or not.
    size_t read(uint8_t* to, size_t count);
    // Whether the stream came to its end mark.
    bool is_complete() const { return state_ == State::kComplete; }

private:
    enum class State { kStart, kDecoding, kComplete, kDamaged };
    static constexpr size_t kWindow = 4096;

    void start();
    void decode_next();
    int take_bits(int count);
    struct Code;
    int take_symbol(const Code& code);

    Input input_;
    std::span<const uint8_t> bytes_;
    uint32_t bits_ = 0;
    int bit_count_ = 0;
    State state_ = State::kStart;

    bool coded_literals_ = false;
    int distance_bits_ = 0;
    std::array<uint8_t, kWindow> window_;
    size_t written_ = 0;
    int copy_left_ = 0;
    size_t copy_distance_ = 0;
};
