#include <cstddef>
#include <cstring>
#include <random>

#include "engine/files/conversion/steps.h"
#include "engine/files/file_header.h"
#include "engine/files/segments.h"
#include "engine/store/tags.h"
#include "fuzz/pieces.h"

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t max_size);

namespace fuzz {

namespace {

// Where a record, its tag, its number and its values begin in the data of a segment.
struct Record {
    size_t at, size, tag, number, values;
};

std::vector<Record> records_of(const Pieces::Segment& segment) {
    std::vector<Record> records;
    const size_t end = segment.data.size();
    const bool is_detail = segment.kind == kDetailsSegment || segment.kind == kOldDetailsSegment;
    if (segment.kind == kOldOthersSegment || segment.kind == kOldDetailsSegment) {
        constexpr size_t kSize = 16;
        for (size_t at = 0; at + kSize <= end; at += kSize)
            records.push_back({at, kSize, at + (is_detail ? 4 : 2), at, at + (is_detail ? 6 : 4)});
    } else if (segment.kind == kOthersSegment || segment.kind == kDetailsSegment) {
        // The keys with the part, then the lengths and bytes of the data and of their mask.
        const size_t keys = is_detail ? 8 : 6;
        for (size_t start = 0, at; start + keys + 8 <= end; start = at) {
            at = start + keys;
            for (int data_and_mask = 0; data_and_mask < 2; ++data_and_mask) {
                uint32_t length = 0;
                if (at + 4 <= end) std::memcpy(&length, &segment.data[at], 4);
                if (at + 4 + length > end) return records;
                at += 4 + length;
            }
            records.push_back({start, at - start, start, start + 2, start + keys + 4});
        }
    }
    return records;
}

class DocumentChange {
public:
    explicit DocumentChange(unsigned seed) : random_(seed) { random_.discard(3); }

    void change(Pieces& pieces) {
        if (any(16) == 0) change_age(pieces.header);
        for (size_t n = 1 + any(4); n > 0; --n) change(pieces.segments[any(pieces.segments.size())]);
    }

private:
    static constexpr uint16_t kEdges[] = {0xFFFF, 0xFFFE, 0, 1, 2, 3, 0x7FFF, 0x8000};

    size_t any(size_t below) { return random_() % below; }

    // To where an act of the conversion begins or ends, or next to it.
    void change_age(std::string& header) {
        constexpr size_t kHeaderSize = 2, kLastSaved = offsetof(FileHeaderFields, versions) + kHeaderSize +
                                                       kLastSavedRecord * sizeof(EFILEVERSIONINFO);
        EFILEVERSIONINFO saved;
        if (header.size() < kLastSaved + sizeof saved) return;
        std::memcpy(&saved, &header[kLastSaved], sizeof saved);
        const auto steps = conversion_steps();
        saved.file_version = steps[any(steps.size())].gate.file.last + uint32_t(any(3)) - 1;
        saved.compatibility = saved.program_version = saved.file_version;
        std::memcpy(&header[kLastSaved], &saved, sizeof saved);
    }

    void change(Pieces::Segment& segment) {
        std::string& data = segment.data;
        if (data.size() < 4) return;
        const std::vector<Record> records = records_of(segment);
        const size_t act = any(16);
        if (segment.kind == kEntriesSegment && act) return put(data, any(data.size() / 2) * 2, value(data));
        if (records.empty() || act == 0) {
            constexpr size_t kRoom = 64;
            const size_t size = data.size();
            data.resize(size + kRoom);
            data.resize(LLVMFuzzerMutate(reinterpret_cast<uint8_t*>(data.data()), size, data.size()));
            return;
        }
        const Record record = pick(records, data);
        if (act < 10) {
            const size_t words = (record.at + record.size - record.values) / 2;
            if (words) put(data, record.values + any(words) * 2, value(data));
        } else if (act < 14) {  // again under another number, or as another kind
            data.insert(record.at, data.substr(record.at, record.size));
            if (any(4))
                put(data, record.number, any(3) ? kEdges[any(std::size(kEdges))] : value(data));
            else
                put(data, record.tag, any_tag(segment.kind));
        } else if (act == 14) {
            data.erase(record.at, record.size);
        } else {
            put(data, record.number, value(data));
        }
    }

    // Each kind as often as any other.
    Record pick(const std::vector<Record>& records, Bytes data) {
        std::map<Bytes, std::vector<Record>> kinds;
        for (const Record& record : records) kinds[data.substr(record.tag, 2)].push_back(record);
        const std::vector<Record>& kind = std::next(kinds.begin(), ptrdiff_t(any(kinds.size())))->second;
        return kind[any(kind.size())];
    }

    uint16_t any_tag(uint16_t segment) {
        constexpr int kKinds = 300;
        const auto kind = int16_t(any(kKinds));
        if (segment == kOldOthersSegment) return uint16_t(GetOldOtherTag(kind));
        if (segment == kOldDetailsSegment) return uint16_t(GetOldDetailTag(kind));
        return uint16_t(segment == kDetailsSegment ? kFirstDetailTag + kind : kind);
    }
    uint16_t value(Bytes data) {
        uint16_t other = 0;
        std::memcpy(&other, &data[any(data.size() / 2) * 2], sizeof other);
        const uint16_t values[] = {kEdges[any(std::size(kEdges))], uint16_t(any(32)), other,
                                   uint16_t(random_())};
        return values[any(std::size(values))];
    }
    static void put(std::string& data, size_t at, uint16_t word) {
        if (at + sizeof word <= data.size()) std::memcpy(&data[at], &word, sizeof word);
    }

    std::minstd_rand random_;
};

}  // namespace

std::string change_document(Bytes input, unsigned seed) {
    Pieces pieces(input);
    if (!pieces.segments.empty()) DocumentChange(seed).change(pieces);
    return pieces.bytes();
}

}  // namespace fuzz
