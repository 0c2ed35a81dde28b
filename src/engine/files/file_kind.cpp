#include "engine/files/file_kind.h"

#include <initializer_list>

#include "engine/files/asks.h"
#include "engine/files/file_header.h"
#include "engine/files/segments.h"
#include "engine/utility/files/file_object.h"

namespace {

constexpr struct {
    std::string_view begins;
    EFILE_TYPE kind;
} kFirstBytes[] = {
    {"ORVENA B", kDocumentFile},
    {"ORVENA T", kTransportableFile},
    {"ORVENA t", kOldTransportableFile},
    {"Tamsor", kOldestDocumentFile},
    {"MThd", kMidiFile},
    {"[Lesson ", kLessonFile},
    {"TAMSOR WORKSHEET FIL", kWorksheetFile},
    {"TAMSOR PERFORMANCE ASSESSMENT", kAssessmentFile},
    {"TAMSOR BPX", kPracticeFile},
    {"BM", kBitmapFile},
};

constexpr struct {
    EFILE_TYPE kind;
    std::string_view text;
} kHeaderTexts[] = {
    {kTransportableFile, "ORVENA TRANSPORTABLE FILE"},     {kWorksheetFile, "TAMSOR WORKSHEET FILE"},
    {kAssessmentFile, "TAMSOR PERFORMANCE ASSESSMENT"},    {kPracticeFile, "TAMSOR BPX"},
    {kAssessedPracticeFile, "TAMSOR BPX WITH ASSESSMENT"},
};

// The kinds of segments that a file has.
class SegmentKinds {
public:
    void add(EFILE_SEG kind) {
        if (kind <= kLastSegmentKind) bits_ |= 1u << kind;
    }
    bool any(std::initializer_list<EFILE_SEG> kinds) const {
        for (const EFILE_SEG kind : kinds)
            if (bits_ >> kind & 1) return true;
        return false;
    }

private:
    uint32_t bits_ = 0;
};

EFILE_TYPE kind_by_segments(const SegmentKinds& has) {
    if (has.any({kOldOthersSegment, kImplodedOldOthersSegment, kDeflatedOldOthersSegment, kOthersSegment,
                 kDeflatedOthersSegment}) &&
        has.any({kOldDetailsSegment, kImplodedOldDetailsSegment, kDeflatedOldDetailsSegment, kDetailsSegment,
                 kDeflatedDetailsSegment}) &&
        has.any({kTextsSegment, kImplodedTextsSegment, kDeflatedTextsSegment}))
        return has.any({kEntriesSegment, kImplodedEntriesSegment, kDeflatedEntriesSegment})
                   ? kDocumentFile
                   : kDocumentWithoutEntries;
    if (has.any({kFirstPlaybackSegment}) && has.any({kSecondPlaybackSegment}) &&
        has.any({kThirdPlaybackSegment}))
        return kPlaybackFile;
    if (has.any({kFirstNotationSegment}) && has.any({kSecondNotationSegment})) return kNotationFile;
    if (has.any({kClipSegment})) return kClipFile;
    if (has.any({kTrackMapSegment})) return kTrackMapFile;
    if (has.any({kLibrarySegment})) return kLibraryFile;
    if (has.any({kFontAnnotationSegment})) return kFontAnnotationFile;
    return kUnknownFile;
}

ORVENA_ERROR identify_binary_file(ORVENAFILE& file, EFILE_TYPE& kind) {
    kind = kUnknownFile;
    OrvenaFileHeader header;
    if (const ORVENA_ERROR error = header.ReadOrvenaFileHeader(file)) return error;
    if (file.version > kCurrentFileVersion) return kFileTooNew;
    SegmentKinds kinds;
    SegmentWalk walk(file);
    while (walk.next()) kinds.add(walk.segment().kind);
    if (walk.error()) return walk.error();
    kind = kind_by_segments(kinds);
    if (kind != kUnknownFile) return 0;
    return walk.ended_within_document() ? kFileEnded : kFileKindUnknown;
}

ORVENA_ERROR identify_contents(ORVENAFILE& file, EFILE_TYPE& kind) {
    char bytes[kIdentifyingBytes];
    int32_t count = 0;
    kind = kUnknownFile;
    ORVENA_ERROR error = file.SetOrvenaFilePos(0);
    if (!error) error = file.ReadOrvenaFileBuf(bytes, sizeof bytes, &count);
    if (error && error != kFileEnded) return error;  // a short file can still be of a foreign kind
    const std::string_view first_bytes(bytes, static_cast<size_t>(count));
    kind = identify_file(first_bytes);
    if (kind == kDocumentFile) return identify_binary_file(file, kind);
    if (kind == kUnknownFile) kind = IdentifyGraphicFile(file, first_bytes);
    return kind == kUnknownFile ? kFileKindUnknown : 0;
}

}  // namespace

EFILE_TYPE identify_file(std::string_view first_bytes) {
    if (first_bytes.starts_with("RIFF") && first_bytes.find("RMID") == 8) return kMidiFile;
    for (const auto& row : kFirstBytes)
        if (first_bytes.starts_with(row.begins)) return row.kind;
    return kUnknownFile;
}

std::string_view GetOrvenaFileHeaderString(EFILE_TYPE kind) {
    for (const auto& row : kHeaderTexts)
        if (row.kind == kind) return row.text;
    return "ORVENA BINARY FILE";
}

ORVENA_ERROR IdentifyOrvenaFile(ORVENAFILE& file, EFILE_TYPE& kind) {
    ORVENA_ERROR error = 0;
    if (kind != kMovieFile) {
        error = identify_contents(file, kind);
    } else if (!CanOpenMovie(file)) {
        kind = kUnknownFile;
        error = kFileKindUnknown;
    }
    file.SetOrvenaFilePos(0);
    file.kind = kind;
    file.error = error;
    return error;
}

ORVENA_ERROR VerifyOrvenaFile(ORVENAFILE& file, EFILE_TYPE expected) {
    if (const ORVENA_ERROR error = file.OpenOrvenaFile(EFILE_READ)) return error;
    EFILE_TYPE kind = expected == kMovieFile ? kMovieFile : kUnknownFile;
    const bool identified = !IdentifyOrvenaFile(file, kind);
    const ORVENA_ERROR closing = file.CloseOrvenaFile();
    return identified && (expected == kNoFileKind || kind == expected) ? closing : kNotADocument;
}
