#include "engine/postscript/fonts/truetype.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "engine/postscript/fonts/glyph_names.h"
#include "engine/postscript/fonts/table_reader.h"

CTTtoT1::CTTtoT1(const Tables& tables) {
    constexpr size_t kUnitsAt = 18, kStyleAt = 44, kOffsetsAt = 50, kGlyphsAt = 4, kLongMetricsAt = 34;
    const std::vector<std::byte> head = tables("head");
    outlines_ = tables("glyf");
    if (head.empty() || outlines_.empty()) return;
    units_per_em_ = CMemoryStream(head, kUnitsAt).ReadUShort();
    style_ = CMemoryStream(head, kStyleAt).ReadUShort();
    long_offsets_ = CMemoryStream(head, kOffsetsAt).ReadUShort() != 0;
    glyphs_ = CMemoryStream(tables("maxp"), kGlyphsAt).ReadUShort();
    long_metrics_ = CMemoryStream(tables("hhea"), kLongMetricsAt).ReadUShort();
    locations_ = tables("loca");
    metrics_ = tables("hmtx");
    read_names(tables("post"));
    readable_ = characters_.ReadFromStream(tables("cmap")) == kFontOk && units_per_em_ > 0 && glyphs_ > 0;
}

uint16_t CTTtoT1::glyph(char16_t character) const {
    using Map = CSfntCharmapTable;
    constexpr std::pair<uint16_t, uint16_t> kMaps[] = {{Map::kMicrosoft, Map::kMicrosoftUnicode},
                                                       {Map::kMicrosoft, Map::kMicrosoftSymbols},
                                                       {Map::kUnicodePlatform, 3}};
    for (const auto& [platform, encoding] : kMaps)
        if (const CSfntCmapSubtable* map = characters_.find(platform, encoding))
            return map->FindMappedGlyphIndex(character);
    return 0;
}

int CTTtoT1::advance(uint16_t glyph) const {
    if (long_metrics_ == 0) return 0;
    // Glyphs behind the last are as wide as that.
    return CMemoryStream(metrics_, 4 * size_t(std::min<int>(glyph, long_metrics_ - 1))).ReadUShort();
}

void CTTtoT1::read_names(const std::vector<std::byte>& post) {
    constexpr uint32_t kStandardOrder = 0x00010000, kOwnOrder = 0x00020000;
    constexpr size_t kHeader = 32;
    const uint32_t version = CMemoryStream(post).ReadULong();
    if (version == kStandardOrder) {
        for (uint32_t i = 0; i < kStandardGlyphNames; ++i) names_.emplace_back(StandardGlyphName(i));
        return;
    }
    if (version != kOwnOrder) return;

    CMemoryStream stream(post, kHeader);
    std::vector<uint16_t> numbers(stream.ReadUShort());
    std::ranges::generate(numbers, [&] { return stream.ReadUShort(); });
    std::vector<std::string> own;
    while (!stream.ended()) {
        std::string name(stream.ReadByte(), '\0');
        std::ranges::generate(name, [&] { return char(stream.ReadByte()); });
        if (!stream.ended()) own.push_back(std::move(name));
    }
    const auto is_name = [](const std::string& name) {
        constexpr std::string_view kSpecial = "()<>[]{}/%";
        return std::ranges::all_of(
            name, [&](char c) { return c > ' ' && c < 0x7F && kSpecial.find(c) == kSpecial.npos; });
    };
    std::unordered_set<std::string> taken;
    for (const uint16_t number : numbers) {
        std::string name(StandardGlyphName(number));
        const size_t extra = size_t(number) - kStandardGlyphNames;
        if (name.empty() && extra < own.size() && is_name(own[extra])) name = own[extra];
        names_.push_back(taken.insert(name).second ? name : std::string());
    }
}

std::string CTTtoT1::GlyphIndexToGlyphName(uint16_t glyph) const {
    return glyph < names_.size() ? names_[glyph] : std::string();
}
