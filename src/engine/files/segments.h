#pragma once

#include <cstdint>

#include "engine/utility/errors.h"

class ORVENAFILE;

// Behind its header a binary file is a chain of segments: a head of six bytes with kind and length, then the
// data. The chain ends with the file, or at an end marker.

enum EFILE_SEG : uint16_t {
    kOldOthersSegment = 1,  // the "old" forms hold records of 16 bytes under two-character tags
    kOldDetailsSegment = 2,
    kEntriesSegment = 3,
    kTextsSegment = 4,
    kFirstPlaybackSegment = 6,
    kSecondPlaybackSegment = 7,
    kThirdPlaybackSegment = 8,
    kFirstNotationSegment = 9,
    kSecondNotationSegment = 10,
    kClipSegment = 11,
    kTrackMapSegment = 12,
    kLibrarySegment = 13,
    kFontAnnotationSegment = 14,
    kImplodedOldOthersSegment = 15,
    kImplodedOldDetailsSegment = 16,
    kImplodedEntriesSegment = 17,
    kImplodedTextsSegment = 18,
    kGraphicsSegment = 19,
    kDeflatedOldOthersSegment = 20,
    kDeflatedOldDetailsSegment = 21,
    kDeflatedEntriesSegment = 22,
    kDeflatedTextsSegment = 23,
    kOthersSegment = 24,  // blocks: all records of one number and part
    kDetailsSegment = 25,
    kDeflatedOthersSegment = 26,
    kDeflatedDetailsSegment = 27,
    kWorksheetsSegment = 28,
    kLastSegmentKind = kWorksheetsSegment,
    kEndMarker = 0xFFFF,
};

constexpr bool is_imploded(EFILE_SEG kind) {
    return kind >= kImplodedOldOthersSegment && kind <= kImplodedTextsSegment;
}
constexpr bool is_deflated(EFILE_SEG kind) {
    return (kind >= kDeflatedOldOthersSegment && kind <= kDeflatedTextsSegment) ||
           kind == kDeflatedOthersSegment || kind == kDeflatedDetailsSegment;
}

constexpr uint32_t kSegmentHeadSize = 6;

struct EF_SEGMENT {
    EFILE_SEG kind{};
    uint32_t length = 0;  // with the head

    uint32_t data_length() const { return length - kSegmentHeadSize; }
};

ORVENA_ERROR ReadOrvenaFileSegmentHeader(ORVENAFILE& file, EF_SEGMENT& segment);
// Writes a head at a position and stays behind it, or goes back to where the file was. Writers put a head
// with length 0 first and write it anew when they know the length.
ORVENA_ERROR WriteOrvenaFileSegmentHeader(ORVENAFILE& file, int32_t position, EFILE_SEG kind,
                                          uint32_t data_length, bool back);

// Steps over the segments of an open file, from its position on.
//
//     for (SegmentWalk walk(file); walk.next();) ... the file is positioned at the data of walk.segment() ...
class SegmentWalk {
public:
    explicit SegmentWalk(ORVENAFILE& file);

    // False at the end of the chain and after an error. A segment that next() stops at lies within the file.
    bool next();
    const EF_SEGMENT& segment() const { return segment_; }
    // 0 when the chain ended as it should.
    ORVENA_ERROR error() const { return error_; }
    // At the end: whether the file is like a document that was cut between two segments. Those of today's
    // version have no end marker, but always end with their graphics, even without any.
    bool ended_within_document() const;

private:
    ORVENAFILE& file_;
    int64_t next_;  // position of the next head
    EF_SEGMENT segment_;
    ORVENA_ERROR error_ = 0;
};

// Looks for the first segment of a kind. Found: the file is positioned at its data. Not found: at 0, with a
// length of 0, and the answer is 0 only when an end marker said that nothing follows.
ORVENA_ERROR FindOrvenaFileSegment(ORVENAFILE& file, EFILE_SEG kind, uint32_t& data_length);
