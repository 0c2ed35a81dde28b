#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/files/segments.h"
#include "engine/utility/files/byte_order.h"

class ORVENAFILE;

// The data of one segment, decompressed where its kind says so. Damaged data come to light at the latest in
// finish(), when all that was read has been compared with the check word: only then can the segment be
// trusted.
class SegmentReader {
public:
    // More than this in one segment is damage, or an attack.
    static constexpr int64_t kMostBytes = int64_t{1} << 30;

    // The file is positioned at the segment's data.
    SegmentReader(ORVENAFILE& file, const EF_SEGMENT& segment);
    ~SegmentReader();

    // Whether there is more to read. False after an error.
    bool more();
    // False when the segment ended before, which makes it damaged, or after an error.
    bool read(void* to, size_t count);
    // So many bytes, in a buffer that grows as they come: a length from a file can be a lie.
    bool read(std::vector<uint8_t>& to, size_t count);
    // A number in the file's byte order.
    template <std::integral Number>
    bool read_number(Number& value) {
        if (!read(&value, sizeof value)) return false;
        if (swapped_) value = reversed_bytes(value);
        return true;
    }
    // Everything up to the end.
    std::string read_rest();

    // Stops the reading: what was read can't be used.
    void fail(ORVENA_ERROR error) {
        if (!error_) error_ = error;
    }
    // Passes over what is left and answers 0, or what was wrong first.
    ORVENA_ERROR finish();

private:
    class Decoder;
    class PlainDecoder;
    class InflateDecoder;
    class ExplodeDecoder;

    bool fill();

    std::unique_ptr<Decoder> decoder_;  // none for a segment without data
    bool swapped_;
    std::unique_ptr<uint8_t[]> buffer_;
    size_t at_ = 0;
    size_t end_ = 0;
    int64_t total_ = 0;
    uint32_t check_word_ = 0;
    uint32_t checked_ = 0;  // the check word of what was read
    ORVENA_ERROR error_ = 0;
};
