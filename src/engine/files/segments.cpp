#include "engine/files/segments.h"

#include <algorithm>

#include "engine/files/file_header.h"
#include "engine/utility/files/byte_order.h"
#include "engine/utility/files/file_object.h"

ORVENA_ERROR ReadOrvenaFileSegmentHeader(ORVENAFILE& file, EF_SEGMENT& segment) {
    uint16_t kind = 0;
    segment = {};
    if (const ORVENA_ERROR error = file.ReadNumber(kind)) return error;
    if (const ORVENA_ERROR error = file.ReadNumber(segment.length)) return error;
    segment.kind = static_cast<EFILE_SEG>(kind);
    return 0;
}

ORVENA_ERROR WriteOrvenaFileSegmentHeader(ORVENAFILE& file, int32_t position, EFILE_SEG kind,
                                          uint32_t data_length, bool back) {
    const int32_t before = file.GetOrvenaFilePos();
    ORVENA_ERROR error = file.SetOrvenaFilePos(position);
    if (!error) error = file.WriteNumber(static_cast<uint16_t>(kind));
    if (!error) error = file.WriteNumber(data_length + kSegmentHeadSize);
    if (!error && back) error = file.SetOrvenaFilePos(before);
    return error;
}

SegmentWalk::SegmentWalk(ORVENAFILE& file) : file_(file), next_(file.GetOrvenaFilePos()) {}

bool SegmentWalk::next() {
    int32_t length = 0;
    if (!error_) error_ = file_.GetOrvenaFileLen(length);
    if (error_ || next_ == length) return false;
    if (!(error_ = file_.SetOrvenaFilePos(static_cast<int32_t>(next_))))
        error_ = ReadOrvenaFileSegmentHeader(file_, segment_);
    if (error_ || segment_.kind == kEndMarker) return false;
    next_ += segment_.length;
    if (segment_.length < kSegmentHeadSize)
        error_ = kFileDamaged;
    else if (next_ > length)
        error_ = kFileEnded;
    return !error_;
}

bool SegmentWalk::ended_within_document() const {
    constexpr EFILE_SEG kBeforeGraphics[] = {
        EFILE_SEG{},  // the header alone
        kWorksheetsSegment,   kDeflatedOthersSegment, kDeflatedDetailsSegment, kDeflatedEntriesSegment,
        kDeflatedTextsSegment};
    return file_.version == kCurrentFileVersion && std::ranges::count(kBeforeGraphics, segment_.kind);
}

ORVENA_ERROR FindOrvenaFileSegment(ORVENAFILE& file, EFILE_SEG kind, uint32_t& data_length) {
    data_length = 0;
    OrvenaFileHeader header;
    ORVENA_ERROR error = header.ReadOrvenaFileHeader(file);
    if (!error) {
        SegmentWalk walk(file);
        while (walk.next()) {
            if (walk.segment().kind != kind) continue;
            data_length = walk.segment().data_length();
            return 0;
        }
        error = walk.error();
        if (!error && walk.segment().kind != kEndMarker) error = kFileEnded;
    }
    file.SetOrvenaFilePos(0);
    return error;
}
