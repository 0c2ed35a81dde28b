#include "engine/files/segment_reader.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <span>

#include "engine/files/implode_decoder.h"
#include "engine/utility/files/file_object.h"
#include "platform/windows/busy_cursor.h"

namespace {

constexpr uint32_t kReadBufferSize = 64 * 1024;
constexpr uint32_t kCheckWordSize = 4;

}  // namespace

// Where the bytes come from.
class SegmentReader::Decoder {
public:
    Decoder(ORVENAFILE& file, uint32_t left) : file_(file), left_(left) {}
    virtual ~Decoder() = default;

    // Fewer bytes than asked for only at the end.
    virtual size_t read(uint8_t* to, size_t count) = 0;
    // Asked at the end: whether the data ended as they should, given their check word and that of the bytes.
    virtual bool is_sound(uint32_t check_word, uint32_t checked) const = 0;
    ORVENA_ERROR error() const { return error_; }

protected:
    size_t read_file(uint8_t* to, size_t count) {
        const auto wanted = static_cast<int32_t>(std::min<size_t>(count, left_));
        if (wanted == 0 || error_) return 0;
        error_ = file_.ReadOrvenaFileBuf(to, wanted);
        left_ -= static_cast<uint32_t>(wanted);
        return error_ ? 0 : static_cast<size_t>(wanted);
    }
    std::span<const uint8_t> next_input() {
        if (!input_) input_ = std::make_unique<uint8_t[]>(kReadBufferSize);
        return {input_.get(), read_file(input_.get(), kReadBufferSize)};
    }

private:
    ORVENAFILE& file_;
    uint32_t left_;  // bytes of the segment in the file
    ORVENA_ERROR error_ = 0;
    std::unique_ptr<uint8_t[]> input_;
};

class SegmentReader::PlainDecoder : public Decoder {
public:
    using Decoder::Decoder;
    size_t read(uint8_t* to, size_t count) override { return read_file(to, count); }
    bool is_sound(uint32_t, uint32_t) const override { return true; }
};

class SegmentReader::InflateDecoder : public Decoder {
public:
    InflateDecoder(ORVENAFILE& file, uint32_t left) : Decoder(file, left) { state_ = inflateInit(&stream_); }
    ~InflateDecoder() override { inflateEnd(&stream_); }

    size_t read(uint8_t* to, size_t count) override {
        stream_.next_out = to;
        stream_.avail_out = static_cast<uInt>(count);
        while (state_ == Z_OK && stream_.avail_out > 0) {
            if (stream_.avail_in == 0) {
                const std::span<const uint8_t> input = next_input();
                if (input.empty()) break;
                stream_.next_in = const_cast<uint8_t*>(input.data());
                stream_.avail_in = static_cast<uInt>(input.size());
            }
            state_ = inflate(&stream_, Z_NO_FLUSH);
        }
        return count - stream_.avail_out;
    }
    bool is_sound(uint32_t check_word, uint32_t checked) const override {
        return state_ == Z_STREAM_END && checked == check_word;
    }

private:
    z_stream stream_{};
    int state_;
};

class SegmentReader::ExplodeDecoder : public Decoder {
public:
    ExplodeDecoder(ORVENAFILE& file, uint32_t left)
        : Decoder(file, left), decoder_([this] { return next_input(); }) {}

    size_t read(uint8_t* to, size_t count) override { return decoder_.read(to, count); }
    // Not all programs wrote a check word.
    bool is_sound(uint32_t check_word, uint32_t checked) const override {
        return decoder_.is_complete() && (check_word == 0 || checked == check_word);
    }

private:
    ImplodeDecoder decoder_;
};

SegmentReader::SegmentReader(ORVENAFILE& file, const EF_SEGMENT& segment) : swapped_(file.swapped) {
    uint32_t left = segment.data_length();
    if (left == 0) return;
    if (!is_imploded(segment.kind) && !is_deflated(segment.kind)) {
        decoder_ = std::make_unique<PlainDecoder>(file, left);
    } else if (left <= kCheckWordSize) {
        error_ = kFileDamaged;
    } else if (!(error_ = file.ReadNumber(check_word_))) {
        left -= kCheckWordSize;
        if (is_deflated(segment.kind))
            decoder_ = std::make_unique<InflateDecoder>(file, left);
        else
            decoder_ = std::make_unique<ExplodeDecoder>(file, left);
    }
    if (decoder_) buffer_ = std::make_unique<uint8_t[]>(kReadBufferSize);
}

SegmentReader::~SegmentReader() = default;

bool SegmentReader::fill() {
    SpinCursor();
    if (error_ || !decoder_) return false;
    at_ = 0;
    end_ = decoder_->read(buffer_.get(), kReadBufferSize);
    total_ += static_cast<int64_t>(end_);
    checked_ = static_cast<uint32_t>(crc32(checked_, buffer_.get(), static_cast<uInt>(end_)));
    if (decoder_->error())
        error_ = decoder_->error();
    else if (total_ > kMostBytes || (end_ < kReadBufferSize && !decoder_->is_sound(check_word_, checked_)))
        error_ = kFileDamaged;
    if (error_ || end_ < kReadBufferSize) decoder_.reset();
    return !error_ && end_ > 0;
}

bool SegmentReader::more() { return !error_ && (at_ < end_ || fill()); }

bool SegmentReader::read(void* to, size_t count) {
    auto* out = static_cast<uint8_t*>(to);
    while (count > 0) {
        if (!more()) {
            fail(kFileDamaged);
            return false;
        }
        const size_t n = std::min(count, end_ - at_);
        std::memcpy(out, buffer_.get() + at_, n);
        at_ += n, out += n, count -= n;
    }
    return true;
}

bool SegmentReader::read(std::vector<uint8_t>& to, size_t count) {
    to.clear();
    while (count > to.size()) {
        const size_t before = to.size();
        to.resize(std::min(count, before + kReadBufferSize));
        if (!read(&to[before], to.size() - before)) return false;
    }
    return true;
}

std::string SegmentReader::read_rest() {
    std::string rest;
    for (; more(); at_ = end_) rest.append(reinterpret_cast<const char*>(buffer_.get()) + at_, end_ - at_);
    return rest;
}

ORVENA_ERROR SegmentReader::finish() {
    while (more()) at_ = end_;
    return error_;
}
