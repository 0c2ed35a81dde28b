#include "fuzz/pieces.h"

#include <cstring>

#include "engine/files/file_header.h"
#include "engine/files/segment_reader.h"
#include "engine/files/segment_writer.h"

namespace fuzz {

static uint16_t kind_when_plain(EFILE_SEG kind) {
    if (kind == kDeflatedOthersSegment) return kOthersSegment;
    if (kind == kDeflatedDetailsSegment) return kDetailsSegment;
    return uint16_t(is_deflated(kind) ? kind - kDeflatedOldOthersSegment + kOldOthersSegment : kind);
}

Pieces::Pieces(Bytes input) {
    const auto take = [&](size_t size) {
        const Bytes part = input.substr(0, size);
        input.remove_prefix(part.size());
        return std::string(part);
    };
    const auto number = [&](auto value) {
        const std::string part = take(sizeof value);
        std::memcpy(&value, part.data(), part.size());
        return value;
    };
    header = take(number(uint32_t()));
    while (input.size() >= kSegmentHeadSize) {
        const auto kind = number(uint16_t());
        segments.push_back({kind, take(number(uint32_t()))});
    }
}

Pieces::Pieces(ORVENAFILE file) {
    file.OpenOrvenaFile(EFILE_READ);
    OrvenaFileHeader().ReadOrvenaFileHeader(file);
    header = bytes_of(file.GetFullPath()).substr(0, size_t(file.GetOrvenaFilePos()));
    for (SegmentWalk walk(file); walk.next();)
        segments.push_back(
            {kind_when_plain(walk.segment().kind), SegmentReader(file, walk.segment()).read_rest()});
    file.CloseOrvenaFile();
}

std::string Pieces::bytes() const {
    std::string all;
    const auto add = [&](auto number) { all.append(reinterpret_cast<const char*>(&number), sizeof number); };
    add(uint32_t(header.size())), all += header;
    for (const auto& [kind, data] : segments) add(kind), add(uint32_t(data.size())), all += data;
    return all;
}

void Pieces::write(ORVENAFILE file) const {
    file.OpenOrvenaFile(EFILE_WRITE);
    file.WriteOrvenaFileBuf(header.data(), int32_t(header.size()));
    for (const auto& [kind, data] : segments) {
        SegmentWriter writer(file, EFILE_SEG(kind));
        writer.write(data.data(), data.size());
        writer.finish();
    }
    file.CloseOrvenaFile();
}

}  // namespace fuzz
