#include "engine/postscript/fonts/charmap.h"

#include <algorithm>

#include "engine/postscript/fonts/table_reader.h"

std::unique_ptr<CSfntCmapSubtable> CSfntCmapSubtable::CreateFromStream(std::span<const std::byte> table,
                                                                       size_t offset, FontError& error) {
    CMemoryStream stream(table, offset);
    auto subtable = std::make_unique<CSfntCmapSubtable>();
    switch (stream.ReadUShort()) {
        case 0:
            error = subtable->read_bytes(stream);
            break;
        case 4:
            error = subtable->read_segments(table, offset);
            break;
        case 6:
            error = subtable->read_range(stream);
            break;
        case 2:
        case 8:
        case 10:
        case 12:
            error = kUnsupportedFormat;
            break;
        default:
            error = kUnknownFormat;
    }
    if (stream.ended()) error = kMalformedSubtable;
    return error ? nullptr : std::move(subtable);
}

FontError CSfntCmapSubtable::read_bytes(CMemoryStream& stream) {
    constexpr uint16_t kLength = 262;
    if (stream.ReadUShort() != kLength) return kMalformedSubtable;
    stream.ReadUShort();  // language
    glyphs_.resize(256);
    std::ranges::generate(glyphs_, [&] { return stream.ReadByte(); });
    return kFontOk;
}

FontError CSfntCmapSubtable::read_range(CMemoryStream& stream) {
    stream.skip(4);  // length and language
    first_ = stream.ReadUShort();
    glyphs_.resize(stream.ReadUShort());
    std::ranges::generate(glyphs_, [&] { return stream.ReadUShort(); });
    return kFontOk;
}

// Four lists of one number for each segment: its last code, its first, a difference, and where its glyphs
// lie, counted from that number itself.
FontError CSfntCmapSubtable::read_segments(std::span<const std::byte> table, size_t offset) {
    constexpr size_t kHeader = 14, kPad = 2;
    const uint16_t length = CMemoryStream(table, offset + 2).ReadUShort();
    const uint16_t list = CMemoryStream(table, offset + 6).ReadUShort();  // its bytes
    if (list == 0 || list % 2 || kHeader + kPad + 4 * size_t(list) > length || offset + length > table.size())
        return kMalformedSubtable;
    const std::span<const std::byte> all = table.subspan(offset, length);
    const auto number = [&](size_t at) { return CMemoryStream(all, at).ReadUShort(); };

    glyphs_.resize(0x10000);
    int32_t before = -1;
    for (size_t segment = 0; segment < list; segment += 2) {
        const size_t start_at = kHeader + list + kPad + segment, range_at = start_at + 2 * size_t(list);
        const uint16_t last = number(kHeader + segment), start = number(start_at);
        const uint16_t delta = number(start_at + list), range = number(range_at);
        if (last <= before || range % 2) return kMalformedSubtable;
        // Nothing is ever mapped twice, however the segments overlap.
        for (int32_t code = std::max<int32_t>(start, before + 1); code <= last; ++code) {
            uint16_t glyph = uint16_t(code);
            if (range != 0) {
                const size_t at = range_at + range + 2 * size_t(code - start);
                // The last code means nothing, and fonts point anywhere with it.
                if (at + 2 > all.size() && code != 0xFFFF) return kMalformedSubtable;
                glyph = number(at);
                if (glyph == 0) continue;
            }
            glyphs_[size_t(code)] = uint16_t(glyph + delta);
        }
        before = last;
    }
    return before == 0xFFFF ? kFontOk : kMalformedSubtable;
}

FontError CSfntCharmapTable::ReadFromStream(std::span<const std::byte> table) {
    constexpr int kMostSubtables = 64;  // far beyond those of any font
    CMemoryStream stream(table);
    stream.ReadUShort();  // version
    for (int count = std::min<int>(stream.ReadUShort(), kMostSubtables); count > 0 && !stream.ended();
         --count) {
        const uint16_t platform = stream.ReadUShort(), encoding = stream.ReadUShort();
        FontError error;
        auto subtable = CSfntCmapSubtable::CreateFromStream(table, stream.ReadULong(), error);
        if (!subtable) continue;
        subtable->platform = platform;
        subtable->encoding = encoding;
        subtables_.push_back(std::move(subtable));
    }
    return subtables_.empty() ? kNoUsableSubtable : kFontOk;
}

const CSfntCmapSubtable* CSfntCharmapTable::find(uint16_t platform, uint16_t encoding) const {
    for (const auto& subtable : subtables_)
        if (subtable->platform == platform && subtable->encoding == encoding) return subtable.get();
    return nullptr;
}
