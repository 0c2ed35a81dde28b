#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class CMemoryStream;

// Why a table of character codes, or a part of it, is of no use.
enum FontError : int16_t {
    kFontOk = 0,
    kMalformedSubtable = 4,
    kUnsupportedFormat = 9,
    kUnknownFormat = 10,
    kNoUsableSubtable = 17,
};

// One map from character codes to glyphs; 0 is the glyph of those that the font lacks.
class CSfntCmapSubtable {
public:
    // Of the formats 0, 4 and 6. Null for others and for damaged ones, with the reason.
    static std::unique_ptr<CSfntCmapSubtable> CreateFromStream(std::span<const std::byte> table,
                                                               size_t offset, FontError& error);
    uint16_t FindMappedGlyphIndex(uint16_t code) const {
        const size_t index = size_t(code) - first_;
        return code >= first_ && index < glyphs_.size() ? glyphs_[index] : 0;
    }

    uint16_t platform = 0, encoding = 0;

private:
    FontError read_bytes(CMemoryStream& stream);
    FontError read_segments(std::span<const std::byte> table, size_t offset);
    FontError read_range(CMemoryStream& stream);

    uint16_t first_ = 0;
    std::vector<uint16_t> glyphs_;  // of the first code and of those behind it
};

// The table "cmap" of a font: a map for each platform and encoding.
class CSfntCharmapTable {
public:
    enum Platform : uint16_t { kUnicodePlatform = 0, kMacintosh = 1, kMicrosoft = 3 };
    enum Encoding : uint16_t { kMacRoman = 0, kMicrosoftSymbols = 0, kMicrosoftUnicode = 1 };

    // Leaves out the maps that can't be read.
    FontError ReadFromStream(std::span<const std::byte> table);
    // Null when the font has none.
    const CSfntCmapSubtable* find(uint16_t platform, uint16_t encoding) const;
    size_t size() const { return subtables_.size(); }

private:
    std::vector<std::unique_ptr<CSfntCmapSubtable>> subtables_;
};
