#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "engine/files/segments.h"

class ORVENAFILE;

// Writes one segment at the end of a file, compressed where its kind says so (no program writes the imploded
// kinds any more). Numbers are in this machine's byte order.
class SegmentWriter {
public:
    SegmentWriter(ORVENAFILE& file, EFILE_SEG kind);
    ~SegmentWriter();

    void write(const void* from, size_t count);
    template <std::integral Number>
    void write_number(Number value) {
        write(&value, sizeof value);
    }

    // True once something failed; what is written after that goes nowhere.
    bool failed() const { return error_ != 0; }
    void fail(ORVENA_ERROR error) {
        if (!error_) error_ = error;
    }
    // Writes what is still held back and the segment's length. Only then is the segment there.
    ORVENA_ERROR finish();

private:
    struct Deflater;

    void flush(bool last);
    void write_out(const void* from, size_t count);

    ORVENAFILE& file_;
    EFILE_SEG kind_;
    int32_t start_;
    int64_t length_ = 0;  // of the data in the file
    std::unique_ptr<uint8_t[]> buffer_;
    size_t held_ = 0;
    std::unique_ptr<Deflater> deflater_;
    ORVENA_ERROR error_ = 0;
};
