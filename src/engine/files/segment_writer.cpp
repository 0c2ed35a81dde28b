#include "engine/files/segment_writer.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>

#include "engine/utility/files/file_object.h"
#include "platform/windows/busy_cursor.h"

namespace {
constexpr size_t kWriteBufferSize = 128 * 1024;
}

struct SegmentWriter::Deflater {
    Deflater() { deflateInit(&stream, Z_DEFAULT_COMPRESSION); }
    ~Deflater() { deflateEnd(&stream); }
    Deflater(const Deflater&) = delete;
    Deflater& operator=(const Deflater&) = delete;

    z_stream stream{};
    uint32_t check_word = 0;
    uint8_t output[kWriteBufferSize];
};

SegmentWriter::SegmentWriter(ORVENAFILE& file, EFILE_SEG kind)
    : file_(file),
      kind_(kind),
      start_(file.GetOrvenaFilePos()),
      buffer_(std::make_unique_for_overwrite<uint8_t[]>(kWriteBufferSize)) {
    if (is_deflated(kind)) deflater_ = std::make_unique_for_overwrite<Deflater>();
    error_ = WriteOrvenaFileSegmentHeader(file, start_, kind, 0, false);
}

SegmentWriter::~SegmentWriter() = default;

void SegmentWriter::write(const void* from, size_t count) {
    const auto* in = static_cast<const uint8_t*>(from);
    while (count > 0 && !error_) {
        if (held_ == kWriteBufferSize) flush(false);
        const size_t n = std::min(count, kWriteBufferSize - held_);
        std::memcpy(buffer_.get() + held_, in, n);
        held_ += n, in += n, count -= n;
    }
}

void SegmentWriter::write_out(const void* from, size_t count) {
    if (!error_) error_ = file_.WriteOrvenaFileBuf(from, static_cast<int32_t>(count));
    length_ += static_cast<int64_t>(count);
}

void SegmentWriter::flush(bool last) {
    SpinCursor();
    if (!deflater_) {
        write_out(buffer_.get(), held_);
        held_ = 0;
        return;
    }
    // Room for the check word. An empty segment has none.
    if (length_ == 0) write_out(&deflater_->check_word, sizeof deflater_->check_word);
    z_stream& stream = deflater_->stream;
    stream.next_in = buffer_.get();
    stream.avail_in = static_cast<uInt>(held_);
    deflater_->check_word =
        static_cast<uint32_t>(crc32(deflater_->check_word, buffer_.get(), static_cast<uInt>(held_)));
    held_ = 0;
    int state;
    do {
        stream.next_out = deflater_->output;
        stream.avail_out = kWriteBufferSize;
        state = deflate(&stream, last ? Z_FINISH : Z_NO_FLUSH);
        write_out(deflater_->output, kWriteBufferSize - stream.avail_out);
    } while (!error_ && state == Z_OK && stream.avail_out == 0);
    if (state != Z_OK && state != Z_STREAM_END && state != Z_BUF_ERROR) fail(kNotEnoughMemory);
}

ORVENA_ERROR SegmentWriter::finish() {
    if (held_ > 0 && !error_) flush(true);
    if (error_) return error_;
    const int32_t end = file_.GetOrvenaFilePos();
    error_ = WriteOrvenaFileSegmentHeader(file_, start_, kind_, static_cast<uint32_t>(length_), false);
    if (deflater_ && length_ > 0 && !error_) error_ = file_.WriteNumber(deflater_->check_word);
    if (!error_) error_ = file_.SetOrvenaFilePos(end);
    return error_;
}
