#include "engine/postscript/fonts/name_table.h"

#include "engine/postscript/fonts/table_reader.h"
#include "engine/utility/texts/unicode.h"

std::string GetNameRecord(std::span<const std::byte> table, FontText text) {
    constexpr uint16_t kMacintosh = 1;
    CMemoryStream records(table);
    records.ReadUShort();  // format
    const uint16_t count = records.ReadUShort(), texts_at = records.ReadUShort();
    for (int i = 0; i < count && !records.ended(); ++i) {
        const uint16_t platform = records.ReadUShort();
        records.skip(4);  // encoding and language
        const uint16_t id = records.ReadUShort(), length = records.ReadUShort(),
                       offset = records.ReadUShort();
        // Those of the Macintosh, in Mac Roman, only repeat the others.
        if (id != text || platform == kMacintosh) continue;
        CMemoryStream stream(table, size_t(texts_at) + offset);
        std::u16string result;
        for (int at = 0; at + 1 < length && !stream.ended(); at += 2) result += char16_t(stream.ReadUShort());
        if (!stream.ended()) return to_utf8(result);
    }
    return {};
}
