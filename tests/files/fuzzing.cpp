// Damages documents of all forms at random and opens them: nothing may crash, hang or eat the machine's
// memory. `make fuzz` goes on from those that are read.
#include <gtest/gtest.h>

#include <atomic>

#include "engine/files/document_reader.h"
#include "engine/files/file_header.h"
#include "engine/files/segment_reader.h"
#include "engine/files/segment_writer.h"
#include "engine/store/document_store.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"
#include "engine/utility/files/file_object.h"
#include "files/written_documents.h"
#include "platform/windows/alerts.h"
#include "support/support.h"

// Of the address sanitizer.
extern "C" {
int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                              void (*)(const volatile void*));
size_t __sanitizer_get_allocated_size(const volatile void* block);
}

namespace {

constexpr char kDamagedDocument[] = "build/check/damaged.tqs";

// ---- The most memory in use at once

constexpr int64_t kRunawayMemory = 1 << 30;
std::atomic<int64_t> memory_in_use{0}, most_memory{0};

void count_malloc(const volatile void*, size_t size) {
    const int64_t now = memory_in_use += int64_t(size);
    if (now > most_memory) most_memory = now;
    if (now > kRunawayMemory) std::abort();
}
void count_free(const volatile void* block) {
    memory_in_use -= int64_t(__sanitizer_get_allocated_size(block));
}
void watch_memory() {
    [[maybe_unused]] static const int once =
        __sanitizer_install_malloc_and_free_hooks(count_malloc, count_free);
}

// ---- Damage

struct Segment {
    EFILE_SEG kind;
    std::string data;  // decompressed
};

class Damager {
public:
    explicit Damager(std::mt19937& random) : random_(random) {}

    void damage(std::string& bytes) {
        for (size_t n = 1 + random_() % 8; n > 0 && !bytes.empty(); --n) {
            const size_t at = place(bytes), length = random_() % 64;
            switch (random_() % 8) {
                case 0:
                    bytes.resize(at);
                    break;
                case 1:
                    bytes.erase(at, length);
                    break;
                case 2:
                    bytes.insert(at, bytes.substr(place(bytes), length));
                    break;
                case 3:  // a number at one of its edges
                    bytes.replace(at, 4, kEdges[random_() % std::size(kEdges)]);
                    break;
                default:
                    bytes[at] = char(random_());
            }
        }
    }

private:
    // More often than not near the start, where the sizes are.
    size_t place(const std::string& bytes) {
        return random_() % (random_() % 2 ? bytes.size() : std::min<size_t>(bytes.size(), 700));
    }

    static constexpr std::string_view kEdges[] = {{"\0\0\0\0", 4},   "\xFF\xFF\xFF\xFF", "\xFF\xFF\xFF\x7F",
                                                  {"\0\0\0\x80", 4}, {"\1\0\0\0", 4},    {"\xFF\x7F\0\0", 4}};

    std::mt19937& random_;
};

// A document as bytes, and in pieces that can be damaged behind the back of their check words.
struct Sample {
    std::string file;
    std::string header = {};
    std::vector<Segment> segments = {};
    bool swapped = false;
};

class Fuzzing : public testing::Test {
protected:
    Fuzzing() {
        CurrOrvenaDocClass::CurrentOrvenaDocument = 1;
        DeleteAllDocumentRecords();
        ResetGlobals();
    }
    ~Fuzzing() override {
        DeleteAllDocumentRecords();
        ResetGlobals();
        CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
        file.DeleteOrvenaFile();
    }

    std::string file_bytes() {
        std::string bytes;
        platform::read_file(file.GetFullPath(), bytes);
        return bytes;
    }

    Sample take_sample() {
        Sample sample;
        sample.file = file_bytes();
        file.OpenOrvenaFile(EFILE_READ);
        OrvenaFileHeader().ReadOrvenaFileHeader(file);
        sample.swapped = file.swapped;
        sample.header = sample.file.substr(0, size_t(file.GetOrvenaFilePos()));
        for (SegmentWalk walk(file); walk.next();)
            sample.segments.push_back({walk.segment().kind, SegmentReader(file, walk.segment()).read_rest()});
        file.CloseOrvenaFile();
        return sample;
    }

    // Whatever was done to its segments, their check words are right.
    void write(const Sample& sample) {
        file.swapped = sample.swapped;
        file.OpenOrvenaFile(EFILE_WRITE);
        file.WriteOrvenaFileBuf(sample.header.data(), int32_t(sample.header.size()));
        for (const Segment& segment : sample.segments) {
            SegmentWriter writer(file, segment.kind);
            writer.write(segment.data.data(), segment.data.size());
            writer.finish();
        }
        file.CloseOrvenaFile();
    }

    // How many bytes the file's segments come to when they are decompressed.
    int64_t decoded_size() {
        int64_t size = 0;
        file.OpenOrvenaFile(EFILE_READ);
        OrvenaFileHeader().ReadOrvenaFileHeader(file);
        for (SegmentWalk walk(file); walk.next();)
            size += int64_t(SegmentReader(file, walk.segment()).read_rest().size());
        file.CloseOrvenaFile();
        return size;
    }

    void open_damaged() {
        platform::AlertRecorder alerts;
        const int64_t decoded = decoded_size();
        const int64_t before = most_memory = int64_t(memory_in_use);
        EFILE_TYPE kind;
        const ORVENA_ERROR error = ReadMusicFile(file, kind, false);
        const int64_t memory = most_memory - before;
        EXPECT_LE(memory, kLeastMemory + kMemoryPerByte * decoded) << decoded;
        if (!error) return;
        EXPECT_EQ(alerts.alerts.size(), 1u) << error;
        EXPECT_EQ(contents(), "") << error;
    }

    static constexpr int64_t kLeastMemory = 4 << 20, kMemoryPerByte = 64;

    std::mt19937 random{std::random_device()()};
    Damager damager{random};
    ORVENAFILE file{platform::temporary_folder() / "fuzzing.tqs"};
};

TEST_F(Fuzzing, DamagedDocumentsAreRefusedOrRead) {
    std::vector<Sample> samples;
    for (const bool old : {true, false}) {
        DeleteAllDocumentRecords();
        fill_document(random, old ? 0 : 2, old);
        for (const DocumentForm& form : document_forms())
            for (const bool swapped : {false, true}) {
                if (form.has_blocks() == old) continue;
                write_document(file, form, swapped);
                samples.push_back(take_sample());
            }
    }
    for (const bool swapped : {false, true}) samples.push_back({.file = oldest_document(swapped)});
    watch_memory();
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    int opened = 0;
    do {
        Sample sample = samples[random() % samples.size()];
        if (!sample.segments.empty() && random() % 2) {
            damager.damage(sample.segments[random() % sample.segments.size()].data);
            write(sample);
        } else {
            std::string bytes = sample.file;
            damager.damage(bytes);
            platform::replace_file(file.GetFullPath(), bytes);
        }
        const std::string bytes = file_bytes();
        open_damaged();
        if (HasFailure()) {
            platform::replace_file(kDamagedDocument, bytes);
            FAIL() << kDamagedDocument << " is the document that did it";
        }
        ++opened;
    } while (std::chrono::steady_clock::now() < end);
    RecordProperty("opened", opened);
}

}  // namespace
