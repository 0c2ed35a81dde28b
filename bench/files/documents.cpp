#include <unistd.h>
#include <zlib.h>

#include <random>

#include "engine/files/document_reader.h"
#include "engine/files/document_saving.h"
#include "engine/files/file_header.h"
#include "engine/files/segment_reader.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/store/document_store.h"
#include "engine/utility/files/file_object.h"
#include "support/bench.h"
#include "support/score_text.h"

// Saving and opening a score of 60,000 entries, beside what zlib alone takes for the same bytes.

namespace {

constexpr int kStaves = 15, kMeasures = 500;

std::string orchestral_score() {
    std::mt19937 random(3);
    std::string text = "4/4 D";
    for (int measure = 1; measure < kMeasures; ++measure) text += " |";
    for (int staff = 0; staff < kStaves; ++staff) {
        text += "\ntreble:";
        for (int entry = 0; entry < kMeasures * 8; ++entry) {
            if (entry && entry % 8 == 0) text += " |";
            text += std::string(" 8") + "abcdefg"[random() % 7] + (random() % 2 ? '4' : '5');
        }
    }
    return text;
}

struct Segment {
    std::string data, deflated;
};
std::vector<Segment> segments;

// In memory, where waiting for the disk takes no time.
struct File : ORVENAFILE {
    File() : ORVENAFILE("/dev/shm/quillet-bench-" + std::to_string(::getpid()) + ".tqs") {}
    ~File() { DeleteOrvenaFile(); }
} file;

void deflate_segments() {
    for (Segment& segment : segments) {
        uLongf length = compressBound(segment.data.size());
        segment.deflated.resize(length);
        compress(reinterpret_cast<Bytef*>(segment.deflated.data()), &length,
                 reinterpret_cast<const Bytef*>(segment.data.data()), segment.data.size());
        segment.deflated.resize(length);
    }
}

void inflate_segments() {
    static std::string data;
    for (const Segment& segment : segments) {
        data.resize(segment.data.size());
        uLongf length = data.size();
        uncompress(reinterpret_cast<Bytef*>(data.data()), &length,
                   reinterpret_cast<const Bytef*>(segment.deflated.data()), segment.deflated.size());
    }
}

void open_document() {
    EFILE_TYPE kind;
    const StCurrentDocument other(2);
    if (ReadMusicFile(file, kind, false)) std::abort();
}

void prepare() {
    const StUndoOff off;
    static const support::Score score(orchestral_score());
    SetupTamsorFonts();
    if (SaveMusicFile(file)) std::abort();
    file.OpenOrvenaFile(EFILE_READ);
    OrvenaFileHeader().ReadOrvenaFileHeader(file);
    for (SegmentWalk walk(file); walk.next();)
        segments.push_back({SegmentReader(file, walk.segment()).read_rest(), {}});
    file.CloseOrvenaFile();
    deflate_segments();
}

BENCHES {
    prepare();
    bench::compare(
        "save 60,000 entries", [] { SaveMusicFile(file); }, deflate_segments, 2);
    bench::compare("open 60,000 entries", open_document, inflate_segments, 3);
}

}  // namespace
